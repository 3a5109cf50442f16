#pragma once

#include <vector>

namespace ponx {

// Calls finish(node) for `root` and all below it, each after its children. A stored hierarchy may be of any depth, and
// a damaged one may run in circles: so this does not recurse, and the caller keeps track of the nodes. enter(node)
// marks a node and returns whether it is new. getChildren(node) returns a vector, and is only called for new nodes. If
// finish(parent) is called while a child was entered but isn't finished, that child closes a circle.
template <class Node, class Enter, class GetChildren, class Finish>
void WalkBottomUp_T(Node root, Enter enter, GetChildren getChildren, Finish finish) {
    struct Level {
        Node node;
        std::vector<Node> children;
        std::size_t next = 0;
    };
    std::vector<Level> path;
    const auto descend = [&](Node node) {
        if (enter(node)) path.push_back({node, getChildren(node)});
    };
    for (descend(root); !path.empty();) {
        if (Level& level = path.back(); level.next < level.children.size()) {
            descend(level.children[level.next++]);
        } else {
            finish(level.node);
            path.pop_back();
        }
    }
}

}  // namespace ponx
