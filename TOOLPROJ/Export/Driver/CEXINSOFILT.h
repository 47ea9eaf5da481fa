// The module's filter: it turns the host's drawing into the elements that graphics filters take.
#pragma once

#include "TOOLPROJ/Export/Frame/EXFILTER.h"
#include "TOOLPROJ/Export/Stream/Stream.h"

// Results of the writing; others are the filter's own.
constexpr int16_t kWriteFailed = 777;
constexpr int16_t kNothingLeft = 778; // all that is on the page is of a kind that the format doesn't have

class CExInsoFilter : public CExportFilter {
public:
    void InstallHooks(BypassTable& table) override;
    bool TakesGradients() const override;
    bool TakesShapes() const override { return !stream.isInGroupHeader; }
    bool TakesLines() const override;
    AIExportOptions& GetExportOptions() override { return options; }

    bool LayerInfo(const ExportLayerInfo* layer) override;
    bool BeginObject(const ExportObjectInfo& info) override;
    int32_t EndObject(const ExportObjectInfo& info) override;

    // These are in Stream/.
    void BeginGroup() override;
    void FlushGroup() override;
    void EndGroup() override;
    void ExDrawRoundRect(int32_t verb, const FixedRect& rect, Fixed width, Fixed height) override;
    void ExDrawOval(int32_t verb, const FixedRect& rect) override;
    void ExDrawRect(int32_t verb, const FixedRect& rect) override;
    void ExDrawLine(ZVFixedPoint from, ZVFixedPoint to) override;
    void FPDrawBezier(int32_t verb, const DrawnPath& path) override;
    void FPDrawPolygon(int32_t verb, const DrawnPath& path) override;
    void FPLowDrawPolygon(int32_t verb, const DrawnPath& path) override;
    void FPLowDrawBezier(int32_t verb, const DrawnPath& path) override;
    bool DrawImage(ImageRecord& image) override;
    void SetTextRunStyle(const TextRunLayout& run, const TextStyle& style) override;
    bool DrawTextRun(std::string_view text, const TextRunLayout& run, const TextLineLayout& line) override;
    void DrawTextAtPen(int16_t h, int16_t v, std::string_view text, Fixed advance, int32_t verb) override;

private:
    int32_t Register() override;
    bool ExportDocument(ExportFileParams& request, void* given) override;
    std::unique_ptr<ExportFile> CreateExportFile(const ExportFileParams&) override { return nullptr; }
    bool PrepareExportOptions(void* given) override;

    // The stages of the file, each within the one before. They answer 0 or why they failed.
    int16_t WriteThrough(HMODULE support, HMODULE filter, const ExportFileParams& request);
    int16_t WriteFile(HMODULE support, HMODULE filter, const std::string& path, const std::string& name);
    int16_t WriteMetafile(const std::string& name, OrvaneGate& gate);
    int16_t WritePicture(OrvaneGate& gate);

    void TextAtPoint(std::string_view text, ZVFixedPoint point);

    AIExportOptions options;
    DrawingStream stream;
    int32_t progressTotal = 0, progressCount = 0;
    bool isStopped = false; // by the user
    std::string openLayer;
    int32_t layerCounter = 0;
    int16_t runSize = 0;
    double characterHeight = 0;
};

// Appends the current page as a TIFF picture to a PostScript file whose first bytes were left free.
Status AddPcPreview(const FileSpec* file);
