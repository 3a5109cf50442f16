#pragma once

// Block streams, which only the bodies of readers and writers need in full.
namespace io {
class CBlock;
enum ReadError : int;
}  // namespace io

template <class T, class Filter>
class RangeAvlTree;

namespace geom {

class Unit;
class Area;
class Angle;
class Azimuth;
struct Point;
struct Vector;
class Box;
class Segment;
class Line;
class Circle;
class Circumference;
class Triangle;
class Arc;
class CircleSlice;
class PolyArc;
class Polygon;
class PolygonWithHoles;
class PolygonCollection;
class PolygonWithHolesCollection;
class Shape;
class Motion;
class Transformation;
struct Rotation;
struct Scaling;
struct CurveApproximation;
struct DistanceSegment;
struct Crossings;
struct SegmentIntersections;
struct ArcIntersections;
struct ArcOrCircumference;
struct PolyArcIntersection;
template <class T>
struct SuccessValue_T;

// Trees of points and of edges, which can change between searches. Include `PointSet.h` to use them.
struct IteratorFilter;
using PointTree = RangeAvlTree<Point, IteratorFilter>;
using EdgeTree = RangeAvlTree<Arc, IteratorFilter>;

enum CwCcw : int { k_CCW = 0, k_CW = 1, k_NoTurn = 2 };  // k_NoTurn: straight, collinear, without area
enum OpenClosed : int { k_Open = 0, k_Closed = 1 };
enum IntersectionType : int { k_NoIntersection = 0, k_ThisInsideOther = 1, k_OtherInsideThis = 2, k_Intersecting = 3 };
enum BooleanOperation : int { k_Unite = 0, k_Intersect = 1, k_Xor = 2, k_Subtract = 3 };  // first minus second
enum JointType : int { k_RoundJoint = 0, k_StraightJoint = 1, k_MiterJoint = 2, k_ChamferJoint = 3 };
enum CapStyle : int { k_FlatCap = 0, k_SquareCap = 1, k_RoundCap = 2 };
enum AngleUnit : int { k_Degrees = 0, k_Radians = 1, k_RightAngles = 2, k_HalfRightAngles = 3 };
enum Exception : int { k_BadGeometry = 1, k_BudgetExceeded = 2 };  // thrown by value

// What readers return. A bad item is there but can't be used, for instance because numbers are missing.
inline constexpr io::ReadError k_ItemRead{0}, k_ItemBad{-1}, k_ItemMissing{2};

}  // namespace geom
