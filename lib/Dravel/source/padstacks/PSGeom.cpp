/*
 * Describes a padstack shape by its kind, sizes, rotation and offset, plus an outline for free
 * polygons. The table k_Kinds determines how many sizes a shape has and what they are called, and
 * mShape is the index into it, so the shape must be set before its sizes. Sizes and offsets are
 * Values that may be parameterized, so they need an owner, which has to be set again whenever
 * sizes are created. Reading keeps as much of a damaged shape as it can.
 */
#include "Dravel/PSGeom.h"

#include <array>

#include "EnumNames.h"
#include "math/geometry/2dgraphics/CurveApproximation.h"
#include "plinth/Exchange.h"

using geom::CFastPolygon;

namespace {

constexpr AssertSource Assert{"lib/Dravel/source/PSGeom"};

// Unused entries of `sizes` are null and must come last, because GetSizeCount counts the others
// and GetNthSizeName uses the position as index.
struct Kind {  // users see all texts but the keyword
    const wchar_t *name, *keyword, *sizes[3];
};
// Indexed by PSGeomShape.
constexpr Kind k_Kinds[] = {
    {L"None", L"No", {}},
    {L"Circle", L"Cir", {L"Diameter:"}},
    {L"Square", L"Sq", {L"Size:"}},
    {L"Rectangle", L"Rct", {L"X Size:", L"Y Size:"}},
    {L"Oval", L"Ov", {L"X Size:", L"Y Size:", L"Corner radius:"}},
    {L"Bullet", L"Blt", {L"X Size:", L"Y Size:", L"Corner radius:"}},
    {L"N-sided Polygon", L"NPl", {L"Size:", L"Num sides:"}},
    {L"Polygon", L"Ply", {}},
    {L"Round 45", L"R45", {L"Inner Diameter:", L"Channel width:", L"Isolation gap:"}},
    {L"Round 90", L"R90", {L"Inner Diameter:", L"Channel width:", L"Isolation gap:"}},
    {L"Square 45", L"S45", {L"Inner Size:", L"Channel width:", L"Isolation gap:"}},
    {L"Square 90", L"S90", {L"Inner Size:", L"Channel width:", L"Isolation gap:"}},
};
// Catches a shape added without a row, but not rows in the wrong order.
static_assert(std::size(k_Kinds) == k_PSUnknownGeomShape);

// EnumNames needs the texts side by side in memory, while the table has them spread over its rows.
constexpr auto GetColumn_F(const wchar_t* Kind::*column) {
    std::array<const wchar_t*, std::size(k_Kinds)> texts{};
    std::ranges::transform(k_Kinds, texts.begin(), [=](const Kind& kind) { return kind.*column; });
    return texts;
}
constexpr auto k_Names = GetColumn_F(&Kind::name), k_Keywords = GetColumn_F(&Kind::keyword);

const CFastPolygon& GetPointOutline_F() {  // shared by all shapes that aren't free polygons
    static const CFastPolygon outline({0, 0}, 0, geom::Sense::kCounterClockwise);
    return outline;
}

}  // namespace

PSGeom::PSGeom()
    : mPolygon(GetPointOutline_F()), mRotation(Units::kDegree), mX(Units::kDefaultLength), mY(Units::kDefaultLength) {}

void PSGeom::SetShape(int shape) {
    mShape = shape;
    // Sizes common to both shapes survive: going from Rectangle to Oval keeps X and Y and adds a
    // corner radius, going to Circle keeps just the first.
    mSizeInfo.resize(size_t(GetSizeCount()));
    SetOwner(mRotation.GetOwner());  // new sizes have none yet
}

bool PSGeom::HasAShape() const {
    // An unknown shape is reported and counts as no shape.
    return Assert(mShape != k_PSUnknownGeomShape, "mShape != k_PSUnknownGeomShape") && mShape != k_PSNoGeomShape;
}

AString PSGeom::GetShapeDisplayName(int shape) {
    return GetName_F(k_Names, shape, Assert, "!\"There is something to do here!\"", L"Error TODO!");
}

int PSGeom::ShapeFromKeyword(const AString& name) {
    Assert(!name.empty(), "!keyword.empty()");
    // Searches the names shown to users, not the keywords of files: "circle" gives 1. For an
    // unknown name the result is the number of rows, which equals k_PSUnknownGeomShape.
    return FindName_F(k_Names, name);
}

AString PSGeom::GetName(bool squareAsRectangle) const {
    const double a = GetSize(0), b = GetSize(1);
    // A corner can't be rounder than half the shorter side: an oval of 10 x 4 with radius 3 is
    // named "Obround10x4x2".
    const double radius = std::min(GetSize(2), std::min(a, b) / 2);  // of corners
    switch (mShape) {
        case k_PSNoGeomShape: return L"NoGeom";
        case k_PSCircleGeomShape: return AString::Format(L"Circle%g", a);
        case k_PSSquareGeomShape:
            // With the flag, a square of 5 gets the same name as a rectangle of 5 x 5.
            return squareAsRectangle ? AString::Format(L"Rectangle%gx%g", a, a) : AString::Format(L"Square%g", a);
        case k_PSRectangleGeomShape: return AString::Format(L"Rectangle%gx%g", a, b);
        case k_PSOvalGeomShape: return AString::Format(L"Obround%gx%gx%g", a, b, radius);
        case k_PSBulletGeomShape: return AString::Format(L"Bullet%gx%gx%g", a, b, radius);
        case k_PSNSidedGeomShape: return AString::Format(L"NSidedPolygon%gx%g", a, b);
        case k_PSPolygonGeomShape: {
            AString name = L"Polygon";
            const CFastPolygon outline = mPolygon.ToFlat();
            // An outline shrunk to a point gets a fixed name without coordinates.
            if (outline.GetBox().IsPoint(0)) return name + L"Pt";
            std::vector<geom::Point> points;
            outline.GetApproximationPoints({}, {}, points);
            // Every number is followed by an "x", the last one too: (0, 0) and (1, 0) give
            // "Polygon0x0x1x0x".
            for (const geom::Point& p : points) name += AString::Format(L"%gx%gx", p.m_X, p.m_Y);
            return name;
        }
        case k_PSRound45GeomShape:
        case k_PSRound90GeomShape:
        case k_PSSquare45GeomShape:
        // The sizes aren't part of the name, so thermals of all four shapes share it.
        case k_PSSquare90GeomShape: return L"Thermal";
    }
    Assert(false, "false");
    return L"NoGeom";
}

int PSGeom::GetSizeCount() const {
    // mShape is used as an index next, so a value outside the table has to stop here.
    if (!Assert(mShape >= 0 && mShape < k_PSUnknownGeomShape, "!\"new type?\"")) return 0;
    return int(std::ranges::count_if(k_Kinds[mShape].sizes, [](const wchar_t* name) { return name; }));
}

AString PSGeom::GetNthSizeName(int index) const {
    // GetSizeCount gives 0 for an invalid shape, so this check also protects the access to the
    // table.
    if (!Assert(index >= 0 && index < GetSizeCount(), "!\"PSGeom::GetNthSizeName invalid index\"")) return {};
    return k_Kinds[mShape].sizes[index];
}

bool PSGeom::GetNthSizeValue(int index, Value& size) const {
    // Checked against the vector and not against GetSizeCount, since reading takes over the sizes
    // as they are stored, whatever their number.
    if (!Assert(index >= 0 && std::cmp_less(index, mSizeInfo.size()),
                "!\"PSGeom::GetNthSizeValue invalid vector index\""))
        return false;
    size = mSizeInfo[size_t(index)];
    return true;
}

bool PSGeom::SetNthSizeValue(int index, const Value& size) {
    if (!Assert(index >= 0 && std::cmp_less(index, mSizeInfo.size()),
                "!\"PSGeom::SetNthSizeValue invalid vector index\""))
        return false;
    mSizeInfo[size_t(index)] = size;
    return true;
}

bool PSGeom::SetPolygon(const CFastPolygon& polygon) {
    // Other shapes don't use an outline, so the call is refused and changes nothing.
    if (mShape != k_PSPolygonGeomShape) return false;
    mPolygon = polygon;
    // The new outline makes up for one that couldn't be read.
    mHasLostOutline = false;
    return true;
}

void PSGeom::SetRotation(geom::Angle rotation) { mRotation = Value(rotation.ToDouble(), Units::kDegree); }

void PSGeom::SetOffset(const geom::Point& offset, int unit) {
    mX = Value(offset.m_X, unit);
    mY = Value(offset.m_Y, unit);
}

geom::Transformation PSGeom::GetTransformation() const {
    return geom::Transformation(GetAngle(), geom::Point()).GetMoved(GetOffset().ToVector());
}

void PSGeom::SetOwner(IReceiver* owner) {
    for (Value& size : mSizeInfo) size.SetOwner(owner);
    // SetShape and DoDataExchange take the owner from mRotation to pass it on to new sizes, so
    // mRotation must not be left out.
    for (Value* value : {&mRotation, &mX, &mY}) value->SetOwner(owner);
}

bool PSGeom::IsParameterized() const {
    // The outline counts even if the present shape isn't a free polygon.
    return !std::ranges::all_of(mSizeInfo, &Value::IsPlainNumber) || mPolygon.IsParameterized(true) ||
           !mRotation.IsPlainNumber() || !mX.IsPlainNumber() || !mY.IsPlainNumber();
}

io::ReadError PSGeom::DoDataExchange(io::CBlock& func, bool read, io::TExcRq required) {
    io::CReadError error;
    // The shape has to come first, because the steps below depend on it.
    error += io::DoDataExchangeEnum(func, read, L"shp", mShape, k_Keywords, required);
    error += io::ExchangeValueVector(func, read, L"Szs", mSizeInfo, required);
    // A shape that needs sizes but has none stored can't be drawn and becomes "None". Free
    // polygons have no sizes by nature and are exempt.
    if (read && mShape != k_PSPolygonGeomShape && mSizeInfo.empty()) mShape = k_PSNoGeomShape;
    error += ExchangeOutline(func, read, required);
    error += io::DoDataExchange(func, read, L"X", mX, required);
    error += io::DoDataExchange(func, read, L"Y", mY, required);
    error += io::DoDataExchange(func, read, L"R", mRotation, required);
    if (read) SetOwner(mRotation.GetOwner());  // the sizes are new
    return error;
}

// Only free polygons have an outline. If another shape has one stored, it is kept, but not written again.
io::ReadError PSGeom::ExchangeOutline(io::CBlock& func, bool read, io::TExcRq required) {
    const bool isPolygon = mShape == k_PSPolygonGeomShape;
    if (!read && !isPolygon) return io::kReadOk;
    const io::ReadError result = geom::ExchangeFastPolygon_G(func, read, L"ply", mPolygon);
    // Remembers that a free polygon was read without a complete outline; SetPolygon clears the
    // mark.
    if (read) mHasLostOutline = isPolygon && result != io::kReadOk;
    // For other shapes a missing or damaged outline is no error.
    if (!isPolygon) return io::kReadOk;
    if (result == io::kReadMissing && required == io::kRequired) throw result;
    // A negative result would make the reader drop the whole layer, with its good shapes.
    return result < 0 ? io::kReadPartly : result;
}

io::ReadError PSGeom::ExchangeInBlock(io::CBlock& parent, bool read, std::wstring_view key, io::TExcRq required) {
    io::CBlock* func = io::ExchangeFunc(parent, read, key);
    // Only a required block throws; otherwise the caller gets kReadMissing and the shape stays as
    // it was.
    if (!func && required == io::kRequired) throw io::kReadMissing;
    return func ? DoDataExchange(*func, read, required) : io::kReadMissing;
}
