// Which objects of a page become pixels, and which become elements of their own: texts, buttons, animations.
//
// In a table nothing can overlap. Where objects do, the page is cut into regions; an invisible rectangle for
// each lies on a layer of its own while the page is drawn, and these markers alone become images.
#pragma once

#include "Core/API/LinkSuite.h"
#include "Core/API/PixelMap.h"
#include "Core/API/TextRecords.h"
#include "TOOLPROJ/HTML/Options/Options.h"
#include "TOOLPROJ/HTML/Table/Regions.h"

#include <unordered_set>

// Those on the layers that are exported, from the bottom up.
std::vector<ObjectRef> ExportedObjects(PageRef page);

// The members of a group and of the groups in it; of any other object, itself.
std::vector<ObjectRef> CollectGroupObjects(ObjectRef object);

OwnerCode OwnerOf(ObjectRef object); // 0 for the host's own kinds

Fixed OutputScale(); // pixels for a point

// The pixels that an object touches.
PixelRect ObjectPixelBounds(ObjectRef object);

// How the links module marks a run: its background, then its frame. Both are none for other runs.
std::pair<LinkHighlight, LinkHighlight> HighlightsOf(const TextStyle& style);

class PageLayout {
public:
    PageLayout(PageRef page, const HtmlExportSettings& settings);
    PageLayout(const PageLayout&) = delete;
    ~PageLayout() { ReleaseMarkerLayer(); }

    void PlanPictureRegions();

    // True: the renderer makes an image of it.
    bool ClassifyObject(ObjectRef object) const;
    bool TextAsImage(ObjectRef text) const;

    // Whether the markers' images show the object, so that it is no element.
    bool IsInRegions(ObjectRef object) const { return markerLayer && !tableObjects.contains(object.value); }
    bool HasMarkers() const { return bool(markerLayer); }

    // A text that stays text takes the place of what lies under it.
    bool HidesUnderTexts() const { return hidesUnderTexts; }

private:
    struct PageObjectEntry {
        ObjectRef object;
        FixedRect bounds; // in points, on whole pixels
    };

    void CollectPageObjects();
    bool OverlapsAnother(const PageObjectEntry& entry, bool (*counts)(ObjectRef) = nullptr) const;
    bool NeedsPixels(ObjectRef text) const;
    bool CreateRegionMarkers(const Rectangles& regions);
    void ReleaseMarkerLayer();

    const PageRef page;
    const uint8_t textRendering;
    const bool isTable;
    FixedRect frame{};
    std::vector<PageObjectEntry> pageObjects; // only for a table
    std::unordered_set<int32_t> tableObjects; // the elements beside the markers
    LayerRef markerLayer;
    bool hidesUnderTexts = false;
};
