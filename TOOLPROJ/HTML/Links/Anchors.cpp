#include "TOOLPROJ/HTML/Links/Anchors.h"

#include "Core/API/Connectors.h"
#include "Core/API/CurveText.h"
#include "Core/API/Dimensions.h"
#include "Core/API/LinkSuite.h"
#include "Core/API/ObjectMessages.h"
#include "Core/API/PaintObjects.h"
#include "Core/API/ImageDocs.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"
#include "TOOLPROJ/HTML/Filter/PageLayout.h"
#include "TOOLPROJ/HTML/Table/Regions.h"
#include "TOOLPROJ/kits/iterator/ObjectIterator.h"
#include "TOOLPROJ/kits/owners/Owned.h"

#include <algorithm>
#include <cstring>
#include <new>

namespace {
constexpr OwnerCode kToolCodeCombine = FourCC("COMB");
bool ImageHasMask(ObjectRef object) {
    const AcquiredSuite<PaintObjectSuite> paint("KTR ZV Paint Object Suite");
    const ImageRef image = paint && host->IsRasterObject(object) ? paint->GetPaintObjectImage(object) : ImageRef();
    const AcquiredSuite<ObjectTransparencySuite> transparency("KTR ZV Object Transparency Suite");
    return (image && image->flags & kImageHasMask) || (transparency && host->IsRasterObject(object) && transparency->GetObjectTransparencyMask(object));
}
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

AreaPath WholeOutlinePath(ObjectRef object) {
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

AreaPath ObjectOutlinePath(ObjectRef object) {
    AreaPath path = WholeOutlinePath(object);
    for (ObjectRef around = object; around != kNoObject && !path.empty(); around = host->GetEnclosingGroup(around)) {
        const ObjectRef clip = host->GetClipPathObject(around);
        if (clip == kNoObject) continue;
        const LinkAreas pieces = CombineAreas(kIntersection, {{WholeOutlinePath(clip), ""}, {path, "x"}});
        path = pieces.empty() ? AreaPath() : pieces.front().path;
    }
    return path;
}

// Lines and arrows can be hit with some room to spare.
AreaPath LinkedPath(ObjectRef object) {
    constexpr Fixed kSpare = 4 * kFixedOne;
    Fixed width = 0, height = 0;
    host->GetObjectPenSize(object, &width, &height);
    return WidenLine(ObjectOutlinePath(object), std::max(width, height) / 2 + kSpare);
}

// One can click through frames, and between the lines of dimensions and connectors. Pictures have no outline.
bool HidesLinks(ObjectRef object) {
    if (ImageHasMask(object)) return false;
    if (OwnerOf(object) == kToolCodeMeasure || OwnerOf(object) == kToolCodeConnectors) return false;
    const OwnedBlock<PointList> outline(host->GetObjectPoints(object, false));
    return !outline || host->GetFillKind(host->GetObjectHeader(object)->fill) != kFillNone;
}

// Of a group the union of its members' outlines.
LinkAreas CollectGroupOutlines(ObjectRef object, bool isLinked) {
    LinkAreas outlines;
    if (host->GetObjectKind(object) != kObjKindGroup) {
        if (!isLinked && !HidesLinks(object)) return {};
        if (AreaPath path = isLinked ? LinkedPath(object) : ObjectOutlinePath(object); !path.empty())
            outlines.push_back({std::move(path), ""});
        return outlines;
    }
    for (int32_t i = 0; i < host->CountMembers(object); ++i)
        for (LinkArea& each : CollectGroupOutlines(host->GetMember(object, i), isLinked))
            outlines.push_back(std::move(each));
    return UnionPaths(outlines);
}

struct Candidate {
    ObjectRef object;
    FixedRect bounds;
    std::string url;
    bool overlaps = false;
};

// Only an overlap with a linked object counts.
void MarkOverlappingCandidates(std::vector<Candidate>& candidates) {
    for (Candidate& linked : candidates) {
        if (linked.url.empty()) continue;
        for (Candidate& other : candidates)
            if (&other != &linked && RectsOverlap(linked.bounds, other.bounds))
                linked.overlaps = other.overlaps = true;
    }
}

void AddTextLinkAreas(ObjectRef text, LinkAreas& areas) {
    for (LinkArea& area : CallUrlTool(text, true).value_or(LinkAreas{})) areas.push_back(std::move(area));
}

void AddObjectAreas(const Candidate& candidate, LinkAreas& areas) {
    const bool isOnPath = OwnerOf(candidate.object) == kToolCodePathtext;
    if (isOnPath || host->GetObjectKind(candidate.object) == kObjKindText) {
        AddTextLinkAreas(candidate.object, areas);
    } else if (candidate.overlaps || !candidate.url.empty()) {
        for (LinkArea& outline : CollectGroupOutlines(candidate.object, !candidate.url.empty()))
            areas.push_back({std::move(outline.path), candidate.url});
    }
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
    CPageIterator iterator(page, true, true);
    ObjectRef object;
    for (IteratorPosition position; iterator.Next(&object, &position);) {
        const bool isOpen = GetObjectUrlText(object).empty();
        for (const ObjectRef each : isOpen ? CollectGroupObjects(object) : std::vector{object})
            if (host->GetObjectKind(each) != kObjKindText || needsAreas(each))
                candidates.push_back({each, PlacedBounds(each), GetObjectUrlText(each)});
    }
    MarkOverlappingCandidates(candidates);

    LinkAreas areas, apart;
    for (const Candidate& candidate : candidates)
        AddObjectAreas(candidate, candidate.overlaps ? areas : apart);
    areas = ResolveOverlappingAreas(areas);
    areas.insert(areas.end(), apart.begin(), apart.end());
    std::erase_if(areas, [](const LinkArea& area) { return area.url.empty(); });
    if (resolution != 0 && resolution != 72) ScaleAreaPaths(areas, resolution);
    for (LinkArea& area : areas) area.bounds = GetPathBounds(area.path);
    return areas;
}

LinkAreas ClipLinkAreasToRect(const FixedRect& picture, const LinkAreas& areas) {
    LinkAreas pieces;
    for (const LinkArea& area : areas)
        if (RectsOverlap(area.bounds, picture))
            for (LinkArea& piece : CombineAreas(kIntersection, {{RectanglePath(picture), ""}, area}))
                pieces.push_back(std::move(piece));
    return pieces;
}

bool IsLabelOfLink(ObjectRef text, const LinkAreas& areas) {
    const PixelRect bounds = ObjectPixelBounds(text);
    const ZVFixedPoint middle{Fixed((int64_t(bounds.top) + bounds.bottom) * kFixedOne / 2),
                              Fixed((int64_t(bounds.left) + bounds.right) * kFixedOne / 2)};
    const LinkAreas own = CallUrlTool(text, false).value_or(LinkAreas{});
    const FixedRect spot{middle.v - 0x8000, middle.h - 0x8000, middle.v + 0x8000, middle.h + 0x8000};
    return std::ranges::any_of(areas, [&](const LinkArea& area) {
        return RectsOverlap(spot, area.bounds) && !ClipLinkAreasToRect(spot, {area}).empty() && std::ranges::find(own, area.url, &LinkArea::url) == own.end();
    });
}
