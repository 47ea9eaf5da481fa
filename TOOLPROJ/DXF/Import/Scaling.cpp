#include "TOOLPROJ/DXF/Import/Scaling.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/Import/Survey.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr double kMargin = 1.0 / 16;     // inches
constexpr double kLargestPoints = 32500; // a page can't be larger

const DocumentSuite& Documents() {
    return *hostGlobals->hostServices->documents;
}
const PageSuite& Pages() {
    return *hostGlobals->hostServices->pages;
}

int16_t ToWholePoints(double points) {
    return int16_t(std::clamp(points, -32767.0, 32767.0));
}

Fixed InchesToPoints(double inches) {
    return host->ConvertDoubleToFixed(inches * kPointsPerInch);
}

// A document that has contents of its own never shrinks.
void SetPageSize(double width, double height, double pageWidth, double pageHeight) {
    const bool keeps = dxfDrawing.isIntoDocument;
    if (width <= 0 || (keeps && width < pageWidth)) width = pageWidth;
    if (height <= 0 || (keeps && height < pageHeight)) height = pageHeight;
    Documents().SetDocumentSize(InchesToPoints(width), InchesToPoints(height));
}

bool ExtentsFitPage(double pageWidth, double pageHeight) {
    const DxfVector &min = dxfDrawing.header.extentsMin, &max = dxfDrawing.header.extentsMax;
    return max.x != 0 && max.y != 0 && (max.x - min.x) / dxfDrawing.scaling.scale < pageWidth &&
           (max.y - min.y) / dxfDrawing.scaling.scale < pageHeight;
}

// The drawing shrinks, or the page grows. Sizes are inches.
void FitDrawingToPage(double limitsWidth, double limitsHeight, double pageWidth, double pageHeight) {
    DxfImportOptions& options = dxfDrawing.options;
    const bool isScaleChosen = options.explicitScale;
    options.explicitScale = true;
    if (options.fitToPage || limitsWidth > kLargestDxfPage || limitsHeight > kLargestDxfPage) {
        dxfDrawing.scaling.scale *= std::max(limitsWidth / pageWidth, limitsHeight / pageHeight);
        options.fitToPage = true;
        dxfDrawing.missesScale = isScaleChosen;
        return;
    }
    SetPageSize(limitsWidth, limitsHeight, pageWidth, pageHeight);
    if (limitsWidth > 0) dxfDrawing.areaWidth = limitsWidth;
    if (limitsHeight > 0) dxfDrawing.areaHeight = limitsHeight;
}

// Chooses the scale, and the part of the page that the drawing takes.
void ComputeDxfPageArea() {
    const DxfHeader& header = dxfDrawing.header;
    const double scale = dxfDrawing.scaling.scale = dxfDrawing.options.scale;

    FixedRect page;
    Pages().GetPageFrame({}, &page);
    const double pageWidth = host->ConvertFixedToDouble(page.right - page.left) / kPointsPerInch;
    const double pageHeight = host->ConvertFixedToDouble(page.bottom - page.top) / kPointsPerInch;
    const double limitsWidth = std::max(std::abs(header.limitsMax.x - header.limitsMin.x),
                                        header.extentsMax.x - header.extentsMin.x) /
                               scale;
    const double limitsHeight = std::max(std::abs(header.limitsMax.y - header.limitsMin.y),
                                         header.extentsMax.y - header.extentsMin.y) /
                                scale;

    dxfDrawing.areaWidth = pageWidth;
    dxfDrawing.areaHeight = pageHeight;
    if (!(limitsWidth > pageWidth) && !(limitsHeight > pageHeight)) return;
    if (ExtentsFitPage(pageWidth, pageHeight))
        dxfDrawing.options.fitToPage = true;
    else
        FitDrawingToPage(limitsWidth, limitsHeight, pageWidth, pageHeight);
}

// How far below the page's top the drawing's origin lies, in inches.
double VerticalOffset() {
    const DxfImportOptions& options = dxfDrawing.options;
    const DxfHeader& header = dxfDrawing.header;
    const double scale = dxfDrawing.scaling.scale, height = dxfDrawing.areaHeight;
    const double bottom = header.extentsMin.y, top = header.extentsMax.y;
    // At a scale that was chosen, or on a page that grew with the drawing: its top comes to the page's top.
    if (options.explicitScale && top >= height) return top / scale;
    // A drawing that reaches below its origin: its lowest point comes to the page's bottom.
    if (bottom < 0) return height + bottom / scale;
    // One at 1:1 whose sheet lies above the origin: the sheet's top comes to the page's top.
    if (!options.explicitScale && !options.fitToPage && header.limitsMax.y > height)
        return header.limitsMax.y;
    // One that lies on the page as it is: the origin is the page's bottom left corner.
    const bool staysInPlace = options.explicitScale != options.fitToPage && top <= height;
    if (bottom == 0 || staysInPlace) return height;
    // Any other lies above its origin, and comes down to the page's bottom.
    return height + bottom / scale - kMargin;
}

void ComputeDxfOffsets() {
    const DxfHeader& header = dxfDrawing.header;
    const double scale = dxfDrawing.scaling.scale, left = header.extentsMin.x;
    dxfDrawing.scaling.offsetX = 0;
    dxfDrawing.scaling.offsetY = dxfDrawing.areaHeight;
    if (dxfDrawing.options.centreOrigin) return;
    if (left < 0) dxfDrawing.scaling.offsetX = -left / scale;
    if (left > 0 && header.extentsMax.x > dxfDrawing.areaWidth)
        dxfDrawing.scaling.offsetX = kMargin - left / scale;
    dxfDrawing.scaling.offsetY = VerticalOffset();
}

void MoveRulerZeroPoint() {
    const DxfVector& min = dxfDrawing.header.extentsMin;
    ShortPoint& zero = hostGlobals->currentDocument->rulerZeroPoint;
    const double pointsPerUnit = kPointsPerInch / dxfDrawing.scaling.scale;
    if (min.x < 0) zero.h = ToWholePoints(zero.h - min.x * pointsPerUnit);
    if (min.y < 0) zero.v = ToWholePoints(zero.v - min.y * pointsPerUnit);
}

// All objects of the import, in whole points to the right and downwards.
void OffsetAllObjects(int16_t right, int16_t down) {
    for (const DxfLayerEntry& entry : dxfDrawing.layers) {
        const int32_t count = Pages().CountLayerObjects(entry.layer);
        for (int32_t index = 1; index <= count; ++index)
            host->OffsetObject(Pages().GetNthLayerObject(entry.layer, index), right * kFixedOne,
                               down * kFixedOne);
    }
}
} // namespace

void SetUpDxfScaling() {
    SurveyDxfDrawing();
    ComputeDxfPageArea();
    ComputeDxfOffsets();
    if (!dxfDrawing.options.fitToPage && !dxfDrawing.isIntoDocument) MoveRulerZeroPoint();
    dxfDrawing.scalingDone = true;
}

void CentreDxfOrigin() {
    const int16_t right = ToWholePoints(dxfDrawing.areaWidth * kPointsPerInch / 2);
    const int16_t up = ToWholePoints(dxfDrawing.areaHeight * kPointsPerInch / 2);
    OffsetAllObjects(right, int16_t(-up));
    hostGlobals->currentDocument->rulerZeroPoint = {up, right};
}

void SizeDocumentToDrawing() {
    if (dxfDrawing.objectCount == 0) return;
    const FixedRect& extents = dxfDrawing.extents;
    // A stray object far away doesn't push the others off the page.
    const auto moveFor = [](Fixed low, Fixed high) {
        const bool fits = (double(high) - low) / kFixedOne < kLargestDxfPage * kPointsPerInch;
        return low < 0 && fits ? ToWholePoints(1 - (low >> 16)) : int16_t(0);
    };
    const int16_t right = moveFor(extents.left, extents.right);
    int16_t down = moveFor(extents.top, extents.bottom);
    Fixed width, height;
    Documents().GetDocumentSize(&width, &height);
    // What lies below the page takes the room above the drawing first.
    const int32_t above = (extents.top >> 16) - 1, below = (extents.bottom >> 16) - (height >> 16);
    if (above > 0 && below > 0) down = ToWholePoints(-std::min(above, below + 1));
    if (right || down) OffsetAllObjects(right, down);
    const auto grow = [](Fixed& size, Fixed reach, int32_t moved) {
        const double needed = reach / double(kFixedOne) + moved;
        if (needed > size / double(kFixedOne) && needed < kLargestPoints)
            size = Fixed((needed + 1) * kFixedOne);
    };
    grow(width, extents.right, right);
    grow(height, extents.bottom, down);
    Documents().SetDocumentSize(width, height);
}
