// What the PostScript of placed files looks like, for what is transparent above them, or in them: Ghostscript
// draws it, when there is one.
#pragma once

#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Views/PlacedLooks.h"

#include <map>
#include <string>
#include <vector>

class Looks {
public:
    // Of objects on the page, with so many pixels a point. What they print is written down now, and drawn
    // when somebody asks for it.
    Looks(const Page& page, double scale, const std::vector<ObjectRef>& objects);
    Looks(const Looks&) = delete;
    ~Looks();

    const PlacedLook* Find(ObjectRef object);

private:
    struct Item {
        PixelRect pixels;
        bool isDrawn = false;
        PlacedLook look{};
    };

    std::string FolderOf(ObjectRef object) const { return folder + std::to_string(object.value) + '/'; }
    void WriteProgram(ObjectRef object, const PixelRect& pixels) const;
    RgbImage Draw(const std::string& place, const PixelRect& pixels) const;

    const double scale;
    std::string folder; // with a slash at its end; empty when there is none
    std::map<int32_t, Item> items;
};
