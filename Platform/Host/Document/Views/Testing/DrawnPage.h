// An open document whose page is drawn and looked at.
#pragma once

#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Testing/OpenDocument.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Document/Views/View.h"

constexpr RGBColor kWhite{0xffff, 0xffff, 0xffff}, kBlack{0, 0, 0}, kRed{0xffff, 0, 0}, kGreen{0, 0xffff, 0},
    kBlue{0, 0, 0xffff};

class DrawnPage : public OpenDocument {
protected:
    static void SetColor(ObjectRef object, const RGBColor* fill, const RGBColor* pen, double width) {
        ColorSpec color;
        if (fill) MakeColorFromRGB(*fill, &color);
        SetObjectFill(object, fill ? kFillColor : kFillNone, &color, fill ? sizeof color : 0, nullptr);
        if (pen) MakeColorFromRGB(*pen, &color);
        SetObjectPen(object, pen ? kFillColor : kFillNone, &color, pen ? sizeof color : 0, nullptr);
        PenRecord nib{};
        nib.width = nib.height = Fixed(width * kFixedOne);
        SetObjectLineStyle(object, 1, &nib, sizeof nib);
    }

    // One pixel a point.
    static std::shared_ptr<Surface> Draw(double scale = 1) {
        const Page& page = *CurrentDocument()->currentPage;
        return Picture(PageArea(page), scale, 0xffffff, [&] { DrawPage(page); });
    }
};

// The colour in the middle of a pixel, as a name that failures show.
inline std::string ColorAt(const Surface& surface, int x, int y) {
    const COLORREF color = surface.Pixel(x, y);
    switch (color) {
    case 0xffffff:
        return "white";
    case 0:
        return "black";
    case 0xff:
        return "red";
    case 0xff00:
        return "green";
    case 0xff0000:
        return "blue";
    }
    char text[16];
    snprintf(text, sizeof text, "%06x", color);
    return text;
}
