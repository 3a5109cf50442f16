#pragma once

#include <string>
#include <vector>

#include "layout/VertexList.h"
#include "tovkern/Fwd.h"

// What all tests of layouts need: to store objects, and to see what the reference host has got.
namespace ponx {

// These add an object with an id. Instances show cells of "layout1".
oaVia* AddVia(oaDesign* design, int id, const char* viaDef, oaNet* net = nullptr);
oaInst* AddInstance(oaDesign* design, int id, const char* name, const char* master);
oaTerm* AddTerm(oaDesign* design, int id, int type, const char* name, oaNet* net = nullptr,
                std::vector<oaShape*> figures = {});
oaGroup* AddGroup(oaDesign* design, int id, int type, const char* name, const std::vector<oaObject*>& members = {});
template <class Shape>
Shape* WithId(int id, Shape* stored) {
    shape::mTOVUId.set(stored, id);
    return stored;
}

struct Vertex {
    double x, y;
    ArcParams arc = {};
};
oaAppObject* AddVertexList(oaDesign* design, const std::vector<Vertex>& vertices);

// The texts that the host writes for its objects, in the order in which it made them. Each begins with a line end.
std::vector<std::string> GetHostObjects(const tovkern::ILayout& layout);

}  // namespace ponx
