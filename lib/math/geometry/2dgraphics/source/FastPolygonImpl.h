#pragma once

#include <algorithm>
#include <memory>
#include <span>
#include <vector>

#include "math/geometry/2dgraphics/FastPolygon.h"
#include "math/geometry/2dgraphics/FastPolygonFunctors.h"
#include "math/geometry/2dgraphics/RpointConversions.h"
#include "math/geometry/detail/BoxTree.h"

// What the handles of a fast polygon share: an outline of numbers, an outline that may hold expressions, or one of the
// two with holes.
namespace geom {

class CFastPolygonBaseImpl {
public:
    virtual ~CFastPolygonBaseImpl() = default;
    virtual std::shared_ptr<CFastPolygonBaseImpl> CloneForWrite() const = 0;  // a copy that shares nothing

    virtual const CFastOutline& GetOutline() const = 0;
    virtual CFastOutline& GetOutlineForChange() = 0;
    virtual std::span<const CFastPolygon> GetHoles() const { return {}; }
    virtual Box GetHolesBox() const { return {}; }

protected:
    CFastPolygonBaseImpl() = default;
    CFastPolygonBaseImpl(const CFastPolygonBaseImpl&) = default;
};

// An outline without holes. It keeps what it has measured until the next change, unless a coordinate is an expression.
class CFastOutline : public CFastPolygonBaseImpl {
public:
    const CFastOutline& GetOutline() const override { return *this; }
    CFastOutline& GetOutlineForChange() override { return *this; }
    virtual std::shared_ptr<CFastOutline> Clone() const = 0;
    std::shared_ptr<CFastPolygonBaseImpl> CloneForWrite() const override { return Clone(); }

    bool IsClosed() const { return m_Closed; }
    Sense GetIntendedSense() const { return m_Sense; }
    void SetIntendedSense(Sense sense) { m_Sense = sense; }
    int GetVertexCount() const { return GetPointCount() - m_ControlPoints; }
    bool HasControlPoints() const { return m_ControlPoints > 0; }

    // These work as in `CFastPolygon`, but the indexes must exist.
    virtual int GetPointCount() const = 0;
    virtual Point GetPoint(int index) const = 0;
    virtual VPoint GetVPoint(int index) const = 0;
    virtual bool IsControlPt(int index) const = 0;
    virtual bool SetPoint(int index, const VPoint& point) = 0;
    virtual bool InsertPoint(int index, const VPoint& point) = 0;
    virtual bool RemoveVertex(int index) = 0;
    virtual void ApplyFunctor(const CFastPolygonPointFunctor& functor) = 0;

    virtual bool IsParameterized(bool check) const = 0;
    virtual IReceiver* GetVariableContext() const { return nullptr; }
    virtual void SetVariableContext(IReceiver*) {}

    // All entries with the present values of expressions. The result refers to `buffer`, unless the outline itself
    // stores plain numbers.
    virtual std::span<const rpoint> GetNumbers(std::vector<rpoint>& buffer) const = 0;

    Box GetBox() const { return GetMeasures().box; }
    Area GetSignedArea() const { return GetMeasures().area; }  // above 0 when it runs counter-clockwise; 0 when open
    Sense GetSense() const;
    bool RunsAgainst(Sense sense) const { return m_Closed && sense != Sense::kUnknown && sense != GetSense(); }
    bool IsConvex() const;

protected:
    CFastOutline(bool closed, Sense sense) : m_Closed(closed), m_Sense(sense) {}
    void Invalidate() {
        m_Box = Box();
        m_Convex = k_NotMeasured;
    }

    bool m_Closed;
    Sense m_Sense;
    int32_t m_ControlPoints = 0;

private:
    struct Measures {
        Box box;
        Area area = 0;
    };
    Measures GetMeasures() const;

    static constexpr int8_t k_NotMeasured = -1;
    mutable int8_t m_Convex = k_NotMeasured;
    mutable Box m_Box;  // while it is empty, the area isn't measured either
    mutable Area m_Area = 0;
};

// For measures, an edge that is too flat to have a centre becomes straight.
inline Arc GetMeasuredEdge_G(const Arc& edge) {
    const bool isKept =
        edge.GetHeight() == k_NullUnit ||
        !IsTooFlat_G(edge.GetStart().GetDistance(edge.GetEnd()).ToDouble(), edge.GetHeight().ToDouble());
    return isKept ? edge : Arc(edge.GetStart(), edge.GetEnd());
}
template <class F>
void ForEachMeasuredEdge_T(std::span<const rpoint> run, bool closed, F visit) {
    ForEachEdge_T(run, closed, /*keepPoints=*/false, [&](const Arc& edge) { visit(GetMeasuredEdge_G(edge)); });
}

// Whether a list begins with a vertex and never holds two control points in a row.
template <class Entry>
bool IsWellFormed_T(const std::vector<Entry>& entries) {
    bool wasControlPt = true;
    for (const Entry& entry : entries) {
        const bool isControlPt = entry.IsControlPt();
        if (isControlPt && wasControlPt) return false;
        wasControlPt = isControlPt;
    }
    return true;
}

// The entries of an outline and all edits of them, for numbers (`rpoint`) and quantities (`VPoint`) alike.
template <class Entry>
class FastOutline_T : public CFastOutline {
public:
    int GetPointCount() const override { return static_cast<int>(m_Vertices.size()); }
    Point GetPoint(int index) const override { return ToPoint(At(index)); }
    VPoint GetVPoint(int index) const override { return At(index); }
    bool IsControlPt(int index) const override { return At(index).IsControlPt(); }
    bool SetPoint(int index, const VPoint& point) override;
    bool InsertPoint(int index, const VPoint& point) override;
    bool RemoveVertex(int index) override;
    void ApplyFunctor(const CFastPolygonPointFunctor& functor) override;

protected:
    FastOutline_T(std::vector<Entry> entries, bool closed, Sense sense);

    static const rpoint& ToPoint(const rpoint& p) { return p; }
    static Point ToPoint(const VPoint& p) { return p.GetPoint(); }
    const Entry& At(int index) const { return m_Vertices[static_cast<size_t>(index)]; }
    auto GetPlace(int index) { return m_Vertices.begin() + index; }
    // Call this after changing `m_Vertices` directly.
    void Update();

    std::vector<Entry> m_Vertices;

private:
    static Entry ToEntry(const VPoint& point) {
        if constexpr (std::same_as<Entry, VPoint>)
            return point;
        else
            return point.GetPoint();
    }
};

class CFastPolygonImpl final : public FastOutline_T<rpoint> {
public:
    CFastPolygonImpl(std::vector<rpoint> entries, bool closed, Sense sense);
    std::shared_ptr<CFastOutline> Clone() const override { return std::make_shared<CFastPolygonImpl>(*this); }
    bool IsParameterized(bool) const override { return false; }
    std::span<const rpoint> GetNumbers(std::vector<rpoint>&) const override { return m_Vertices; }

    bool RemoveDuplicatePoints();
    bool ReduceVertices(Unit tolerance);
    // Adds a path that leads from the first vertex to the hole, round the hole and back. It follows the entries of the
    // hole in their order or, with `isReversed`, in reverse.
    void Append(const CFastOutline& hole, bool isReversed);

private:
    // Removes the first vertex where it is repeated at the end of a closed outline.
    void DropRepeat();
};

class CFastVPolygonImpl final : public FastOutline_T<VPoint> {
public:
    CFastVPolygonImpl(std::vector<VPoint> entries, bool closed, Sense sense, IReceiver* variables);
    std::shared_ptr<CFastOutline> Clone() const override {
        return std::make_shared<CFastVPolygonImpl>(m_Vertices, m_Closed, m_Sense, m_Variables);
    }
    bool InsertPoint(int index, const VPoint& point) override;
    bool IsParameterized(bool check) const override;
    IReceiver* GetVariableContext() const override { return m_Variables; }
    void SetVariableContext(IReceiver* variables) override;
    std::span<const rpoint> GetNumbers(std::vector<rpoint>& buffer) const override;

private:
    IReceiver* m_Variables;  // not owned; may be null
};

class CFastPolygonWithHolesImpl final : public CFastPolygonBaseImpl {
public:
    explicit CFastPolygonWithHolesImpl(std::shared_ptr<CFastOutline> outline) : m_Contour(std::move(outline)) {}
    std::shared_ptr<CFastPolygonBaseImpl> CloneForWrite() const override;
    const CFastOutline& GetOutline() const override { return *m_Contour; }
    CFastOutline& GetOutlineForChange() override {
        if (m_Contour.use_count() > 1) m_Contour = m_Contour->Clone();
        return *m_Contour;
    }
    std::span<const CFastPolygon> GetHoles() const override { return m_Holes; }
    Box GetHolesBox() const override;

    // The index of the first hole whose box meets the given one and for which test(hole) is true, or -1.
    template <class F>
    int FindHole(const Box& box, F test) const;

    std::vector<CFastPolygon>& GetHolesForChange() {  // call it for each change, since it drops the index
        m_Groups.clear();
        m_HolesBox = Box();
        m_HolesInBox = 0;
        return m_Holes;
    }
    void AddHole(CFastPolygon hole) { m_Holes.push_back(std::move(hole)); }  // the other holes stay indexed
    const std::shared_ptr<CFastOutline>& GetContour() const { return m_Contour; }
    void SetContour(std::shared_ptr<CFastOutline> contour) { m_Contour = std::move(contour); }

private:
    // Before a search, new holes are put into a group with an index, unless they are few. Every group is more than
    // twice as large as the next, so each hole is indexed again only log n times. If an expression may move one of the
    // new holes, none of them is put into a group.
    struct Group {
        size_t m_First, m_End;
        BoxTree m_Tree;
    };
    size_t IndexHoles() const;  // returns how many holes are in groups

    std::shared_ptr<CFastOutline> m_Contour;  // never null; other polygons may share it
    std::vector<CFastPolygon> m_Holes;
    mutable std::vector<Group> m_Groups;
    mutable Box m_HolesBox;  // holds the first `m_HolesInBox` holes, which can't move
    mutable size_t m_HolesInBox = 0;
};

template <class Entry>
FastOutline_T<Entry>::FastOutline_T(std::vector<Entry> entries, bool closed, Sense sense)
    : CFastOutline(closed, sense), m_Vertices(std::move(entries)) {
    static constexpr AssertSource Assert{"lib/math/geometry/2dgraphics/source/FastPolygonBaseImpl"};
    if (!Assert(IsWellFormed_T(m_Vertices), "!curve")) {  // the last of several control points in a row stays
        const auto isControlPt = [](const Entry& entry) { return entry.IsControlPt(); };
        m_Vertices.erase(m_Vertices.begin(), std::ranges::find_if_not(m_Vertices, isControlPt));
        const auto kept = std::unique(m_Vertices.rbegin(), m_Vertices.rend(),
                                      [&](const Entry& a, const Entry& b) { return isControlPt(a) && isControlPt(b); });
        m_Vertices.erase(m_Vertices.begin(), kept.base());
    }
    Update();
    m_Vertices.shrink_to_fit();
}

template <class Entry>
void FastOutline_T<Entry>::Update() {
    m_ControlPoints =
        static_cast<int32_t>(std::ranges::count_if(m_Vertices, [](const Entry& entry) { return entry.IsControlPt(); }));
    Invalidate();
}

template <class Entry>
bool FastOutline_T<Entry>::SetPoint(int index, const VPoint& point) {
    const bool isControlPt = point.IsControlPt();
    const bool touchesOther =
        index > 0 && (At(index - 1).IsControlPt() || (index + 1 < GetPointCount() && At(index + 1).IsControlPt()));
    if (isControlPt && (index == 0 || touchesOther)) return false;
    m_ControlPoints += isControlPt - At(index).IsControlPt();
    m_Vertices[static_cast<size_t>(index)] = ToEntry(point);
    Invalidate();
    return true;
}

template <class Entry>
bool FastOutline_T<Entry>::InsertPoint(int index, const VPoint& point) {
    const bool isControlPt = point.IsControlPt();
    const bool touchesOther =
        index > 0 && (At(index - 1).IsControlPt() || (index < GetPointCount() && At(index).IsControlPt()));
    if (isControlPt && (index == 0 || touchesOther)) return false;
    m_ControlPoints += isControlPt;
    m_Vertices.insert(GetPlace(index), ToEntry(point));
    Invalidate();
    return true;
}

template <class Entry>
bool FastOutline_T<Entry>::RemoveVertex(int index) {
    const int count = GetPointCount();
    if (At((index + count - 1) % count).IsControlPt() && At((index + 1) % count).IsControlPt()) return false;
    const auto erase = [this](int place) {
        m_ControlPoints -= At(place).IsControlPt();
        m_Vertices.erase(GetPlace(place));
    };
    erase(index);
    // When the first vertex has gone, the control point behind it belongs to the edge that closes the outline. An open
    // outline drops it.
    if (!m_Vertices.empty() && m_Vertices.front().IsControlPt())
        m_Closed ? void(std::rotate(m_Vertices.begin(), m_Vertices.begin() + 1, m_Vertices.end())) : erase(0);
    if (!m_Closed && !m_Vertices.empty() && m_Vertices.back().IsControlPt()) erase(GetPointCount() - 1);
    Invalidate();
    return true;
}

template <class Entry>
void FastOutline_T<Entry>::ApplyFunctor(const CFastPolygonPointFunctor& functor) {
    for (Entry& entry : m_Vertices) functor.Apply(entry);
    Invalidate();
}

template <class F>
int CFastPolygonWithHolesImpl::FindHole(const Box& box, F test) const {
    const size_t indexed = IndexHoles();
    std::vector<size_t> hits;
    for (const Group& group : m_Groups) group.m_Tree.Search(box, [&](size_t i) { hits.push_back(group.m_First + i); });
    std::ranges::sort(hits);
    for (size_t i = indexed; i < m_Holes.size(); ++i)
        if (m_Holes[i].GetBox().IntersectsWith(box)) hits.push_back(i);
    const auto found = std::ranges::find_if(hits, [&](size_t i) { return test(m_Holes[i]); });
    return found == hits.end() ? -1 : static_cast<int>(*found);
}

}  // namespace geom
