/*
 * Builds a pile of solids on a layer, level by level, and appends them to the caller's list. A
 * Stack holds the direction and the elevation reached so far; Put adds a solid at that elevation
 * without moving it, and Advance moves it. So a level must be put before the stack advances past
 * it, and several strips can stand side by side on one level.
 */
#include "TOV/StackedSolid.h"

#include <limits>

using namespace geom;

namespace tov {
namespace {

// The tolerance is the smallest normal double, so even a gap of a nanometre isn't zero.
bool IsZero_F(double length) { return IsZero_G(length, std::numeric_limits<double>::min()); }

// Stacks solids on each other, upwards or downwards.
class Stack {
public:
    Stack(const LCSLayer* layer, double offset, std::vector<StackedSolid>& solids)
        : m_Solids(solids), m_IsDownwards(layer && IsOnBottomSide(*layer)) {
        // Solids that go down start at the lower face, and Advance takes the offset the same way:
        // a lower face at 30 and an offset of 0.5 give 29.5.
        if (layer) m_Face = m_IsDownwards ? layer->GetLowerElevation().GetValue() : layer->GetUpperElevation();
        Advance(offset);
    }

    // The base is the lower face in both directions: going down from 29.5, a height of 4 gives the
    // base 25.5.
    void Put(const CFastPolygon& outline, double height) {
        m_Solids.push_back({outline, m_IsDownwards ? m_Face - height : m_Face, std::abs(height)});
    }
    void Advance(double height) { m_Face += m_IsDownwards ? -height : height; }

private:
    static bool IsOnBottomSide(const LCSLayer& layer) {
        if (layer.mTopBottom == k_Top || layer.mTopBottom == k_Bottom) return layer.mTopBottom == k_Bottom;
        return IsNearerBottom(&layer, k_ConductorLayerTypes);
    }

    std::vector<StackedSolid>& m_Solids;
    bool m_IsDownwards;
    double m_Face = 0;  // the elevation at which the next solid begins
};

CFastPolygon MakeRectangle_F(Point center, double width, double height) {
    return {center, width, height, Sense::kCounterClockwise};
}

// If an outline nearly fills its box, the slab gets the box as its outline.
CFastPolygon GetSlabOutline_F(const CFastPolygon& outline, const Box& box) {
    constexpr double k_AreaTolerance = 1e-10;
    // The tolerance is an area in square metres, that of a square with sides of 0.01 mm.
    if (outline.GetArea().ToDouble() <= box.GetArea().ToDouble() - k_AreaTolerance) return outline;
    return MakeRectangle_F(box.GetCenter(), box.GetXRange().GetLength(), box.GetYRange().GetLength());
}

void PutStrips_F(const StripPattern& pattern, const Box& box, Stack& stack) {
    const double width = pattern.m_StripWidth.GetValue(), height = pattern.m_StripHeight.GetValue();
    const double pitch = width + pattern.m_StripGap.GetValue();
    if (IsZero_F(height) || width <= 0) return;
    const bool isAcrossX = pattern.m_StripDirection == StripPattern::k_AcrossX;
    const Range_T<double> x = box.GetXRange(), y = box.GetYRange(), row = isAcrossX ? x : y;
    // Each strip must end clearly before the border, whatever the rounding.
    const double border = row.GetMax() - k_ElevationTolerance;
    // Strips 1 wide with gaps of 1 on a row from 0 to 5 start at 0 and 2; one at 4 would end at
    // the border. The second condition ends the loop when the pitch is 0, negative or too small to
    // change `start`.
    for (double start = row.GetMin(); start + width < border && start + pitch > start; start += pitch) {
        const double middle = start + width / 2;
        stack.Put(isAcrossX ? MakeRectangle_F({middle, y.GetCenter()}, width, y.GetLength())
                            : MakeRectangle_F({x.GetCenter(), middle}, x.GetLength(), width),
                  height);
    }
}

}  // namespace

// The layer itself isn't counted. A tie gives false, which Stack takes as the top side.
bool IsNearerBottom(const LCSLayer* layer, LayerTypeSet types) {
    int above = 0, below = 0;
    CountChain_F(layer, above, &LCSLayer::NextInStackOrder, types);
    CountChain_F(layer, below, &LCSLayer::PreviousInStackOrder, types);
    return below < above;
}

void AppendStackedSolids(const StackedSolidSource& source, const LCSLayer* layer, double offset,
                         std::vector<StackedSolid>& solids) {
    Stack stack(layer, offset, solids);
    const CFastPolygon outline = source.m_Outline.ToFlat();
    stack.Put(outline, source.m_Height.GetValue());
    stack.Advance(source.m_Height.GetValue());

    const StripPattern* pattern = source.m_StripPattern;
    if (!pattern || IsZero_F(pattern->m_StripGap.GetValue()) || IsZero_F(pattern->m_StripWidth.GetValue())) return;
    const Box box = outline.GetBox();
    if (box.IsEmpty()) return;

    const double slabHeight = pattern->m_SlabHeight.GetValue();
    // A slab of height 0 adds no solid, and the strips then stand on the body itself.
    if (slabHeight > 0) stack.Put(GetSlabOutline_F(outline, box), slabHeight);
    stack.Advance(slabHeight);
    PutStrips_F(*pattern, box, stack);
}

}  // namespace tov
