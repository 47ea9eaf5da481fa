#include "TOOLPROJ/IMPORT/Importers/pptImp.h"

#include "TOOLPROJ/IMPORT/Suites.h"
#include "TOOLPROJ/IMPORT/Texts.h"

namespace import {
namespace {
constexpr int16_t kSlideLayouts[] = {0, 1, 21, 26, 31, 32, 33, 41, 42, 45, 46, 47, 95, 96, 97};
constexpr int16_t kBackgroundLayouts[] = {127, 255};

void MarkAsSlide(PageRef page, bool isSlide) {
    PageSettings settings;
    suites.pageSuite->GetPageSettings(page, &settings);
    settings.flags = isSlide;
    suites.pageSuite->SetPageSettings(page, &settings);
}
} // namespace

CPowerPointImp::CSlideRecord::CSlideRecord(const Record& record, size_t start)
    : layout(record.Int16(start + 2)), timing(record.Int16(start + 14)),
      usedTemplate(record.Int16(start + 22)), definedTemplate(record.Int16(start + 24)),
      templateFlags(record.Get<uint8_t>(start + 26)), name(record.Name(start + 28)) {}

CPowerPointImp::CPowerPointImp() {
    SetFilterOption(kOptionTextFrames, CToolGate::IsLoaded(kToolCodeTextFlow));
}

int32_t CPowerPointImp::DispatchRecord(int32_t code, const Record& record, int32_t table) {
    const bool tellsOfSlides = code >> 8 == kApplicationData >> 8 || table == kApplicationDataTable;
    return recordsEnabled || tellsOfSlides ? CImport::DispatchRecord(code, record, table) : 0;
}

const CPowerPointImp::CSlideRecord* CPowerPointImp::OrdinarySlide() const {
    return currentSlide && currentSlide->page != backgroundPage ? &*currentSlide : nullptr;
}

void CPowerPointImp::EndPicture() {
    if (const CSlideRecord* slide = OrdinarySlide(); slide && isPresentation) MarkAsSlide(slide->page, true);
    CImport::EndPicture();
}

void CPowerPointImp::OnPresentationEscape(const Record& record) {
    constexpr int16_t kPresentation = 520, kSlide = 702;
    const int16_t kind = record.Int16(24);
    if (kind == kPresentation) isPresentation = true;
    if (kind == kSlide) OnSlideRecord({record, 28});
}

void CPowerPointImp::OnSlideRecord(CSlideRecord slide) {
    const PageSuite& pages = *suites.pageSuite;
    recordsEnabled = true;
    if (std::ranges::count(kSlideLayouts, slide.layout)) {
        if (slide.usedTemplate == 0 && slide.definedTemplate <= 0) return;
        EndPicture();
        BeginPicture(slide.name);
        slide.page = pages.GetCurrentPage();
        if (slide.timing != -1) pages.SetPageFrameDelay(slide.page, slide.timing * 100);
        currentSlide = slide;
    } else if (std::ranges::count(kBackgroundLayouts, slide.layout)) {
        recordsEnabled = slide.usedTemplate == 0;
        if (!recordsEnabled) return;
        if (!backgroundPage) {
            BeginPicture(LoadResString(kTextBackgroundPage).GetResString());
            backgroundPage = pages.GetCurrentPage();
            MarkAsSlide(backgroundPage, false);
        }
        slide.page = backgroundPage;
        currentSlide = slide;
    }
}

void CPowerPointImp::OnSlidePicture(const Record& record) {
    if (!isPresentation || !currentSlide) return CImport::HandleBeginPicture(record);
    const CSlideRecord& slide = *currentSlide;
    suites.pageSuite->SetCurrentPage(slide.page);
    CPicture& current = Picture();
    if (slide.usedTemplate == 0 && slide.definedTemplate == 0)
        return current.PlacePictureLayer(0, slide.name, false);
    current.PlacePictureLayer(current.layerCount, record.Name(20), false);
    if (slide.usedTemplate == 0)
        templates[slide.definedTemplate].push_back(suites.pageSuite->GetCurrentLayer());
}

void CPowerPointImp::OnSlideExtent(const Record& record) {
    CImport::SetUpPageFromExtent(record);
    const DoubleRect& extent = Picture().vdcExtent;
    const DoublePoint size = ScalePoint({std::abs(extent.Width()), std::abs(extent.Height())});
    if (Picture().viewportSpecMode == kViewportMetric) {
        pageWidth = DoubleToFixed(size.x);
        pageHeight = DoubleToFixed(size.y);
        return;
    }
    slideExtent = size;
    const LayerRef layer = suites.pageSuite->GetCurrentLayer();
    if (!isPresentation && !std::ranges::count(slideLayers, layer)) slideLayers.push_back(layer);
}

void CPowerPointImp::OnSlideSegmentEnd(const Record& record) {
    if (!isPresentation) return CImport::HandleEndPicture(record);
    Picture().PopPictureLayer();
    const CSlideRecord* slide = OrdinarySlide();
    if (backgroundPage && slide && Picture().viewportSpecMode == kViewportMetric) AddTemplateLayers(*slide);
}

void CPowerPointImp::AddTemplateLayers(const CSlideRecord& slide) {
    constexpr uint8_t kWithFirstLayer = 4, kWithLayers = 8;
    const auto found = templates.find(slide.usedTemplate);
    if (!(slide.templateFlags & kWithLayers) || found == templates.end()) return;
    const CSlideTemplate& layers = found->second;
    int32_t position = suites.pageSuite->CountPageLayers(slide.page);
    for (size_t i = slide.templateFlags & kWithFirstLayer ? 0 : 1; i < layers.size(); ++i) {
        suites.pageSuite->InsertPageLayer(slide.page, layers[i], position++);
        ++Picture().layerCount;
    }
}

// From the slides' extent to the size of the pages.
void CPowerPointImp::ScaleSlideLayers() const {
    if (pageWidth <= 0 || pageHeight <= 0 || slideExtent.x <= 0 || slideExtent.y <= 0) return;
    const double across = FixedToDouble(pageWidth) / slideExtent.x,
                 down = FixedToDouble(pageHeight) / slideExtent.y;
    for (const LayerRef layer : slideLayers)
        for (int32_t i = 1; i <= suites.pageSuite->CountLayerObjects(layer); ++i) {
            const obj::CObjBase object(suites.pageSuite->GetNthLayerObject(layer, i));
            const DoubleRect bounds = object.GetHostObjectBounds();
            const FixedRect scaled = DoubleRectToFixed(
                {bounds.left * across, bounds.top * down, bounds.right * across, bounds.bottom * down});
            host->FitObjectToRect(object.hostObject, &scaled);
        }
}

void CPowerPointImp::OnPresentationEnd() {
    EndPicture();
    if (isPresentation && slideLayers.empty() && backgroundPage) {
        // The builders must forget what goes with the page.
        ReplacePicture();
        ForgetCreatedObjects();
        currentSlide.reset();
        templates.clear();
        suites.pageSuite->DeletePage(std::exchange(backgroundPage, {}));
    } else if (isPresentation) {
        ScaleSlideLayers();
    }
    if (!targetDocument && pageWidth > 0 && pageHeight > 0)
        suites.documentSuite->SetDocumentSize(pageWidth, pageHeight);
}

// A line feed or a zero byte ends a paragraph. A carriage return only ends a line, and the next one is
// indented like the text after the paragraph's bullet.
void CPowerPointImp::AddPresentationText(const std::string& given) {
    std::string characters = given;
    std::ranges::replace_if(
        characters, [](char c) { return c == '\n' || c == 0; }, '\r');
    CPicture& current = Picture();
    if (!current.openText.object || current.openText.object.FitsItsText())
        return CImport::AddTextChars(characters);

    current.openText.object.InsertHostObject();
    const OwnedTextStyle built = current.BuildTextStyle();
    bool hasBullet = false;
    for (size_t start = 0, end = 0; end != std::string::npos; start = end + 1) {
        end = characters.find('\r', start);
        std::string piece = characters.substr(start, end == std::string::npos ? end : end + 1 - start);
        const bool followsWholeText = start == characters.size() && characters.find('\r') + 1 == start;
        if (start > 0 && given[start - 1] == '\r' && !followsWholeText) {
            if (hasBullet) piece.insert(0, "\t");
        } else if (start == 0 || !piece.empty()) {
            hasBullet = current.ApplyTextAttributes();
        }
        current.AddTextRun(piece, built.style);
        current.BuildTextLayout();
    }
    current.openText.object.FinishHostObject();
}

} // namespace import
