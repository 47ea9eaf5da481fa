#include "TOOLPROJ/DXF/Import/Scaling.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/Import/Survey.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr double kLargestPoints = 32500;     // a page can't be larger
constexpr double kLine = 1 / kPointsPerInch; // what a line on the page's far edge needs to be seen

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

// How the drawing and the page came together.
enum class Fit {
    SheetFits,  // the drawing's sheet is no larger than the page
    ObjectsFit, // the sheet is, but not what is drawn on it
    Shrunk,     // the drawing, to the page
    PageHasGrown
};

bool DoObjectsFit(double pageWidth, double pageHeight) {
    const DxfVector &min = dxfDrawing.header.extentsMin, &max = dxfDrawing.header.extentsMax;
    return max.x != 0 && max.y != 0 && (max.x - min.x) / dxfDrawing.scaling.scale < pageWidth &&
           (max.y - min.y) / dxfDrawing.scaling.scale < pageHeight;
}

// Chooses the scale, and the part of the page that the drawing takes.
Fit FitToPage() {
    const DxfHeader& header = dxfDrawing.header;
    const DxfImportOptions& options = dxfDrawing.options;
    double& scale = dxfDrawing.scaling.scale;
    scale = options.scale;

    FixedRect page;
    Pages().GetPageFrame({}, &page);
    const double pageWidth = host->ConvertFixedToDouble(page.right - page.left) / kPointsPerInch;
    const double pageHeight = host->ConvertFixedToDouble(page.bottom - page.top) / kPointsPerInch;
    const double sheetWidth = std::abs(header.limitsMax.x - header.limitsMin.x) / scale,
                 sheetHeight = std::abs(header.limitsMax.y - header.limitsMin.y) / scale;
    const double width = std::max(sheetWidth, (header.extentsMax.x - header.extentsMin.x) / scale);
    const double height = std::max(sheetHeight, (header.extentsMax.y - header.extentsMin.y) / scale);
    dxfDrawing.areaWidth = pageWidth;
    dxfDrawing.areaHeight = pageHeight;
    if (!(width > pageWidth) && !(height > pageHeight)) return Fit::SheetFits;
    if (DoObjectsFit(pageWidth, pageHeight)) return Fit::ObjectsFit;
    if (options.scaling == DxfScalingChoice::FitToPage || width > kLargestDxfPage ||
        height > kLargestDxfPage) {
        scale *= std::max(width / (pageWidth - kLine), height / (pageHeight - kLine));
        dxfDrawing.missesScale = options.scaling == DxfScalingChoice::SetScale;
        return Fit::Shrunk;
    }
    // A page of the drawing's own size has room for the lines on its edges.
    SetPageSize(width + (width > sheetWidth ? kLine : 0), height + (height > sheetHeight ? kLine : 0),
                pageWidth, pageHeight);
    if (width > 0) dxfDrawing.areaWidth = width;
    if (height > 0) dxfDrawing.areaHeight = height;
    return Fit::PageHasGrown;
}

// From the page's edge to the drawing's origin, so that the drawing begins there. One that doesn't reach to
// its origin keeps a margin, as far as the page has room.
double OffsetFromEdge(double first, double last, double room) {
    constexpr double kMargin = 1.0 / 16;
    const double scale = dxfDrawing.scaling.scale;
    return (first > 0 ? std::clamp(room - kLine - (last - first) / scale, 0.0, kMargin) : 0) - first / scale;
}

double HorizontalOffset() {
    const double left = dxfDrawing.header.extentsMin.x, right = dxfDrawing.header.extentsMax.x;
    const bool staysInPlace = left >= 0 && right <= dxfDrawing.areaWidth;
    return staysInPlace ? 0 : OffsetFromEdge(left, right, dxfDrawing.areaWidth);
}

// How far below the page's top the drawing's origin lies.
double VerticalOffset(Fit fit) {
    const DxfHeader& header = dxfDrawing.header;
    const DxfScalingChoice choice = dxfDrawing.options.scaling;
    const double height = dxfDrawing.areaHeight, bottom = header.extentsMin.y, top = header.extentsMax.y;
    const double inPlace = height, atBottom = height - OffsetFromEdge(bottom, top, height);

    const bool isScaled = choice == DxfScalingChoice::SetScale || fit == Fit::Shrunk;
    if ((isScaled || fit == Fit::PageHasGrown) && top >= height)
        return top / dxfDrawing.scaling.scale; // which brings its top to the page's
    if (bottom < 0) return atBottom;
    switch (fit) {
    case Fit::SheetFits:
        if (choice == DxfScalingChoice::SetScale) return inPlace;
        if (choice == DxfScalingChoice::FitToPage) return top > height ? atBottom : inPlace;
        return header.limitsMax.y > height ? header.limitsMax.y : atBottom; // the sheet's top, or the drawing
    case Fit::ObjectsFit:
        return isScaled || top > height ? atBottom : inPlace;
    case Fit::Shrunk:
        return atBottom;
    case Fit::PageHasGrown:
        return inPlace;
    }
    return inPlace;
}

// A sheet lies in the page's lower left corner, with the margins that it leaves the drawing.
bool KeepsPlaceOnSheet(Fit fit) {
    return dxfDrawing.isOnSheet &&
           (fit == Fit::PageHasGrown || fit == Fit::Shrunk ||
            (fit == Fit::SheetFits && dxfDrawing.options.scaling == DxfScalingChoice::SetScale));
}

void ChooseOffsets(Fit fit) {
    DxfScaling& scaling = dxfDrawing.scaling;
    if (dxfDrawing.options.centreOrigin) {
        scaling.offsetX = 0;
        scaling.offsetY = dxfDrawing.areaHeight;
    } else if (KeepsPlaceOnSheet(fit)) {
        const DxfVector& corner = dxfDrawing.header.limitsMin;
        scaling.offsetX = -corner.x / scaling.scale;
        scaling.offsetY = dxfDrawing.areaHeight + corner.y / scaling.scale;
    } else {
        scaling.offsetX = HorizontalOffset();
        scaling.offsetY = VerticalOffset(fit);
    }
}

void MoveRulerZeroPoint(Fit fit) {
    const DxfHeader& header = dxfDrawing.header;
    const DxfVector& min = KeepsPlaceOnSheet(fit) ? header.limitsMin : header.extentsMin;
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

// What lies below the page, or on its lower edge, takes the room above the drawing first.
int16_t UpToPage(Fixed pageHeight) {
    const FixedRect& extents = dxfDrawing.extents;
    const int32_t above = (extents.top >> 16) - 1, below = (extents.bottom >> 16) + 1 - (pageHeight >> 16);
    return above > 0 && below > 0 ? ToWholePoints(-std::min(above, below)) : int16_t(0);
}
} // namespace

void SetUpDxfScaling() {
    SurveyDxfDrawing();
    const Fit fit = FitToPage();
    ChooseOffsets(fit);
    const bool wasFitted = dxfDrawing.options.scaling == DxfScalingChoice::FitToPage ||
                           fit == Fit::ObjectsFit || fit == Fit::Shrunk;
    if (!wasFitted && !dxfDrawing.isIntoDocument) MoveRulerZeroPoint(fit);
    dxfDrawing.scalingDone = true;
}

void CentreDxfOrigin() {
    const int16_t right = ToWholePoints(dxfDrawing.areaWidth * kPointsPerInch / 2);
    const int16_t up = ToWholePoints(dxfDrawing.areaHeight * kPointsPerInch / 2);
    OffsetAllObjects(right, int16_t(-up));
    hostGlobals->currentDocument->rulerZeroPoint = {up, right};
}

void KeepLowestLineOnPage() {
    Fixed width, height;
    Documents().GetDocumentSize(&width, &height);
    OffsetAllObjects(0, UpToPage(height));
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
    if (const int16_t up = UpToPage(height)) down = up;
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
