// The module's filter: it hands what the host draws to the writers of the present page.
#pragma once

#include "TOOLPROJ/PDF/Filter/Document.h"
#include "TOOLPROJ/PDF/Filter/Structure.h"
#include "TOOLPROJ/PDF/Filter/Text.h"
#include "TOOLPROJ/PDF/Filter/UsedFonts.h"

// Its options, for kMsgExportForTool, are an int16_t: the resolution of pictures, from 72 to 600.
class CPdfFilter : public CExportFilter {
public:
    CPdfFilter();

    // What is drawn goes there; null when the page is done.
    void BindPage(CPdfPageNode* node);

    ExportPortRecord& GetPortRecord() override { return settings; }
    bool CreateRenderContext(RendererRef* renderer) override;
    void InstallHooks(HookTable& table) override;

    void SetTransform(double a, double b, double c, double d, double e, double f) override;
    void FinishPage() override { page->graphics.RestoreState(); }

    void PageInfo(const PageInfoRecord* record) override { MarkPage(page->contents, record); }
    void LayerInfo(const LayerInfoRecord* record) override { MarkLayer(page->contents, record); }
    void ObjectInfo(const ObjectInfoRecord&, bool isEnd) override {
        if (!isEnd) MarkObject(page->contents);
    }
    bool DrawObject(const ObjectInfoRecord&) override {
        page->text.newObjectPending = true;
        return false;
    }
    void DrawObjectVariant(const ObjectInfoRecord&) override { page->text.newObjectPending = false; }

    void SetColor(int16_t model, uint32_t color, bool forStroke) override {
        page->graphics.SetColor({model, color}, forStroke);
    }
    void SetLineState(const LineState* line) override { page->graphics.SetLineState(line); }
    void MoveTo(PathPoint point) override { page->graphics.MoveTo(point); }
    bool LineTo(PathPoint point) override { return page->graphics.LineTo(point); }
    bool CurveTo(PathPoint a, PathPoint b, PathPoint end) override {
        return page->graphics.CurveTo(a, b, end);
    }
    void PaintPath(int32_t mode) override { page->graphics.PaintPath(mode); }
    void BeginClip() override { page->graphics.BeginClip(); }
    void ClipPath(bool evenOdd) override { page->graphics.ClipPath(evenOdd); }
    void EndClip() override { page->graphics.EndClip(); }

    void DrawText(std::string_view text, const TextState& run, const LineState& line,
                  bool embedType1) override;
    bool DrawImage(DrawPrimitive& image) override;

private:
    struct BoundPage {
        explicit BoundPage(CPdfPageNode& node) : node(node) {}

        CPdfPageNode& node;
        CPdfContentStream& contents = node.GetContents();
        PageGraphics graphics{contents};
        PageText text{contents, graphics};
    };

    void FillFormatDefaults(FileFormatRecord& record) override;
    Status GetExportOptions(const ExportScript& script, AnyBlock* block) override;
    bool LoadStoredOptions() override;
    bool Prepare(const void* options) override;

    bool Export(ExportFileParams& request, const void* options) override;
    std::unique_ptr<OutputDocument> CreateOutputDocument(ExportFileParams& request) override;
    void BeginExport() override { usedFonts.emplace(currentPdfDocument->Objects()); }
    void EndExport() override { usedFonts->EmbedSubsets(); }

    bool AddImageResource(DrawPrimitive& image);

    ExportPortRecord settings;

    // During an export, and while one of its pages is drawn.
    CPdfDocument* currentPdfDocument = nullptr;
    std::optional<UsedFonts> usedFonts;
    std::optional<BoundPage> page;
};
