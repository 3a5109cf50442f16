/*
 * Stores numbers, angles, transformations and arcs in blocks and reads them back. Most values are
 * found by name; lists of numbers have no names, so their order counts. Angles and azimuths are
 * stored in degrees but kept in radians. An arc leaves out what its reader can fill in, so the two
 * methods must change together.
 */
#include "math/geometry/bases/BlockForm.h"

#include "math/geometry/Arc.h"
#include "math/geometry/Transformation.h"
#include "plinth/Exchange.h"

namespace geom {

// Stops the build if the two sets of read results no longer have the same values.
static_assert(k_ItemRead == io::kReadOk && k_ItemBad == io::kReadBad && k_ItemMissing == io::kReadMissing);

namespace {

double GetStored_F(Unit length) { return length.ToDouble(); }
double GetStored_F(Area area) { return area.ToDouble(); }
double GetStored_F(Angle angle) { return angle.ToDouble(k_Degrees); }

void FromStored_F(double stored, Unit& length) { length = stored; }
void FromStored_F(double stored, Area& area) { area = stored; }
void FromStored_F(double stored, Angle& angle) { angle = {k_Degrees, stored}; }
void FromStored_F(double stored, Azimuth& azimuth) { azimuth = {k_Degrees, stored}; }

template <class T>
io::ReadError Read_F(const io::CBlock& block, std::wstring_view name, T& target) {
    double stored;
    const io::ReadError result = io::QueryNamedValue_G(block, name, stored);
    // The target changes only on success, so a caller can set a default before it reads.
    if (result == io::kReadOk) FromStored_F(stored, target);
    return result;
}

}  // namespace

io::ReadError ReadNumbers_G(const io::CBlock& block, std::wstring_view name, std::span<double> numbers) {
    return io::ReadNumbers(block, name, numbers);
}
io::ReadError ReadNumbers_G(const io::CBlock& func, std::span<double> numbers) {
    return io::ReadNumbers(func, numbers);
}
void WriteNumbers_G(io::CBlock& block, std::wstring_view name, std::span<const double> numbers) {
    WriteNumbers_G(block.AddFunc(AString(name)), numbers);
}
void WriteNumbers_G(io::CBlock& func, std::span<const double> numbers) {
    // Without names, only the order tells the numbers apart.
    for (double number : numbers) func.Add({}, number);
}

template <class Self>
io::ReadError Scalar<Self>::ReadFromBlock(const io::CBlock& block, std::wstring_view name) {
    // The cast to the derived type selects the FromStored_F for its unit.
    return Read_F(block, name, static_cast<Self&>(*this));
}
template <class Self>
bool Scalar<Self>::WriteToBlock(io::CBlock& block, std::wstring_view name) const {
    block.Add(AString(name), GetStored_F(static_cast<const Self&>(*this)));
    return true;
}
// The templates are defined only in this source, so other sources link to these instances. A
// further scalar type needs its own lines here, and its own GetStored_F and FromStored_F.
template io::ReadError Scalar<Unit>::ReadFromBlock(const io::CBlock&, std::wstring_view);
template io::ReadError Scalar<Area>::ReadFromBlock(const io::CBlock&, std::wstring_view);
template io::ReadError Scalar<Angle>::ReadFromBlock(const io::CBlock&, std::wstring_view);
template bool Scalar<Unit>::WriteToBlock(io::CBlock&, std::wstring_view) const;
template bool Scalar<Area>::WriteToBlock(io::CBlock&, std::wstring_view) const;
template bool Scalar<Angle>::WriteToBlock(io::CBlock&, std::wstring_view) const;

io::ReadError Unit::ReadFromFuncPtr(const io::CBlock& func) { return io::ReadNumbers(func, {&m_Value, 1}); }
bool Unit::WriteToFuncPtr(io::CBlock& func) const {
    func.Add({}, m_Value);
    return true;
}

io::ReadError Azimuth::ReadFromBlock(const io::CBlock& block, std::wstring_view name) {
    // The constructor of Azimuth reduces the stored degrees to one turn, so 450 is read as 90.
    return Read_F(block, name, *this);
}
bool Azimuth::WriteToBlock(io::CBlock& block, std::wstring_view name) const {
    block.Add(AString(name), ToDegrees());
    return true;
}

bool LinearTransformation::WriteToBlock(io::CBlock& block) const {
    block.Add(L"scale", m_Scaling);
    block.Add(L"mirror", m_Mirror);
    return m_Angle.WriteToBlock(block, L"angle");
}

io::ReadError LinearTransformation::ReadFromBlock(const io::CBlock& block) {
    // Stops at the first value that fails, and the later members keep what they had. A missing
    // value counts as bad here.
    bool isRead = io::QueryNamedValue_G(block, L"scale", m_Scaling) == io::kReadOk &&
                  io::QueryNamedValue_G(block, L"mirror", m_Mirror) == io::kReadOk &&
                  m_Angle.ReadFromBlock(block, L"angle") == io::kReadOk;
    // Runs after a failure too, because some members may already have changed and the matrix has
    // to fit them.
    UpdateMatrix();
    return isRead ? io::kReadOk : io::kReadBad;
}

bool Transformation::WriteToFuncPtr(io::CBlock& func) const {
    func.Add(L"s", m_Linear.m_Scaling);
    func.Add(L"m", m_Linear.m_Mirror);
    m_Linear.m_Angle.WriteToBlock(func, L"a");
    func.Add(L"tx", m_Offset.m_X);
    func.Add(L"ty", m_Offset.m_Y);
    return true;
}

io::ReadError Transformation::ReadFromFuncPtr(const io::CBlock& func) {
    io::CReadError linear;
    linear += io::QueryNamedValue_G(func, L"s", m_Linear.m_Scaling);
    linear += io::QueryNamedValue_G(func, L"m", m_Linear.m_Mirror);
    linear += m_Linear.m_Angle.ReadFromBlock(func, L"a");
    m_Linear.UpdateMatrix();
    // A failure in the linear part returns before the offset is touched.
    if (linear) return linear;

    // Clears the old offset, so a missing coordinate is 0 and not a leftover. The linear part has
    // already been taken over even if the result is kReadMissing.
    m_Offset = {};
    bool hasX = io::QueryNamedValue_G(func, L"tx", m_Offset.m_X) == io::kReadOk;
    bool hasY = io::QueryNamedValue_G(func, L"ty", m_Offset.m_Y) == io::kReadOk;
    return hasX && hasY ? io::kReadOk : io::kReadMissing;
}

io::ReadError Arc::ReadFromBlock(const io::CBlock& block) {
    // Reads into a local arc, so that this one stays unchanged when a value is bad.
    Arc arc;
    if (arc.m_Start.ReadFromBlock(block, L"start") != io::kReadOk) return io::kReadBad;
    // WriteToBlock leaves out an end that equals the start, so the start is the default.
    arc.m_End = arc.m_Start;
    // All three values are read before the first result is tested. A missing one is fine and keeps
    // its default.
    for (int result : {arc.m_End.ReadFromBlock(block, L"end"), arc.m_Height.ReadFromBlock(block, L"height"),
                       arc.m_CenterAzimuth.ReadFromBlock(block, L"center_azimuth")})
        if (result != io::kReadOk && result != io::kReadMissing) return io::kReadBad;
    *this = arc;
    return io::kReadOk;
}

bool Arc::WriteToBlock(io::CBlock& block) const {
    m_Start.WriteToBlock(block, L"start");
    if (m_End != m_Start) m_End.WriteToBlock(block, L"end");
    if (m_Height != k_NullUnit) m_Height.WriteToBlock(block, L"height");
    // The ends of a full circle coincide and cannot tell where its center lies, so the direction
    // is stored as well.
    if (IsFullCircle()) m_CenterAzimuth.WriteToBlock(block, L"center_azimuth");
    return true;
}

io::ReadError ReadArcItem_G(Arc& arc, const io::CBlock& block, std::wstring_view name) {
    const io::CBlock* item = block.FindBlock(name);
    // A missing item leaves the arc as it was.
    return item ? arc.ReadFromBlock(*item) : io::kReadMissing;
}

bool WriteArcItem_G(const Arc& arc, io::CBlock& block, std::wstring_view name) {
    return arc.WriteToBlock(block.AddBlock(AString(name)));
}

}  // namespace geom
