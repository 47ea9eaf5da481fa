#include "TOOLPROJ/Knife/Engine/BoxTree.h"

namespace knife {

namespace {
constexpr int kLeafSize = 16;
}

BoxTree::BoxTree(std::vector<Box> all) : boxes(std::move(all)) {
    // Segments that follow each other in a path lie together already, and share a leaf.
    std::vector<Node> leaves;
    for (int i = 0; i < std::ssize(boxes); ++i) {
        if (i == 0 || i - leaves.back().first == kLeafSize || !boxes[i].Touches(boxes[i - 1]))
            leaves.push_back({boxes[i], i, i, true});
        leaves.back().box = leaves.back().box.United(boxes[i]);
        ++leaves.back().second;
    }
    nodes.reserve(2 * leaves.size());
    if (!leaves.empty()) AddSubtree(leaves);
}

int BoxTree::AddSubtree(std::span<Node> leaves) {
    if (leaves.size() == 1) {
        nodes.push_back(leaves[0]);
    } else {
        const auto centre = [](const Node& leaf) { return leaf.box.low / 2 + leaf.box.high / 2; };
        Box centres = Box::Around(centre(leaves[0]), centre(leaves[0]));
        for (const Node& leaf : leaves) centres = centres.United({centre(leaf), centre(leaf)});
        const Axis axis = centres.IsWide() ? &Point::x : &Point::y;
        const size_t half = leaves.size() / 2;
        std::ranges::nth_element(leaves, leaves.begin() + half, {},
                                 [&](const Node& leaf) { return centre(leaf).*axis; });
        const int first = AddSubtree(leaves.first(half)), second = AddSubtree(leaves.subspan(half));
        nodes.push_back({nodes[first].box.United(nodes[second].box), first, second, false});
    }
    return static_cast<int>(nodes.size()) - 1;
}

} // namespace knife
