// Where the links of a page's pictures lie. The links module knows the URLs; the combining tool sees to it
// that no place belongs to two, and without it the pictures get none.
#pragma once

#include "TOOLPROJ/HTML/Links/AreaPaths.h"

#include <functional>

struct LinkArea {
    AreaPath path;
    std::string url; // empty for what only hides the links beneath it
    FixedRect bounds{};
};
using LinkAreas = std::vector<LinkArea>;

// In pixels of the resolution, with those of the texts that need them.
LinkAreas CollectPageLinkAreas(PageRef page, int32_t resolution,
                               const std::function<bool(ObjectRef)>& needsAreas);

// Whether a text stands on the link of a shape, as the name of a button does.
bool IsLabelOfLink(ObjectRef text, const LinkAreas& shapes);

// The link of the groups around an object, empty for none. The outermost one covers all that is in it.
std::string FindGroupUrl(ObjectRef object);

LinkAreas ClipLinkAreasToRect(const FixedRect& picture, const LinkAreas& areas);
