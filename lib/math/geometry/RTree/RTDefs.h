#pragma once

#include <cstdint>
#include <memory>

#include "math/geometry/Box.h"
#include "math/geometry/Results.h"

namespace geom {

class IRTNode;

// An entry of the R-tree. Exact searches call `IntersectsWith`, `GetDistance` and `GetDistanceSegment`. An entry that
// is only searched by its box need not override these: they report the call, and the entry counts as far from
// everything.
class IRTGeometry {
public:
    virtual ~IRTGeometry() = default;
    virtual Box GetBBox() const = 0;
    virtual bool IsEqualTo(const IRTGeometry& other) const = 0;  // whether class and data are equal
    virtual std::unique_ptr<IRTGeometry> Clone() const = 0;

    // The tree tells the entry which leaf holds it. It searches for the leaf of an entry that doesn't remember this. A
    // copy, which no leaf holds, must not remember the leaf of the original: the tree would look there even when this
    // leaf is gone.
    virtual void SetLeaf(IRTNode*) {}
    virtual IRTNode* GetLeaf() const { return nullptr; }

    // The number of the last search that reported the entry, so that no search reports it twice. An entry that goes
    // into a tree gets the number -1.
    virtual void SetQueryStamp(int32_t) {}
    virtual int32_t GetQueryStamp() const { return -1; }

    virtual bool IntersectsWith(const IRTGeometry& other, Unit accuracy) const;
    virtual bool IntersectsWith(const Box& box, Unit accuracy) const;
    virtual Unit GetDistance(const Box& box) const;  // may be less than the true distance
    virtual DistanceSegment GetDistanceSegment(const IRTGeometry& other) const;

    virtual uint32_t GetId() const;          // tells entries apart in dumps
    virtual void Dump(AString& text) const;  // appends a short text, without a line break
};

// A box or point with the caller's value, for searches by box.
template <class G, class A>
class RTGeometryAttrib : public IRTGeometry {
public:
    RTGeometryAttrib(const G& geometry, const A& attribute) : m_Geometry(geometry), m_Attribute(attribute) {}
    const A& GetAttribute() const { return m_Attribute; }

    Box GetBBox() const override { return Box() | m_Geometry; }
    bool IsEqualTo(const IRTGeometry& other) const override {
        const auto* same = dynamic_cast<const RTGeometryAttrib*>(&other);
        return Assert(same, "geom != 0") && same->m_Geometry == m_Geometry && same->m_Attribute == m_Attribute;
    }
    std::unique_ptr<IRTGeometry> Clone() const override { return std::make_unique<RTGeometryAttrib>(*this); }
    void SetQueryStamp(int32_t stamp) override { m_QueryStamp = stamp; }
    int32_t GetQueryStamp() const override { return m_QueryStamp; }
    bool IntersectsWith(const IRTGeometry&, Unit) const override { return Assert(false, "!\"Not implemented.\""); }
    bool IntersectsWith(const Box&, Unit) const override { return Assert(false, "!\"Not implemented.\""); }

private:
    static constexpr AssertSource Assert{"lib/math/geometry/RTree/RTDefs"};

    G m_Geometry;
    A m_Attribute;
    int32_t m_QueryStamp = -1;
};

}  // namespace geom
