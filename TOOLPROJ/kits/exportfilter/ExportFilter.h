// A filter that writes the document as the host draws it.
//
// One run: Prepare, CreateOutputDocument, BeginExport; WritePage for each page; EndExport. The output
// document has its page drawn with ExportPage (Walk/PageWalk.h), which calls: SetTransform, BeginPage,
// InstallHooks, what the hooks make of the drawing, EndPage, FinishPage.
#pragma once

#include "Core/API/ObjectGeometry.h"
#include "Core/API/Views.h"
#include "TOOLPROJ/kits/exportfilter/OrvaneFilter.h"
#include "TOOLPROJ/kits/exportfilter/Records.h"
#include "TOOLPROJ/kits/exportfilter/Support/UrlList.h"

#include <string_view>

class DrawPrimitive;
class HookTable;

// The file that is made, in the order of the calls; those from ConvertPage to ReleasePageObject for each
// page.
class OutputDocument {
public:
    virtual ~OutputDocument() = default;
    virtual bool Open() = 0;
    virtual bool AcceptsSeveralPages() { return true; }

    // The page object is the document's own business.
    virtual bool ConvertPage(int32_t number, ExportFileParams& request, void*& pageObject) = 0;
    virtual bool SavePage(int32_t number, void* pageObject) = 0;
    virtual void ReleasePageObject(void*& pageObject) { pageObject = nullptr; }

    virtual bool WriteAndClose() = 0;
    virtual void Discard() = 0; // after a failure
};

class CExportFilter : public OrvaneFilter {
public:
    using OrvaneFilter::OrvaneFilter;

    virtual ExportPortRecord& GetPortRecord() = 0;
    virtual bool CreateRenderContext(RendererRef* renderer);
    virtual void InstallHooks(HookTable&) {}

    // Around a page. A page that isn't begun or ended has failed.
    virtual void SetTransform(double, double, double, double, double, double) {}
    virtual bool BeginPage(PageRef) { return true; }
    virtual bool EndPage(PageRef) { return true; }
    virtual void FinishPage() {}

    // Null ends the page or layer.
    virtual void PageInfo(const PageInfoRecord*) {}
    virtual void LayerInfo(const LayerInfoRecord*) {}
    virtual void ObjectInfo(const ObjectInfoRecord&, bool /*isEnd*/) {}

    // Before and after an object. True from the first: the filter has seen to it, and the host doesn't draw
    // it.
    virtual bool DrawObject(const ObjectInfoRecord&) { return false; }
    virtual void DrawObjectVariant(const ObjectInfoRecord&) {}

    // A path: colours and line state, its parts, then PaintPath with kPaint... LineTo and CurveTo answer
    // whether they added a segment.
    virtual void SetColor(int16_t /*model*/, uint32_t /*color*/, bool /*forStroke*/) {}
    virtual void SetLineState(const LineState*) {} // null at the start of a page
    virtual void MoveTo(PathPoint) {}
    virtual bool LineTo(PathPoint) { return true; }
    virtual bool CurveTo(PathPoint, PathPoint, PathPoint) { return true; }
    virtual void PaintPath(int32_t /*mode*/) {}

    // A clip: BeginClip, a path, ClipPath, PaintPath(kPaintNothing), what is clipped, EndClip.
    virtual void BeginClip() {}
    virtual void ClipPath(bool /*evenOdd*/) {}
    virtual void EndClip() {}

    // A run of text in its line. True: the filter has seen to it, and it doesn't come to DrawText.
    virtual bool DrawLineItem(std::string_view, const TextRunLayout&, const TextLineLayout&) { return false; }
    virtual void DrawText(std::string_view, const TextState&, const LineState&, bool /*embedType1*/) {}
    virtual bool DrawImage(DrawPrimitive&) { return true; }

    // How much of a page is drawn, and then saved by the document, from 0 to 1.
    void ShowDrawnPart(double part) { ShowPart(part / 2); }
    void ShowSavedPart(double part) { ShowPart((1 + part) / 2); }

protected:
    bool RegisterExport(FileFormatRecord& record) override;
    bool Export(ExportFileParams& request, const void* options) override {
        return RunExport(request, options);
    }

    virtual void FillFormatDefaults(FileFormatRecord&) {}
    virtual bool LoadStoredOptions() { return false; }
    virtual bool Prepare(const void* /*options*/) { return true; }
    virtual std::unique_ptr<OutputDocument> CreateOutputDocument(ExportFileParams& request) = 0;
    virtual void BeginExport() {}
    virtual bool WritePage(ExportFileParams& request, int32_t number) {
        return ExportPageStep(request, number);
    }
    virtual void EndExport() {}

    bool RunExport(ExportFileParams& request, const void* options);
    bool ExportPageStep(ExportFileParams& request, int32_t number);
    bool CreateRenderer(RendererRef* renderer, int32_t kind, int32_t resolution, int32_t quality);

    // The link of a key in an object, null for none. It holds until another object is asked for.
    const char* GetObjectUrl(ObjectRef object, int32_t key);

    std::unique_ptr<OutputDocument> outputDocument; // during a run
    void* pageObject = nullptr;

private:
    bool WriteDocument(ExportFileParams& request);
    bool WritePages(ExportFileParams& request);
    void ShowPart(double part) { SetExportProgress(int32_t(progress + pageShare * part)); }

    // In percent of the progress display: where the page begins, and how much it gets.
    float progress = 0, pageShare = 0;
    UrlList urlList;
};
