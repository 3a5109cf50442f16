#include "SimulationSettings/sweeps/SweepText.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "plinth/Numbers.h"

namespace {
struct LogKeyword {
    const wchar_t* word;
    double base;
};
constexpr auto k_Step = L"LIN", k_Count = L"LINC", k_Decade = L"DEC";
constexpr LogKeyword k_LogKeywords[] = {{L"ESTP", 2.718281828}, {k_Decade, 10}, {L"OCT", 2}};
constexpr size_t k_RangeWords = 4;
constexpr double k_Rounding = 1e-14;  // the share by which a computed frequency may be off

bool Is(const AString& word, const wchar_t* keyword) { return word.CompareNoCase(keyword) == 0; }

const LogKeyword* FindLogKeyword(const AString& word) {
    for (const LogKeyword& keyword : k_LogKeywords)
        if (Is(word, keyword.word)) return &keyword;
    return nullptr;
}

void Require(bool condition) {
    if (!condition) throw k_BadSweep;
}

// Adds up multiples of two numbers as one does in decimal, where 3 * 0.1 is 0.3 and not 0.30000000000000004.
class DecimalSum {
public:
    DecimalSum(double a, double b) : m_A(a), m_B(b) {
        constexpr double k_MostParts = 1e22, k_LastWhole = 9007199254740992;  // up to here doubles are exact
        const auto isWhole = [](double number, double parts) {
            return std::abs(number * parts) <= k_LastWhole && std::round(number * parts) / parts == number;
        };
        double parts = 1;
        while (parts <= k_MostParts && !(isWhole(a, parts) && isWhole(b, parts))) parts *= 10;
        if (parts > k_MostParts) return;
        m_A = std::round(a * parts);
        m_B = std::round(b * parts);
        m_Parts = parts;
    }
    // (a * m + b * n) / divisor
    double Get(double m, double n, double divisor) const {
        return m_Parts == 0 ? m_A * (m / divisor) + m_B * (n / divisor) : (m_A * m + m_B * n) / (m_Parts * divisor);
    }

private:
    double m_A, m_B;     // whole numbers of 1 / m_Parts, unless that is 0
    double m_Parts = 0;  // a power of ten
};

// Appends start + i * step as long as that lies before the stop. Returns the first point that does not. If the last
// appended point misses the stop by no more than `sameStop`, a share of the larger end of the range, it becomes the
// stop itself. So a sweep down to 0 ends at 0, and not at a tiny number that rounding left.
double AppendSteps(double start, double stop, double step, double sameStop, int unit, std::vector<double>& points) {
    const auto isInside = [&](double point) { return step != 0 && (step > 0 ? point < stop : point > stop); };
    if (!isInside(start)) return start;
    Require((stop - start) / step <= k_MostSweepPoints);
    // Each point is computed from the count and not from the point before. So the loop ends even if a single step is
    // too small to change the start.
    const DecimalSum sum(start, step);
    double point = start, last = start;
    for (size_t count = 1; isInside(point); point = sum.Get(1, double(count++), 1)) {
        Require(count <= k_MostSweepPoints);
        points.push_back(Units::ConvertToSI(point, unit));
        last = point;
    }
    if (IsNearlyEqual_G(last, stop, std::max(std::abs(start), std::abs(stop)), sameStop, 0))
        points.back() = Units::ConvertToSI(stop, unit);
    return point;
}

class SweepReader {
public:
    SweepReader(const AString& text, std::vector<double>& points)
        : m_Words(text.TokenizeString(L" \t\r\n")), m_Points(points), m_Unit(GetFirstUnit(text)) {}

    void Read() {
        const size_t most = m_Points.size() + k_MostSweepPoints;
        while (m_Next < m_Words.size()) {
            const AString& word = m_Words[m_Next++];
            if (const auto single = Units::TextToFloat(word, m_Unit)) {
                m_Points.push_back(single->si);
                if (m_Unit == Units::kNone) m_Unit = single->unit;
            } else {
                ReadRange(word);
            }
            Require(m_Points.size() <= most);
        }
    }

private:
    static int GetFirstUnit(const AString& text) {
        for (const AString& word : text.TokenizeString(L" "))
            if (const auto number = Units::TextToFloat(word, Units::kNone)) return number->unit;
        return Units::kNone;
    }

    Units::Quantity ReadNumber(int defaultUnit) {
        Require(m_Next < m_Words.size());
        const auto number = Units::TextToFloat(m_Words[m_Next++], defaultUnit);
        Require(number.has_value());
        return *number;
    }

    // Points are computed in the current unit, in which their numbers are round.
    double InCurrentUnit(const Units::Quantity& quantity) const { return Units::ConvertFromSI(quantity.si, m_Unit); }

    void ReadRange(const AString& keyword) {
        const Units::Quantity first = ReadNumber(m_Unit);
        if (first.unit != Units::kNone) m_Unit = first.unit;
        const Units::Quantity last = ReadNumber(m_Unit);
        if (m_Unit == Units::kNone) m_Unit = last.unit;
        const double start = InCurrentUnit(first), stop = InCurrentUnit(last);
        Require(std::isfinite(stop - start));
        if (Is(keyword, k_Step))
            AddSteps(start, stop, InCurrentUnit(ReadNumber(m_Unit)));
        else
            AddCounted(keyword, start, stop, ReadNumber(Units::kNone).si);
    }

    void AddSteps(double start, double stop, double step) {
        constexpr double k_SameStop = 1e-10;
        AppendSteps(start, stop, step, k_SameStop, m_Unit, m_Points);
        if (m_Points.empty()) return;
        const double last = Units::ConvertFromSI(m_Points.back(), m_Unit);
        if (!IsNearlyEqual_G(last, stop, std::max(std::abs(start), std::abs(stop)), k_SameStop, 0))
            m_Points.push_back(Units::ConvertToSI(stop, m_Unit));
    }

    void AddCounted(const AString& keyword, double start, double stop, double count) {
        Require(count >= 1 && count <= k_MostCountedPoints);
        if (Is(keyword, k_Count)) {
            GetLinearCountValues(start, stop, int(count), m_Unit, m_Points);
        } else if (const LogKeyword* logarithmic = FindLogKeyword(keyword)) {
            const size_t before = m_Points.size();
            core::GetLogScaleValues(start, stop, int(count), logarithmic->base, m_Unit, m_Points);
            Require(m_Points.size() > before);
        }
    }

    std::vector<AString> m_Words;
    size_t m_Next = 0;
    std::vector<double>& m_Points;
    int m_Unit;  // the current one
};

// Converts "Single Point: Frequency=1GHz", or a range such as "Log Scale: Start=1GHz, Stop=2GHz, Sample count=10".
AString ConvertLegacyGroup(const AString& group) {
    static constexpr struct {
        const wchar_t *first, *second, *keyword;
    } k_Kinds[] = {{L"Linear", L"Step", k_Step}, {L"Linear", L"Count", k_Count}, {L"Log", L"Scale", k_Decade}};
    const std::vector<AString> words = group.TokenizeString(L" :,=");
    if (words.size() == 4) return words[3];
    if (words.size() != 9) return {};
    for (const auto& kind : k_Kinds)
        if (Is(words[0], kind.first) && Is(words[1], kind.second))
            return AString::Format(L"%s %s %s %s", kind.keyword, words[3], words[5], words[8]);
    return {};
}
}  // namespace

int ParseFrequencySweep(const AString& text, std::vector<double>& frequencies) {
    SweepReader(text, frequencies).Read();
    const std::set<double, bool (*)(double, double)> sorted(frequencies.begin(), frequencies.end(), IsFrequencyLess_F);
    frequencies.assign(sorted.begin(), sorted.end());
    return int(frequencies.size());
}

int ParseFrequencySweepStrings(const AString& text, std::vector<AString>& parts) {
    const std::vector<AString> words = text.TokenizeString(L" ");
    for (size_t i = 0; i < words.size(); ++i) {
        if (Units::TextToFloat(words[i], Units::kNone)) {
            parts.push_back(words[i]);
        } else if (Is(words[i], k_Step) || Is(words[i], k_Count) || FindLogKeyword(words[i])) {
            if (words.size() - i < k_RangeWords) break;
            parts.push_back(AString::Format(L"%s %s %s %s", words[i], words[i + 1], words[i + 2], words[i + 3]));
            i += k_RangeWords - 1;
        }
    }
    return int(parts.size());
}

AString ConvertLegacySweepText(const AString& text) {
    AString result;
    for (const AString& group : text.TokenizeString(L";")) {
        if (!result.empty()) result += L" ";
        result += ConvertLegacyGroup(group);
    }
    return result;
}

void GetLinearCountValues(double start, double stop, int count, int unit, std::vector<double>& points) {
    const DecimalSum sum(start, stop);
    for (int i = 0; i < count; ++i) {
        const int left = count - 1 - i;
        const double point = i == 0 ? start : left == 0 ? stop : sum.Get(left, i, count - 1);
        points.push_back(Units::ConvertToSI(point, unit));
    }
}

void GetLinearStepValues(const FloatValue& start, const FloatValue& stop, const FloatValue& step, int unit,
                         std::vector<double>& points) {
    const auto inUnit = [unit](const FloatValue& value) {
        return value.GetUnits() == Units::kNone ? value.GetValue() : Units::ConvertFromSI(value.GetValue(), unit);
    };
    const double first = inUnit(start), last = inUnit(stop), width = inUnit(step);
    const double next = AppendSteps(first, last, width, k_Rounding, unit, points);
    // Two steps of 0.1 from 0.1 do hit 0.3, although their sum is rounded to a little more.
    if (width != 0 && IsNearlyEqual_G(next, last, std::max(std::abs(first), std::abs(last)), k_Rounding, 0))
        points.push_back(Units::ConvertToSI(last, unit));
}

bool IsFrequencyLess_F(double a, double b) { return a < b && !IsNearlyEqual_G(a, b, k_Rounding, 0); }
