#include "TOOLPROJ/HTML/Filter/CHtmFilt.h"

#include "Core/API/WebObjects.h"
#include "TOOLPROJ/HTML/Markup/Encoding.h"
#include "TOOLPROJ/HTML/Options/Texts.h"
#include "TOOLPROJ/kits/exportfilter/Support/Errors.h"
#include "TOOLPROJ/kits/exportfilter/Walk/PageWalk.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <algorithm>
#include <cstdio>

namespace {
constexpr FilterFormat kHtmlFormat{kToolCodeHtml, "*.html;*.htm", "HTML (*.HTM;*.HTML)", "htm",
                                   0xE880,        FourCC("TEXT"), FourCC("MSIE")};

// The page is drawn without such objects.
void SetHelperFlag(ObjectRef object, bool on) {
    if (ObjectHeader* header = host->GetObjectHeader(object))
        header->flags = on ? header->flags | kObjectHelper : header->flags & ~kObjectHelper;
}

bool CheckOutputFileName(const std::string& name) {
    return !HasNonAsciiCharacter(name) || AskYesNo(MessageText(kAskNonAsciiFileName));
}
} // namespace

CHtmlFilter::CHtmlFilter() : CExportFilter(kHtmlFormat) {
    SetFilterMessages(kHtmlMessages);
}

void CHtmlFilter::FillFormatDefaults(FileFormatRecord& record) {
    record.hasOptions = 1;
    std::snprintf(record.options, sizeof record.options, "%s", GetDefaultOptions().c_str());
}

bool CHtmlFilter::Export(ExportFileParams& request, const void* options) {
    hasNoFolderPart = request.file && !hostGlobals->hostServices->files->IsFullPathSpec(request.file);
    const OnExit end([this] {
        imageFiles.clear();
        host->RefreshDocumentViews(1);
        host->RefreshDocumentWindow();
    });
    hidesUnderTexts = false;
    const bool isWritten = RunExport(request, options);
    if (isWritten && hidesUnderTexts) host->ShowNotice(MessageText(kNoticeUnderTexts).c_str(), "OK");
    return isWritten;
}

bool CHtmlFilter::Prepare(const void* options) {
    if (!TakeOptions(options)) return PushError(kErrorCanceled);
    settings.ApplyOptions();
    if (settings.options.bSeparatePages && !settings.currentPageOnly && !AskAboutPageNames())
        return PushError(kErrorCanceled);
    if (hasNoFolderPart) settings.options.bCreateFolder = settings.options.bImageFolder = 0;
    return true;
}

bool CHtmlFilter::TakeOptions(const void* handedIn) {
    const bool calledByModule = settings.currentPageOnly;
    if (ReadScriptOptions(settings.options, calledByModule)) return true;
    if (!handedIn) return RunOptionsDialog(settings.options, calledByModule, hasNoFolderPart);
    HtmlOptionsRecord record = *static_cast<const HtmlOptionsRecord*>(handedIn);
    ResolveInheritedOptions(record, calledByModule);
    if (!ValidateOptionsRecord(record, calledByModule)) return false;
    settings.options = record;
    return true;
}

bool CHtmlFilter::AskAboutPageNames() {
    const int32_t count = GetPageCount();
    for (int32_t number = 1; count > 1 && number <= count; ++number) {
        if (!HasNonAsciiCharacter(GetPageRecord(number).title)) continue;
        const int32_t answer = AskChoice(kButtonYes, kButtonNo, true, kAskConvertPageNames);
        settings.convertPageNames = answer == kButtonYes;
        return answer != 0;
    }
    return true;
}

std::unique_ptr<OutputDocument> CHtmlFilter::CreateOutputDocument(ExportFileParams& request) {
    auto [folder, name, extension] = FilterFile(request.file).SplitPath();
    if (!CheckOutputFileName(name)) {
        PushError(kErrorCanceled);
        return nullptr;
    }
    if (extension.size() < 2) extension = ".htm";
    std::ranges::replace(name, ' ', '_');
    const bool namesFolder = name.find_first_not_of('.') != name.npos; // and not the one above
    uint8_t& createsFolder = settings.options.bCreateFolder;
    createsFolder = createsFolder && namesFolder && MakeFolder(folder + name);
    const std::string path = folder + (createsFolder ? name + '/' : "") + name + extension;
    const FileSystemSuite& files = *hostGlobals->hostServices->files;
    if (!request.file || files.SetFileSpecPath(request.file, path.c_str()) != kNoError) {
        PushError(kErrorCannotOpen, path);
        return nullptr;
    }
    files.UpdateFileSpec(request.file, 0, 0);
    return std::make_unique<CHtmlDocument>(request.file, settings);
}

bool CHtmlFilter::CreateRenderContext(RendererRef* renderer) {
    constexpr int32_t kMarginInTables = 1, kMarginOfBlocks = 14;
    if (!CreateRenderer(renderer, settings.portFlags, settings.resolution, settings.colorModel)) return false;
    const ViewDrawSuite& suite = *hostGlobals->hostServices->viewDraw;
    suite.SetRendererOffset(*renderer, 0);
    const auto classify = [](ObjectRef object, void* filter) -> int32_t {
        return static_cast<CHtmlFilter*>(filter)->page->layout.ClassifyObject(object);
    };
    suite.SetObjectFilter(*renderer, classify, this);
    const int32_t level = settings.AntialiasingLevel();
    suite.SetRendererAntialiasing(*renderer, level > 0, level > 0, level);
    ColorSpec paper;
    hostGlobals->hostServices->documents->GetPaperColor(&paper);
    suite.SetRendererBackground(*renderer, &paper);
    const bool isTable = settings.IsTableLayout();
    suite.SetRendererClipping(*renderer, isTable, isTable ? kMarginInTables : kMarginOfBlocks);
    return true;
}

void CHtmlFilter::InstallHooks(HookTable& table) {
    InstallObjectHooks(table);
}

bool CHtmlFilter::WritePage(ExportFileParams& request, int32_t number) {
    page.emplace(hostGlobals->hostServices->pages->GetNthPage(number), settings);
    const OnExit end([this] {
        for (const ObjectRef button : page->webButtons) SetHelperFlag(button, false);
        page.reset();
    });
    // Outside of a table a picture may lie over a text that is seen through it.
    page->linkAreas = CollectPageLinkAreas(page->reference, settings.resolution, [this](ObjectRef text) {
        return !settings.IsTableLayout() || page->layout.TextAsImage(text);
    });
    if (settings.IsTableLayout()) {
        page->layout.PlanPictureRegions();
        hidesUnderTexts = hidesUnderTexts || page->layout.HidesUnderTexts();
    } else {
        if (!page->linkAreas.empty())
            page->shapeLinks =
                CollectPageLinkAreas(page->reference, settings.resolution, [](ObjectRef) { return false; });
        for (const ObjectRef object : ExportedObjects(page->reference)) {
            if (OwnerOf(object) != kToolCodeButton) continue;
            page->webButtons.push_back(object);
            SetHelperFlag(object, true);
        }
    }
    return ExportPageStep(request, number);
}

bool CHtmlFilter::BeginPage(PageRef) {
    Site& site = static_cast<CHtmlDocument&>(*outputDocument).GetSite();
    page->images.emplace(Sheet(), site, page->linkAreas, imageFiles);
    page->texts.emplace(Sheet(), site, page->linkAreas, page->shapeLinks);
    return true;
}

bool CHtmlFilter::DrawObject(const ObjectInfoRecord& call) {
    ++page->objectDepth;
    if (page->layout.IsInRegions(call.object)) return true;
    if (call.owner == kOwnerAnimatedGif)
        page->images->WriteAnimatedGifObject(call.object);
    else if (call.owner == kToolCodeButton && page->drawingButtons)
        page->images->WriteWebButton(call.object, page->reference);
    else if (call.owner == kToolCodeButton)
        page->webButtons.push_back(call.object);
    else
        return false;
    return true;
}

void CHtmlFilter::DrawObjectVariant(const ObjectInfoRecord&) {
    --page->objectDepth;
    page->texts->EndTextObject(); // the host draws nothing of a last line that is empty
}

bool CHtmlFilter::DrawImage(DrawPrimitive& image) {
    if (!page->layout.HasMarkers() || page->objectDepth == 0) page->images->WriteImageElement(image);
    return !page->images->HasFailed();
}

bool CHtmlFilter::DrawLineItem(std::string_view characters, const TextRunLayout& run,
                               const TextLineLayout& line) {
    const char* link =
        run.style->flags & kTextLinked ? GetObjectUrl(line.object, run.style->linkId) : nullptr;
    page->texts->DrawTextRun(characters, run, line, link ? link : "");
    return true;
}

bool CHtmlFilter::EndPage(PageRef) {
    page->drawingButtons = true;
    for (const ObjectRef button : page->webButtons) {
        SetHelperFlag(button, false);
        host->DrawObject(button);
    }
    const FixedRect box = GetPageBox(true);
    Sheet().WriteCellAttributes((box.right - box.left) >> 16, (box.bottom - box.top) >> 16);
    return !page->images->HasFailed();
}
