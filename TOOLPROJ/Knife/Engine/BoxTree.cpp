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

void BoxTree::CollectPairs(const Node& a, const Node& b, Pairs& pairs) const {
    if (!a.box.Touches(b.box)) return;
    if (a.isLeaf && b.isLeaf) {
        for (int i = a.first; i < a.second; ++i) {
            if (!boxes[i].Touches(b.box)) continue;
            for (int j = &a == &b ? i + 1 : b.first; j < b.second; ++j)
                if (boxes[i].Touches(boxes[j])) pairs.emplace_back(std::min(i, j), std::max(i, j));
        }
    } else if (&a == &b) {
        CollectPairs(nodes[a.first], nodes[a.first], pairs);
        CollectPairs(nodes[a.first], nodes[a.second], pairs);
        CollectPairs(nodes[a.second], nodes[a.second], pairs);
    } else {
        const bool opensA = b.isLeaf || (!a.isLeaf && SumNorm(a.box.Size()) > SumNorm(b.box.Size()));
        const Node &opened = opensA ? a : b, &other = opensA ? b : a;
        CollectPairs(nodes[opened.first], other, pairs);
        CollectPairs(nodes[opened.second], other, pairs);
    }
}

BoxTree::Pairs BoxTree::TouchingPairs() const {
    Pairs pairs;
    pairs.reserve(2 * boxes.size());
    if (!nodes.empty()) CollectPairs(nodes.back(), nodes.back(), pairs);
    return pairs;
}

} // namespace knife
