/*
 * Builds the footprint library whose cells the board's components show. Layers and via definitions
 * go in first, then one cell for each part: a silkscreen rectangle, and for each pin a pad via
 * with a terminal of the same name tied to it. Saving comes last, as it closes the library.
 */
#include "Layout.h"
#include "Parts.h"

namespace ponx::example {

namespace {

using geom::Point;

struct Pin {
    const wchar_t* name;
    Point position;
};

// `body` is the width and height of the rectangle around the origin, not a position. Pins are
// placed from the same middle.
void WriteFootprint(Library& library, int id, const char* name, const char* viaDef, Point body,
                    const std::vector<Pin>& pins) {
    oaDesign* design = library.AddCell(name, id);
    design::mIsSymFP.set(design, true);
    Layout layout(design);
    layout.AddRectangle(k_TopSilkscreen, {0, 0}, body.m_X, body.m_Y);
    for (const Pin& pin : pins) {  // a pad to solder, and a terminal to which components refer by the pin's name
        oaVia* via = layout.AddVia(viaDef, pin.position, nullptr, pin.name);
        via::mTOVIsLyrPin.set(via, true);
        layout.AddTerm(k_PadstackInstanceTerm, pin.name, nullptr, k_TopCopper, via);
    }
}

}  // namespace

void WriteFootprints(const AString& database) {
    Library library(database, DesignLib::kFootprint);
    WriteStackup(library.GetTech());  // each library has its own; here both are the same
    WriteViaDefs(library.GetTech());
    // The ids 1 to 4 leave 5 to the board's cell.
    WriteFootprint(library, 1, k_Capacitor, k_ChipPad, {1.0_mm, 0.5_mm}, {{L"1", {-0.45_mm, 0}}, {L"2", {0.45_mm, 0}}});
    WriteFootprint(library, 2, k_Chip, k_Ball, {2.0_mm, 2.0_mm},
                   {{L"A1", {-0.4_mm, 0.4_mm}},
                    {L"A2", {0.4_mm, 0.4_mm}},
                    {L"B1", {-0.4_mm, -0.4_mm}},
                    {L"B2", {0.4_mm, -0.4_mm}}});
    WriteFootprint(library, 3, k_Connector, k_Pin, {2.6_mm, 10.2_mm},
                   {{L"1", {0, 3.81_mm}}, {L"2", {0, 1.27_mm}}, {L"3", {0, -1.27_mm}}, {L"4", {0, -3.81_mm}}});
    WriteFootprint(library, 4, k_TestPoint, k_ChipPad, {0.8_mm, 0.8_mm}, {{L"1", {0, 0}}});
    library.Save();
}

}  // namespace ponx::example
