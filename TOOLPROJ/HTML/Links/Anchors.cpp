#include "TOOLPROJ/HTML/Links/Anchors.h"

#include "Core/API/Connectors.h"
#include "Core/API/CurveText.h"
#include "Core/API/Dimensions.h"
#include "Core/API/ImageDocs.h"
#include "Core/API/LinkSuite.h"
#include "Core/API/ObjectMessages.h"
#include "Core/API/PaintObjects.h"
#include "TOOLPROJ/HTML/Filter/PageLayout.h"
#include "TOOLPROJ/HTML/Table/Regions.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"

#include <algorithm>
#include <cstring>
#include <new>

namespace {
constexpr OwnerCode kToolCodeCombine = FourCC("COMB");
constexpr int32_t kUnion = 3, kIntersection = 4, kDivision = 10;

template <class T> OwnedBlock<T> NewBlockOf(size_t bytes) {
    OwnedBlock<T> block;
    if (block.Allocate(int64_t(bytes)) != kNoError) throw std::bad_alloc();
    return block;
}

AreaPath PathOf(const PointList& list) {
    return {list.points, list.points + list.count};
}

// Each piece has the URL of the input that owns it. None when the tool is missing or fails.
LinkAreas CombineAreas(int32_t operation, const LinkAreas& areas) {
    const int16_t tool = host->FindToolIndex(kToolCodeCombine);
    if (tool < 0) return {};
    const auto inputs = NewBlockOf<Block<PointList>>(areas.size() * sizeof(AnyBlock));
    const auto tags =
        NewBlockOf<int32_t>(areas.size() * sizeof(int32_t)); // positions from 1, 0 without a URL
    std::vector<OwnedBlock<PointList>> paths;
    for (size_t i = 0; i < areas.size(); ++i) {
        const auto count = int32_t(areas[i].path.size());
        const Block<PointList> list = paths.emplace_back(NewBlockOf<PointList>(PointListSize(count))).Get();
        list->reserved = 0;
        list->count = count;
        std::ranges::copy(areas[i].path, list->points);
        inputs[i] = list;
        tags[i] = areas[i].url.empty() ? 0 : int32_t(i) + 1;
    }
    CombinePathsParams request{operation, int32_t(areas.size()), inputs.Get(), tags.Get(), 0, {}, {}, 0};
    if (host->CallTool(tool, nullptr, kMsgCombinePaths, &request) == -1 || request.status != 0) return {};

    const OwnedBlock<AnyBlock> pieces(request.pieces), pieceTags(request.pieceTags);
    LinkAreas result;
    for (int32_t i = 0; pieces && pieceTags && i < request.pieceCount; ++i) {
        const OwnedBlock<int32_t> piece(pieces[i]), words(pieceTags[i]);
        const Block<AnyBlock> blocks = AnyBlock(piece.Get()); // behind their count
        std::vector<AreaPath> contours;
        for (int32_t k = 1; k <= *piece; ++k) contours.push_back(PathOf(*OwnedBlock<PointList>(blocks[k])));
        const int32_t tag = operation == kIntersection && words[2] ? words[2] : words[1];
        AreaPath path = MergePieceContours(std::move(contours));
        if (!path.empty() && (tag || operation == kUnion))
            result.push_back({std::move(path), tag ? areas.at(size_t(tag - 1)).url : ""});
    }
    return result;
}

LinkAreas UnionPaths(const LinkAreas& areas) {
    return areas.size() > 1 ? CombineAreas(kUnion, areas) : areas;
}

// Each place goes to the area on top.
LinkAreas ResolveOverlappingAreas(const LinkAreas& areas) {
    return areas.size() > 1 ? CombineAreas(kDivision, areas) : areas;
}

// An object's links, with their paths when those are wanted. Nothing when the links module fails.
std::optional<LinkAreas> CallUrlTool(ObjectRef object, bool wantsAreas) {
    const int16_t tool = host->FindToolIndex(kToolCodeLinks);
    UrlToolParams request{object, {}, {}, 0, 0, {}, wantsAreas};
    if (tool < 0 || host->CallTool(tool, nullptr, kMsgCallUrlTool, &request) == -1 || request.status)
        return {};
    const OwnedBlock<char> urls(request.urls), paths(request.areas), keys(request.more);
    if (request.operation > 0 && (!urls || (wantsAreas && !paths))) return {};
    LinkAreas links;
    const char *url = urls, *path = paths;
    for (int32_t i = 0; i < request.operation; ++i, url += std::strlen(url) + 1) {
        links.push_back({{}, url});
        if (!wantsAreas) continue;
        const auto& list = *reinterpret_cast<const PointList*>(path);
        links.back().path = PathOf(list);
        path += PointListSize(list.count);
    }
    return links;
}

std::string GetObjectUrlText(ObjectRef object) {
    const std::optional<LinkAreas> links = CallUrlTool(object, false);
    return links && !links->empty() ? links->front().url : "";
}

FixedRect PlacedBounds(ObjectRef object) {
    FixedRect bounds;
    host->GetObjectPlacedBounds(object, &bounds);
    return bounds;
}

AreaPath ObjectOutlinePath(ObjectRef object) {
    PathDescription outline{};
    if (host->GetObjectOutline(object, true, &outline) != kNoError)
        return RectanglePath(PlacedBounds(object));
    const OwnedBlock<int32_t> counts(outline.pointCounts);
    const OwnedBlock<ZVFixedPoint> points(outline.points);
    std::vector<AreaPath> contours;
    const ZVFixedPoint* next = points;
    for (int16_t i = 0; i < outline.pathCount; next += counts[i++])
        contours.emplace_back(next, next + counts[i]);
    return JoinContours(std::move(contours));
}

// What of the areas lies within an outline.
LinkAreas AreasWithin(const AreaPath& outline, const LinkAreas& areas) {
    LinkAreas pieces;
    for (const LinkArea& area : areas)
        for (LinkArea& piece : CombineAreas(kIntersection, {{outline, ""}, {area.path, "inside"}}))
            pieces.push_back({std::move(piece.path), area.url});
    return pieces;
}

// What an object's clip leaves of them. It lies in the object's coordinates.
LinkAreas AreasWithinClip(ObjectRef object, LinkAreas areas) {
    const ObjectRef clip = host->GetClipPathObject(object);
    if (clip == kNoObject || areas.empty()) return areas;
    AreaPath outline = ObjectOutlinePath(clip);
    if (Matrix matrix; host->GetObjectMatrix(object, &matrix))
        host->TransformPoints(outline.data(), int32_t(outline.size()), &matrix);
    return AreasWithin(outline, areas);
}

// Lines and arrows can be hit with some room to spare.
AreaPath LinkedPath(ObjectRef object) {
    constexpr Fixed kSpare = 4 * kFixedOne;
    Fixed width = 0, height = 0;
    host->GetObjectPenSize(object, &width, &height);
    return WidenLine(ObjectOutlinePath(object), std::max(width, height) / 2 + kSpare);
}

bool IsSeenThrough(ObjectRef picture) {
    const AcquiredSuite<PaintObjectSuite> pictures("KTR ZV Paint Object Suite");
    const AcquiredSuite<ObjectTransparencySuite> masks("KTR ZV Object Transparency Suite");
    const ImageRef image = pictures ? pictures->GetPaintObjectImage(picture) : nullptr;
    return (image && image->flags & kImageHasMask) || (masks && masks->GetObjectTransparencyMask(picture));
}

// One can click through frames, through pictures that are clear in part, and between the lines of dimensions
// and connectors.
bool HidesLinks(ObjectRef object) {
    if (host->IsRasterObject(object)) return !IsSeenThrough(object);
    if (OwnerOf(object) == kToolCodeMeasure || OwnerOf(object) == kToolCodeConnectors) return false;
    const OwnedBlock<PointList> outline(host->GetObjectPoints(object, false));
    return !outline || host->GetFillKind(host->GetObjectHeader(object)->fill) != kFillNone;
}

// What one sees of an object; of a group the union of its members' outlines.
LinkAreas CollectGroupOutlines(ObjectRef object, bool isLinked) {
    LinkAreas outlines;
    if (host->GetObjectKind(object) == kObjKindGroup) {
        for (int32_t i = 0; i < host->CountMembers(object); ++i)
            for (LinkArea& each : CollectGroupOutlines(host->GetMember(object, i), isLinked))
                outlines.push_back(std::move(each));
        outlines = UnionPaths(outlines);
    } else if (isLinked || HidesLinks(object)) {
        if (AreaPath path = isLinked ? LinkedPath(object) : ObjectOutlinePath(object); !path.empty())
            outlines.push_back({std::move(path), ""});
    }
    return AreasWithinClip(object, std::move(outlines));
}

struct Candidate {
    ObjectRef object;
    FixedRect bounds;
    std::string url;
    bool overlaps = false;
};

// A group without a link leaves its members theirs.
void AddCandidates(ObjectRef object, const std::function<bool(ObjectRef)>& needsAreas,
                   std::vector<Candidate>& candidates) {
    const int16_t kind = host->GetObjectKind(object);
    std::string url = GetObjectUrlText(object);
    if (kind == kObjKindGroup && url.empty())
        for (int32_t i = 0; i < host->CountMembers(object); ++i)
            AddCandidates(host->GetMember(object, i), needsAreas, candidates);
    else if (kind != kObjKindText || needsAreas(object))
        candidates.push_back({object, PlacedBounds(object), std::move(url)});
}

// Only an overlap with a linked object counts.
void MarkOverlappingCandidates(std::vector<Candidate>& candidates) {
    for (Candidate& linked : candidates) {
        if (linked.url.empty()) continue;
        for (Candidate& other : candidates)
            if (&other != &linked && RectsOverlap(linked.bounds, other.bounds))
                linked.overlaps = other.overlaps = true;
    }
}

LinkAreas AreasOf(const Candidate& candidate) {
    const ObjectRef object = candidate.object;
    const bool isOnPath = OwnerOf(object) == kToolCodePathtext;
    LinkAreas areas;
    if (isOnPath || host->GetObjectKind(object) == kObjKindText) {
        areas = AreasWithinClip(object, CallUrlTool(object, true).value_or(LinkAreas{}));
    } else if (candidate.overlaps || !candidate.url.empty()) {
        areas = CollectGroupOutlines(object, !candidate.url.empty());
        for (LinkArea& area : areas) area.url = candidate.url;
    }
    for (ObjectRef group = object; (group = host->GetEnclosingGroup(group)) != kNoObject;)
        areas = AreasWithinClip(group, std::move(areas));
    return areas;
}

void ScaleAreaPaths(LinkAreas& areas, int32_t resolution) {
    const Fixed factor = host->ConvertDoubleToFixed(resolution / 72.0);
    for (LinkArea& area : areas)
        for (ZVFixedPoint& point : area.path)
            point = {host->MultiplyFixed(point.v, factor), host->MultiplyFixed(point.h, factor)};
}
} // namespace

LinkAreas CollectPageLinkAreas(PageRef page, int32_t resolution,
                               const std::function<bool(ObjectRef)>& needsAreas) {
    std::vector<Candidate> candidates;
    for (const ObjectRef object : ExportedObjects(page)) AddCandidates(object, needsAreas, candidates);
    MarkOverlappingCandidates(candidates);

    LinkAreas areas, apart;
    for (const Candidate& candidate : candidates)
        for (LinkArea& area : AreasOf(candidate))
            (candidate.overlaps ? areas : apart).push_back(std::move(area));
    areas = ResolveOverlappingAreas(areas);
    areas.insert(areas.end(), apart.begin(), apart.end());
    std::erase_if(areas, [](const LinkArea& area) { return area.url.empty(); });
    if (resolution != 0 && resolution != 72) ScaleAreaPaths(areas, resolution);
    for (LinkArea& area : areas) area.bounds = GetPathBounds(area.path);
    return areas;
}

std::string FindGroupUrl(ObjectRef object) {
    std::string found;
    while ((object = host->GetEnclosingGroup(object)) != kNoObject)
        if (std::string url = GetObjectUrlText(object); !url.empty()) found = std::move(url);
    return found;
}

LinkAreas ClipLinkAreasToRect(const FixedRect& picture, const LinkAreas& areas) {
    LinkAreas touched;
    std::ranges::copy_if(areas, std::back_inserter(touched),
                         [&](const LinkArea& area) { return RectsOverlap(area.bounds, picture); });
    return AreasWithin(RectanglePath(picture), touched);
}

bool IsLabelOfLink(ObjectRef text, const LinkAreas& shapes) {
    constexpr Fixed kHalfPixel = kFixedOne / 2;
    const PixelRect bounds = ObjectPixelBounds(text);
    const auto v = Fixed((int64_t(bounds.top) + bounds.bottom) * kHalfPixel),
               h = Fixed((int64_t(bounds.left) + bounds.right) * kHalfPixel);
    const FixedRect middle{v - kHalfPixel, h - kHalfPixel, v + kHalfPixel, h + kHalfPixel};
    return !ClipLinkAreasToRect(middle, shapes).empty();
}
