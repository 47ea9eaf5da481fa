// The paths of a file: from its records to objects of the document, and from an object to knots.
#pragma once

#include "TOOLPROJ/psdx/Module.h"

#include <span>
#include <vector>

constexpr size_t kPathRecordSize = 26;

// A subpath's length record is followed by its knots, whose selectors are the next two: linked, unlinked.
constexpr int16_t kClosedSubpath = 0, kOpenSubpath = 3, kFillRuleRecord = 6, kInitialFillRecord = 8;

// In 8.24 fractions of the image's height and width.
struct PsdKnot {
    ZVFixedPoint before, anchor, after;
};
struct PsdSubpath {
    std::vector<PsdKnot> knots;
    bool closed = false;
};

struct PsdPath {
    std::string name;
    std::vector<ZVFixedPoint> points; // as read: four for each segment
    std::vector<int32_t> subpathSizes;
    ObjectRef hostObject = kNoObject;
    std::vector<PsdSubpath> subpaths; // for writing
};

struct PsdPathList {
    std::vector<PsdPath> paths;
    std::string clippingPathName;

    PsdPath* FindClippingPath();
};

// Adds the path of a resource, if it has one. The size is the image's.
void ParsePsdPathResource(std::span<const uint8_t> data, const std::string& name, ZVFixedPoint size,
                          PsdPathList& list);

// The object lies nowhere until one of the next two has taken it.
bool MakePsdPathObject(PsdPath& path, bool withPen);
inline bool MakeStrokedPsdPathObject(PsdPath& path) {
    return MakePsdPathObject(path, true);
}
void AppendPsdPathToGroup(const PsdPath& path, ObjectRef group);
bool PlacePsdPathObject(const PsdPath& path);

// Fills the subpaths; the rectangle is where the image lies.
void ConvertHostPath(PsdPath& path, ObjectRef object, const FixedRect& rectangle);
size_t CountPathKnotPoints(const PsdPath& path);
