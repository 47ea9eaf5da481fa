// What is known of a page while an exporter gets it.
#pragma once

#include "Platform/Host/Document/Views/Coverage.h"
#include "Platform/Host/Document/Views/Exporting.h"
#include "Platform/Host/Document/Views/PagePicture.h"
#include "Platform/Host/Document/Views/Procs.h"

#include <functional>
#include <memory>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

// A part of the page that fades out, and isn't a shadow.
struct SoftPart {
    size_t number;
    PixelRect place;
};

struct WholeImage {
    PixelRect place;
    bool letsMuchThrough, isShadow;
};

struct ExportedPage {
    PixelRect area{};
    double scale = 1;
    std::unique_ptr<PagePicture> drawn;                         // so far, with the object that is being drawn
    std::unique_ptr<PagePicture> colored, black, light;         // the same by its inks, once somebody asks
    decltype(ViewDrawProcs::DrawViewImage) drawImage = nullptr; // the exporter's
    const Page* page = nullptr;
    ExportedObjects objects = ExportedObjects::Printed;
    std::function<void(ObjectRef)> begin{};
    std::vector<ObjectRef> parts{}; // of the object that is being drawn; the picture has the first ones
    size_t partsInPicture = 0;
    std::unordered_map<int32_t, size_t> ends{}; // by part: how many of them there are up to it
    bool showsPageBelow = false, isShadow = false, isOfInks = false; // the image that the exporter gets
    std::optional<WholeImage> whole{};                               // of which the exporter gets parts now
    std::unordered_map<int32_t, std::vector<Pieces>> pictures{}; // of light, by the part that is transparent
    std::unordered_set<int32_t> photosOfLight{};                 // that have inks, but are written without
    std::optional<std::vector<SoftPart>> softOverLight{};        // all of them, once somebody asks

    void AddParts(size_t end) {
        for (; partsInPicture < end; ++partsInPicture) {
            drawn->Add(parts[partsInPicture]);
            if (begin) begin(parts[partsInPicture]);
        }
    }
};

// All that is written, from the bottom: members of groups that aren't transparent as a whole, and else
// objects.
std::vector<ObjectRef> ListWrittenParts();
