// The combining tool: union, intersection and division of closed paths, for the modules that ask with
// kMsgCombinePaths. Curves come back as lines.
//
// Each piece is a block of its contour count and its contours, the outer one first; its tags are three words:
// 0, the tag of the input that it comes from, and that of the second input of an intersection.
#include "Core/API/ObjectMessages.h"
#include "Platform/Polygons/Crossings.h"
#include "TOOLPROJ/kits/owners/Owned.h"

#include <algorithm>
#include <array>
#include <exception>
#include <new>
#include <polyclipping/clipper.hpp>
#include <span>
#include <vector>

namespace {
using namespace ClipperLib;

constexpr int32_t kUnion = 3, kIntersection = 4, kDivision = 10;
constexpr double kFlatness = 0.25;

struct Input {
    Paths outline; // without crossings, so that several can be taken together
    IntRect bounds{INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};
    int32_t tag = 0;
};
struct Piece {
    Paths contours;
    std::array<int32_t, 3> tags;
};

Input ReadInput(const PointList& path, int32_t tag) {
    const OwnedBlock<PointList> lines(host->FlattenPoints(path.points, path.count, 0, kFlatness));
    Input input;
    Path corners;
    for (int32_t i = 0; lines && i < lines->count; ++i) {
        const IntPoint point = corners.emplace_back(lines->points[i].h, lines->points[i].v);
        const IntRect& box = input.bounds;
        input.bounds = {std::min(box.left, point.X), std::min(box.top, point.Y), std::max(box.right, point.X),
                        std::max(box.bottom, point.Y)};
    }
    if (polygons::AreTangled({corners}))
        input.outline = {polygons::BoxAround({corners})};
    else
        input.outline = polygons::Simplified({corners}, pftEvenOdd);
    input.tag = tag;
    return input;
}

bool Overlap(const IntRect& a, const IntRect& b) {
    return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}

void AddPieces(ClipType type, const Input& first, std::span<const Input> others, std::vector<Piece>& pieces) {
    Clipper clipper;
    clipper.AddPaths(first.outline, ptSubject, true);
    for (const Input& other : others)
        if (type == ctUnion || Overlap(first.bounds, other.bounds))
            clipper.AddPaths(other.outline, ptClip, true);
    PolyTree tree;
    clipper.Execute(type, tree, pftNonZero, pftNonZero);
    for (const PolyNode* node = tree.GetFirst(); node; node = node->GetNext()) {
        if (node->IsHole()) continue;
        Piece piece{{node->Contour}, {0, first.tag, type == ctIntersection ? others[0].tag : 0}};
        for (const PolyNode* hole : node->Childs) piece.contours.push_back(hole->Contour);
        pieces.push_back(std::move(piece));
    }
}

// The blocks of an answer, which are freed unless it gets whole.
class Answer {
public:
    template <class T> AnyBlock Add(const std::vector<T>& items) {
        OwnedBlock<T> block;
        if (block.Allocate(int64_t(items.size() * sizeof(T))) != kNoError) throw std::bad_alloc();
        std::ranges::copy(items, static_cast<T*>(block));
        return blocks.emplace_back(block.Release()).Get();
    }
    AnyBlock AddContour(const Path& contour) {
        std::vector<Fixed> words{0, int32_t(4 * contour.size())};
        for (size_t i = 0; i < contour.size(); ++i) {
            const IntPoint from = contour[i], to = contour[(i + 1) % contour.size()];
            for (const IntPoint point : {from, from, to, to})
                words.insert(words.end(), {Fixed(point.Y), Fixed(point.X)});
        }
        return Add(words);
    }
    void HandOver() {
        for (OwnedBlock<char>& block : blocks) (void)block.Release();
    }

private:
    std::vector<OwnedBlock<char>> blocks;
};

Status Combine(CombinePathsParams& request) {
    std::vector<Input> all;
    for (int32_t i = 0; i < request.inputCount; ++i)
        if (request.inputs[i]) all.push_back(ReadInput(*request.inputs[i], request.tags[i]));
    const std::span<const Input> inputs(all);

    std::vector<Piece> pieces;
    if (request.operation == kUnion && !inputs.empty())
        AddPieces(ctUnion, inputs[0], inputs.subspan(1), pieces);
    else if (request.operation == kIntersection && inputs.size() == 2)
        AddPieces(ctIntersection, inputs[0], inputs.subspan(1), pieces);
    else if (request.operation == kDivision) // what several cover goes to the last of them
        for (size_t i = 0; i < inputs.size(); ++i)
            AddPieces(ctDifference, inputs[i], inputs.subspan(i + 1), pieces);
    else
        return kBadParameter;
    if (pieces.empty()) return kNoError;

    Answer answer;
    std::vector<AnyBlock> pieceBlocks, tagBlocks;
    for (const Piece& piece : pieces) {
        std::vector<AnyBlock> words(1);
        for (const Path& contour : piece.contours) words.push_back(answer.AddContour(contour));
        const Block<int32_t> block = pieceBlocks.emplace_back(answer.Add(words));
        *block = int32_t(piece.contours.size());
        tagBlocks.push_back(answer.Add(std::vector(piece.tags.begin(), piece.tags.end())));
    }
    const AnyBlock pieceList = answer.Add(pieceBlocks);
    request.pieceTags = answer.Add(tagBlocks);
    request.pieces = pieceList;
    request.pieceCount = int32_t(pieces.size());
    answer.HandOver();
    return kNoError;
}
} // namespace

int32_t DispatchToolCall() {
    if (currentCall->message != kMsgCombinePaths) return 0;
    auto& request = *static_cast<CombinePathsParams*>(currentCall->params);
    try {
        request.status = Combine(request);
    } catch (const std::exception&) {
        request.status = kOutOfMemory;
    }
    return 0;
}
