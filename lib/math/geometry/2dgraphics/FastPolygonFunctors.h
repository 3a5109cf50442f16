#pragma once

#include "math/geometry/2dgraphics/VPoint.h"
#include "math/geometry/Transform3D.h"

namespace geom {

// Changes the entries of a fast polygon one by one, for `CFastPolygon::ApplyFunctor`. For control points, only the
// height changes.
class CFastPolygonPointFunctor {
public:
    bool IsActive() const { return m_IsActive; }  // whether it changes anything
    void Apply(Point& entry) const;
    void Apply(VPoint& entry) const;

protected:
    // Heights are multiplied by the factor, which is negative when the functor mirrors.
    explicit CFastPolygonPointFunctor(bool isActive, double heightFactor = 1)
        : m_IsActive(isActive), m_HeightFactor(heightFactor) {}
    ~CFastPolygonPointFunctor() = default;

private:
    virtual Point GetImage(const Point& vertex) const = 0;
    // Expressions become numbers. A functor that keeps them overrides both of these.
    virtual void Move(VPoint& vertex) const { vertex = GetImage(vertex.GetPoint()); }
    virtual void ScaleHeight(Value& height) const { height = height.GetValue() * m_HeightFactor; }

    bool m_IsActive;
    double m_HeightFactor;
};

class CFastPolygonTransform final : public CFastPolygonPointFunctor {
public:
    explicit CFastPolygonTransform(const Transformation& transformation);

private:
    Point GetImage(const Point& vertex) const override { return m_Transformation.TransformPoint(vertex); }

    Transformation m_Transformation;
};

// Stretches the polygon as the transform stretches its plane. Where the plane lies afterwards does not matter: moves,
// turns and reflections change nothing.
class CFastPolygonTransform3D final : public CFastPolygonPointFunctor {
public:
    explicit CFastPolygonTransform3D(const Transform3D& transform);

private:
    // The images of (1, 0) and (0, 1). Their x is measured along the image of the x axis, their y along that of the y
    // axis.
    struct PlaneAxes {
        explicit PlaneAxes(const Transform3D& transform);
        bool IsUnchanged() const;
        Vector x, y;
    };
    explicit CFastPolygonTransform3D(const PlaneAxes& axes);
    Point GetImage(const Point& vertex) const override {
        return (m_Axes.x * vertex.m_X + m_Axes.y * vertex.m_Y).ToPoint();
    }

    PlaneAxes m_Axes;
};

class CFastPolygonMirror : public CFastPolygonPointFunctor {  // keeps expressions
protected:
    CFastPolygonMirror() : CFastPolygonPointFunctor(true, -1) {}
    static void Mirror(Value& value, double center) {
        value = VPoint::SubtractScaled(Value(2 * center, value.GetUnits()), 1, value);
    }

private:
    void ScaleHeight(Value& height) const override { Mirror(height, 0); }
};

class CFastPolygonMirrorX final : public CFastPolygonMirror {  // mirrors in the line x = m_X
public:
    explicit CFastPolygonMirrorX(double x) : m_X(x) {}

private:
    Point GetImage(const Point& vertex) const override { return {2 * m_X - vertex.m_X, vertex.m_Y}; }
    void Move(VPoint& vertex) const override { Mirror(vertex.mX, m_X); }

    double m_X;
};

class CFastPolygonMirrorY final : public CFastPolygonMirror {  // mirrors in the line y = m_Y
public:
    explicit CFastPolygonMirrorY(double y) : m_Y(y) {}

private:
    Point GetImage(const Point& vertex) const override { return {vertex.m_X, 2 * m_Y - vertex.m_Y}; }
    void Move(VPoint& vertex) const override { Mirror(vertex.mY, m_Y); }

    double m_Y;
};

class CFastPolygonTranslate final : public CFastPolygonPointFunctor {  // keeps expressions
public:
    explicit CFastPolygonTranslate(Vector offset) : CFastPolygonPointFunctor(!offset.IsNull()), m_Offset(offset) {}

private:
    Point GetImage(const Point& vertex) const override { return vertex + m_Offset; }
    void Move(VPoint& vertex) const override { vertex += m_Offset; }
    void ScaleHeight(Value&) const override {}

    Vector m_Offset;
};

class CFastPolygonRotate final : public CFastPolygonPointFunctor {
public:
    CFastPolygonRotate(Angle angle, const Point& center)
        : CFastPolygonPointFunctor(angle != k_Angle_0), m_Angle(angle), m_Center(center) {}

private:
    Point GetImage(const Point& vertex) const override {
        rpoint image = vertex;
        image.Rotate(m_Angle, m_Center);
        return image;
    }

    Angle m_Angle;
    Point m_Center;
};

}  // namespace geom
