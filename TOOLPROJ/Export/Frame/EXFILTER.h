// A filter that writes the document as the host draws it. The gate (ZVGATE.h) calls the operations for pages,
// layers, objects and what they consist of.
#pragma once

#include "TOOLPROJ/Export/Frame/ZVFILTER.h"
#include "TOOLPROJ/Export/Frame/ZVIMAGE.h"

#include <memory>
#include <string_view>
#include <vector>

class BypassTable;
class OrvaneGate;

struct AIExportOptions {
    int16_t resolutionChoice = 1; // 1 to 4
    bool ignoreTransparency = false;
    bool basicStrokeOnly = false;
    int16_t illustratorVersion = 8; // 5 is 5.5
    int16_t previewChoice = 0;      // or kPreviewPc
    bool currentPageOnly = false;
    bool scopeFlag = false; // the selection is written

    int32_t OutputPrecisionDPI() const {
        constexpr int32_t kResolutions[] = {72, 150, 300, 600};
        return kResolutions[resolutionChoice - 1];
    }
};
constexpr int16_t kPreviewPc = 2;

struct ExportPageInfo {
    char name[256];
    Fixed rulerOriginH, rulerOriginV;
    bool isEditable, isShared;
    int16_t side; // kPageSingle ...
};

struct ExportLayerInfo {
    char name[256];
    bool isDimmed, isVisible, isEditable, isPrinted, isShared, isGrid, isGuide, hasColor;
    ColorSpec color;
};

struct ExportObjectInfo {
    ObjectRef object;
    int32_t kind;
    OwnerCode owner; // of a module's object, else 0
};

// The parts of a path where they lie on the page; those of curves have four points for each segment.
using DrawnPath = std::vector<std::vector<PathPoint>>;

// What the run of CExportFilter writes into.
class ExportFile {
public:
    virtual ~ExportFile() = default;
    virtual bool Open() = 0;
    virtual bool Finish() = 0;
    virtual bool TakesEveryPage() const = 0;
};

class CExportFilter : public OrvaneFilter {
public:
    virtual void InstallHooks(BypassTable&) {}
    virtual bool CreateViewBuffer(RendererRef* buffer);
    virtual bool TakesGradients() const { return false; } // else the host draws them as bands
    virtual bool TakesShapes() const { return true; }     // else the host makes plain paths of them
    virtual bool TakesLines() const { return true; }      // else the host fills their outlines
    virtual AIExportOptions& GetExportOptions() = 0;

    // False refuses or fails the page.
    virtual void SetPageMatrix(const double (&)[6]) {}
    virtual void SetPen(const PenRecord*) {}
    virtual void PageInfo(const ExportPageInfo&) {}
    virtual bool BeginPage(PageRef) { return true; }
    virtual bool EndPage(PageRef) { return true; }
    virtual void EndPageExport() {}

    virtual bool LayerInfo(const ExportLayerInfo*) { return true; } // null at the layer's end
    virtual void ObjectInfo(const ExportObjectInfo&, bool /*isEnd*/) {}
    virtual bool BeginObject(const ExportObjectInfo&) { return false; } // true: it isn't drawn
    virtual int32_t EndObject(const ExportObjectInfo&) { return 0; }

    // The verb is kDraw...
    virtual void ExDrawRoundRect(int32_t /*verb*/, const FixedRect&, Fixed /*width*/, Fixed /*height*/) {}
    virtual void ExDrawOval(int32_t /*verb*/, const FixedRect&) {}
    virtual void ExDrawRect(int32_t /*verb*/, const FixedRect&) {}
    virtual void ExDrawLine(ZVFixedPoint, ZVFixedPoint) {}
    virtual void FPDrawBezier(int32_t /*verb*/, const DrawnPath&) {}
    virtual void FPDrawPolygon(int32_t /*verb*/, const DrawnPath&) {}
    virtual void FPLowDrawPolygon(int32_t /*verb*/, const DrawnPath&) {}
    virtual void FPLowDrawBezier(int32_t /*verb*/, const DrawnPath&) {}
    virtual bool DrawImage(ImageRecord&) { return true; }

    // A clip: BeginGroup, its shapes, FlushGroup, what it holds, EndGroup.
    virtual void BeginGroup() {}
    virtual void FlushGroup() {}
    virtual void EndGroup() {}

    virtual void BeginText() {}
    virtual void EndText() {}
    virtual void SetTextRunStyle(const TextRunLayout&, const TextStyle&) {}
    // False leaves the run to the host.
    virtual bool DrawTextRun(std::string_view, const TextRunLayout&, const TextLineLayout&) { return false; }
    virtual void DrawTextAtPen(int16_t /*h*/, int16_t /*v*/, std::string_view, Fixed /*advance*/,
                               int32_t /*verb*/) {}

protected:
    bool RegisterFormat(FileFormatRecord& format) override;
    virtual void CompleteFormatRecord(FileFormatRecord& format);

    // The run for a filter that makes a file object and writes page by page.
    bool ExportDocument(ExportFileParams& request, void* options) override;
    virtual std::unique_ptr<ExportFile> CreateExportFile(const ExportFileParams&) = 0;
    virtual bool ExportPage(const ExportFileParams&, ExportFile&, OrvaneGate&, int32_t /*number*/) {
        return false;
    }

    virtual bool IsSilentExport() { return false; }
    virtual bool PrepareExportOptions(void* /*options*/) { return true; } // false: cancelled

private:
    bool ExportPages(const ExportFileParams& request, ExportFile& file, OrvaneGate& gate);
};
