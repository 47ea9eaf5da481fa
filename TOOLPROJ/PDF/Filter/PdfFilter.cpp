#include "TOOLPROJ/PDF/Filter/PdfFilter.h"

#include "TOOLPROJ/PDF/Objects/PdfErrors.h"
#include "TOOLPROJ/kits/exportfilter/Images/DrawPrimitive.h"
#include "TOOLPROJ/kits/exportfilter/Walk/PageWalk.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

namespace {
constexpr FilterFormat kPdfFormat{FourCC(" PDF"), "*.PDF",        "Acrobat (*.PDF)", "pdf",
                                  0xA080,         FourCC("PDF "), FourCC("CARO")};
}

CPdfFilter::CPdfFilter() : CExportFilter(kPdfFormat) {
    settings.resolution = 96;
    SetFilterMessages(kPdfMessages);
}

bool CPdfFilter::Export(ExportFileParams& request, const void* options) {
    const OnExit forget([this] {
        page.reset();
        usedFonts.reset();
        currentPdfDocument = nullptr;
        ReleaseDynamicNames();
    });
    const bool isWritten = RunExport(request, options);
    if (isWritten) usedFonts->TellOtherFonts();
    return isWritten;
}

std::unique_ptr<OutputDocument> CPdfFilter::CreateOutputDocument(ExportFileParams& request) {
    auto document = std::make_unique<CPdfDocument>(*this, request.file);
    currentPdfDocument = document.get();
    return document;
}

bool CPdfFilter::CreateRenderContext(RendererRef* renderer) {
    return CreateRenderer(renderer, settings.portFlags, settings.resolution, settings.colorModel);
}

void CPdfFilter::InstallHooks(HookTable& table) {
    InstallObjectHooks(table);
    InstallFramedImageHook(table);
    InstallPathHooks(table);
    InstallTextHooks(table);
}

void CPdfFilter::BindPage(CPdfPageNode* node) {
    page.reset();
    if (node) page.emplace(*node);
}

void CPdfFilter::SetTransform(double a, double b, double c, double d, double e, double f) {
    page->graphics.SaveState();
    page->graphics.WriteConcatMatrix({a, b, c, d, e, f});
}

void CPdfFilter::DrawText(std::string_view text, const TextState& run, const LineState& line,
                          bool embedType1) {
    UsedFontEntry& font = usedFonts->SelectFont(run.font, run.style, embedType1, page->node);
    page->text.DrawText(text, run, line,
                        {font.resourceId, font.usedChars, font.spaceWidth, run.style & ~font.face},
                        IsTextFramed());
}

// The primitive keeps the image's name as its mode, and its object's number as the second value.
bool CPdfFilter::AddImageResource(DrawPrimitive& image) {
    if (!image.HasPrimitiveSharedEntry()) {
        const bool isCmyk = image.imageBlock.imageMode == kCmykMode;
        if (!image.CoercePrimitiveKind(isCmyk ? kCmykMode : kRgbMode)) return false;
        if (isCmyk) image.InvertPrimitiveData(); // the host's 255 is no ink
        CPdfObjectTable& table = currentPdfDocument->Objects();
        CPdfStream& stream = table.RegisterObject<CPdfStream>();
        image.SetPrimitiveMode(NewResourceName(), stream.number);
        stream.InitImage(table, image.GetPrimitiveMode(), image.imageBlock, image.TakePixels());
        if (!table.WriteAndRelease(stream)) return false;
        image.StorePrimitiveSharedEntry();
    }
    CPdfResource& resources = page->node.GetResources();
    resources.AddXObjectEntry(image.GetPrimitiveMode(), image.GetPrimitiveValue2());
    resources.SetProcSetId("ImageC"_name);
    return true;
}

bool CPdfFilter::DrawImage(DrawPrimitive& image) {
    if (!AddImageResource(image)) return false;
    SetTransform(image.width, 0, 0, -image.height, image.left, image.top + image.height);
    page->contents.AppendOperation(op::kDrawObject, {double(image.GetPrimitiveMode())});
    page->graphics.RestoreState();
    return true;
}
