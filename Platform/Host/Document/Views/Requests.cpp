// Drawing that modules ask for into places of their own.
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Document/Views/Procs.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Mathematics/Mathematics.h"

#include <algorithm>

namespace {

// The object's place on the page goes to the rectangle.
Status DrawObjectIntoPort(const ShortRect* rect, ObjectRef object, int32_t) {
    FixedRect bounds;
    GetObjectPlacedBounds(object, &bounds);
    const Fixed width = bounds.right - bounds.left, height = bounds.bottom - bounds.top;
    if (width <= 0 || height <= 0) return kBadParameter;
    const ViewDrawProcs& procs = CurrentView().drawProcs;
    Fixed formerH, formerV;
    ZVFixedPoint formerOrigin;
    procs.GetViewScale(&formerH, &formerV);
    procs.GetViewOrigin(&formerOrigin);
    const Fixed scaleH = DivideFixed((rect->right - rect->left) << 16, width);
    const Fixed scaleV = DivideFixed((rect->bottom - rect->top) << 16, height);
    procs.SetViewScale(scaleH, scaleV);
    procs.SetViewOrigin({bounds.top - DivideFixed(rect->top << 16, std::max(scaleV, 1)),
                         bounds.left - DivideFixed(rect->left << 16, std::max(scaleH, 1))});
    DrawObject(object);
    procs.SetViewScale(formerH, formerV);
    procs.SetViewOrigin(formerOrigin);
    return kNoError;
}

// Inverts the context's pixels where the image has a bit.
void XorImageMapToDC(const PSPixelMap* image, const PixelRect* part, HDC context, const ShortRect* place) {
    const int32_t height = part->bottom - part->top, width = part->right - part->left;
    if (height < 1 || width < 1) return;
    const auto isSet = [&](int32_t y, int32_t x) {
        const int32_t column = part->left + x - image->bounds.left;
        const uint8_t* row = image->baseAddr + ptrdiff_t(part->top + y - image->bounds.top) * image->rowBytes;
        return row[column / 8] >> (7 - column % 8) & 1;
    };
    for (int32_t y = place->top; y < place->bottom; y++)
        for (int32_t x = place->left; x < place->right; x++) {
            const int32_t fromY = (y - place->top) * height / (place->bottom - place->top);
            const int32_t fromX = (x - place->left) * width / (place->right - place->left);
            if (!isSet(fromY, fromX)) continue;
            const RECT pixel{x, y, x + 1, y + 1};
            InvertRect(context, &pixel);
        }
}

} // namespace

void BuildRequests(ViewProcs& procs) {
    procs.DrawObjectIntoPort = DrawObjectIntoPort;
    procs.XorImageMapToDC = XorImageMapToDC;
}
