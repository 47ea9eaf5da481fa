// The filter: it gets the options, sets the renderer up, and hands what is drawn of each page to the writers
// of images and texts. Only images and text are hooked, so shapes reach a page as pixels.
#pragma once

#include "TOOLPROJ/HTML/Filter/Images.h"
#include "TOOLPROJ/HTML/Filter/PageLayout.h"
#include "TOOLPROJ/HTML/Filter/Text.h"

class CHtmlFilter : public CExportFilter {
public:
    CHtmlFilter();

    ExportPortRecord& GetPortRecord() override { return settings; }
    bool CreateRenderContext(RendererRef* renderer) override;
    void InstallHooks(HookTable& table) override;
    bool BeginPage(PageRef) override;
    bool EndPage(PageRef) override;
    bool DrawObject(const ObjectInfoRecord& call) override;
    void DrawObjectVariant(const ObjectInfoRecord& call) override;
    bool DrawLineItem(std::string_view characters, const TextRunLayout& run,
                      const TextLineLayout& line) override;
    bool DrawImage(DrawPrimitive& image) override;

protected:
    bool Export(ExportFileParams& request, const void* options) override;
    void FillFormatDefaults(FileFormatRecord& record) override;
    bool Prepare(const void* options) override;
    std::unique_ptr<OutputDocument> CreateOutputDocument(ExportFileParams& request) override;
    bool WritePage(ExportFileParams& request, int32_t number) override;

private:
    struct CurrentPage {
        CurrentPage(PageRef reference, const HtmlExportSettings& settings)
            : reference(reference), layout(reference, settings) {}

        const PageRef reference;
        PageLayout layout;
        LinkAreas linkAreas;
        LinkAreas shapeLinks;              // as if there were no texts; not for a table
        std::vector<ObjectRef> webButtons; // written after all else
        bool drawingButtons = false;
        int32_t objectDepth = 0;
        std::optional<ImageOutput> images; // these two once there is a sheet
        std::optional<TextElements> texts;
    };

    bool TakeOptions(const void* handedIn);
    bool AskAboutPageNames();
    PageSheet& Sheet() const { return *static_cast<PageSheet*>(pageObject); }

    HtmlExportSettings settings;
    bool hasNoFolderPart = false;
    bool hidesUnderTexts = false; // on a page of the export
    std::vector<std::string> imageFiles;
    std::optional<CurrentPage> page;
};
