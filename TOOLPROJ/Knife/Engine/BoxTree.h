// Finds among many boxes those that touch, without comparing each with each. Boxes go by their index.
#pragma once

#include "TOOLPROJ/Knife/Curves/Bezier.h"

#include <span>
#include <vector>

namespace knife {

class BoxTree {
public:
    explicit BoxTree(std::vector<Box> boxes);

    Box Bounds() const { return nodes.empty() ? Box{} : nodes.back().box; }

    template <class Visit> void ForEachTouching(const Box& box, Visit visit) const {
        if (!nodes.empty()) VisitTouching(nodes.back(), box, visit);
    }

private:
    // A leaf holds the boxes from `first` to before `second`; any other node has these two below it.
    struct Node {
        Box box;
        int first, second;
        bool isLeaf;
    };

    int AddSubtree(std::span<Node> leaves);

    template <class Visit> void VisitTouching(const Node& node, const Box& box, Visit& visit) const {
        if (!node.box.Touches(box)) return;
        if (node.isLeaf) {
            for (int i = node.first; i < node.second; ++i)
                if (boxes[i].Touches(box)) visit(i);
        } else {
            VisitTouching(nodes[node.first], box, visit);
            VisitTouching(nodes[node.second], box, visit);
        }
    }

    std::vector<Box> boxes;
    std::vector<Node> nodes; // the root is the last
};

} // namespace knife
