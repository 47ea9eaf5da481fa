#include "TOOLPROJ/HTML/Document/Document.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/HTML/Markup/Encoding.h"
#include "TOOLPROJ/HTML/Options/Texts.h"
#include "TOOLPROJ/kits/exportfilter/Support/Errors.h"
#include "TOOLPROJ/kits/exportfilter/Walk/PageWalk.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace {
std::string GetPaperColorText() {
    ColorSpec color;
    hostGlobals->hostServices->documents->GetPaperColor(&color);
    return ColorText(PackColor(color, kPackedRgb));
}

// Browsers add the border to an element's size.
int32_t InnerSize(int32_t size, const TableCellRecord& cell) {
    return std::max(size - 2 * cell.border, 0);
}

void AddSpansAndSize(CHtmlElement& td, const TableCellRecord& cell) {
    if (cell.lastColumn > cell.firstColumn)
        td.AddAttributeInt("colspan", int32_t(cell.lastColumn - cell.firstColumn) + 1);
    if (cell.lastRow > cell.firstRow)
        td.AddAttributeInt("rowspan", int32_t(cell.lastRow - cell.firstRow) + 1);
    td.AddAttributeInt("width", InnerSize(cell.width, cell));
    td.AddAttributeInt("height", InnerSize(cell.height, cell));
}

void WriteDocumentEnd(HtmlWriter& writer, HtmlFileKind kind) {
    if (kind != kFramesetDocument) writer.WriteTag("body", kClosingTag, kOnNewLine);
    writer.WriteTag("html", kClosingTag, kOnNewLine);
}
} // namespace

CHtmlElement& PageSheet::OpenBlock(TableCellRecord place, const char* cssClass) {
    place.element = &element.OpenElement(isTable ? Keyword("td") : Keyword("div"), kElementOpen, kOnNewLine);
    if (isTable) {
        tableCells.push_back(place);
    } else {
        if (cssClass) place.element->AddAttribute("class", cssClass);
        if (place.flags & kWholeTextCell) place.element->AddStyle("background", "none");
        place.element->PlaceAbsolutely(place.x, place.y, InnerSize(place.width, place),
                                       InnerSize(place.height, place));
    }
    return *place.element;
}

void PageSheet::WriteCellAttributes(int32_t width, int32_t height) {
    if (!LayOutTableGrid(tableCells, width, height)) return;
    for (const TableCellRecord& cell : tableCells) {
        if (!cell.element) continue;
        AddSpansAndSize(*cell.element, cell);
        if (!(cell.flags & kTextCell)) continue;
        cell.element->AddAttribute("valign", "top");
        cell.element->AddAttribute("align", cell.flags & kLeftAlignedCell    ? "left"
                                            : cell.flags & kRightAlignedCell ? "right"
                                                                             : "center");
    }
    element.AddAttributeInt("width", width);
    element.AddStyle("table-layout", "fixed"); // a long line must not push the columns aside
    element.AddStyle("font-kerning", "none");
}

CHtmlDocument::CHtmlDocument(const FileSpec* file, const HtmlExportSettings& settings)
    : settings(settings), mainFile(file), mainWriter(WriterFor(mainFile)),
      site(mainFile.SplitPath(), settings, hostGlobals->hostServices->files->IsFullPathSpec(file)),
      paperColor(GetPaperColorText()) {}

HtmlWriter CHtmlDocument::WriterFor(TextOutput& output, int indentation) const {
    const uint8_t lineEnd = settings.options.lineEnd;
    return HtmlWriter(output, lineEnd == 1 ? "\n" : lineEnd == 2 ? "\r" : "\r\n", indentation);
}

bool CHtmlDocument::WriteFile(const std::string& name, const std::function<void(FilterFile&)>& write) const {
    FilterFile file(site.PathOf(name).c_str());
    if (!file.Create(false)) return false;
    write(file);
    return file.Close();
}

// Of those that the user didn't name. One Yes is for all of them.
bool CHtmlDocument::MayReplaceFiles() const {
    std::vector<std::string> names;
    if (site.HasFrameset()) names = {site.main.name + "_i", site.main.name + "_n"};
    for (const Site::Page& page : site.pages)
        if (site.separatePages && page.position) names.push_back(page.fileName);
    std::string earlier;
    int32_t count = 0;
    for (const std::string& name : names) {
        const FilterFile file(site.PathOf(name).c_str());
        if (!hostGlobals->hostServices->files->FileSpecExists(file.Reference(), nullptr)) continue;
        earlier = file.GetFileSpecName();
        ++count;
    }
    const int32_t question = count > 1 ? kAskReplaceFiles : kAskReplaceFile;
    return count == 0 || AskYesNo(Fill(MessageText(question), {earlier, std::to_string(count - 1)}));
}

bool CHtmlDocument::Open() {
    const bool hasMainFile = !site.separatePages || site.HasFrameset();
    if (hasMainFile && !mainFile.Create(settings.options.bCreateFolder)) return false;
    if (!MayReplaceFiles()) return PushError(kErrorCanceled);
    if (settings.options.bExternalStyles) WriteStyleSheetFile();
    if (site.HasFrameset()) {
        WriteDocumentHead(mainWriter, kFramesetDocument);
        WriteFrameset();
    }
    return true;
}

bool CHtmlDocument::ConvertPage(int32_t number, ExportFileParams&, void*& pageObject) {
    pageObject = &sheet.emplace(settings.IsTableLayout());
    CHtmlElement& element = sheet->element;
    if (sheet->isTable)
        for (const Keyword name : {Keyword("border"), Keyword("cellpadding"), Keyword("cellspacing")})
            element.AddAttributeInt(name, 0);
    else
        element.AddAttribute("class", "ZvSheet");
    if (const Site::Page& page = site.pages[size_t(number - 1)];
        !site.separatePages && site.pages.size() > 1 && !page.name.empty())
        element.AddAttribute("id", page.fileName);
    if (!sheet->isTable) {
        const FixedRect box = GetPageBox(true);
        const int32_t height = std::abs((box.bottom >> 16) - (box.top >> 16));
        element.PlaceAbsolutely(0, sheetTop, std::abs((box.right >> 16) - (box.left >> 16)), height);
        if (!site.separatePages) sheetTop += height;
    }
    return ExportPage() || PushError(kErrorPageNotConverted);
}

bool CHtmlDocument::SavePage(int32_t number, void*) {
    if (!site.separatePages) {
        if (!std::exchange(hasHead, true)) WriteDocumentHead(mainWriter, kSingleDocument);
        return WriteBody(mainWriter) && !mainFile.HasFailed();
    }
    FilterFile file(site.PathOf(site.pages[size_t(number - 1)].fileName).c_str());
    if (!file.Create(false)) return false;
    HtmlWriter writer = WriterFor(file);
    WriteDocumentHead(writer, kPageDocument, number);
    if (!WriteBody(writer)) return false;
    WriteDocumentEnd(writer, kPageDocument);
    return file.Close();
}

void CHtmlDocument::ReleasePageObject(void*& pageObject) {
    sheet.reset();
    pageObject = nullptr;
}

bool CHtmlDocument::WriteBody(HtmlWriter& writer) {
    if (sheet->isTable) return WriteTableBody(writer);
    sheet->element.WriteElement(writer);
    return true;
}

bool CHtmlDocument::WriteTableBody(HtmlWriter& writer) {
    sheet->element.AddAttribute("bgcolor", paperColor);
    sheet->element.WriteElement(writer, false);
    std::string spacerUrl;
    std::optional<uint32_t> row;
    for (const TableCellRecord& cell : sheet->tableCells) {
        if (cell.firstRow != row) {
            if (row) writer.WriteTag("tr", kClosingTag, kOnNewLine);
            writer.WriteTag("tr", kOpeningTag, kOnNewLine);
            row = cell.firstRow;
        }
        if (cell.element) {
            cell.element->WriteElement(writer);
            continue;
        }
        CHtmlElement td("td");
        AddSpansAndSize(td, cell);
        if (cell.flags == kFillerCell) {
            if (spacerUrl.empty() && (spacerUrl = WriteSpacerImage()).empty()) return false;
            CHtmlElement& img = td.OpenElement("img", kElementEmpty, kInLine);
            img.AddAttribute("src", spacerUrl);
            img.AddAttribute("alt", "");
            img.AddAttributeInt("width", cell.width);
            img.AddAttributeInt("height", cell.height);
        }
        td.CloseElement(kInLine);
        td.WriteElement(writer);
    }
    if (row) writer.WriteTag("tr", kClosingTag, kOnNewLine);
    writer.WriteTag("table", kClosingTag, kOnNewLine);
    sheet->tableMapRoot.WriteElement(writer);
    return true;
}

std::string CHtmlDocument::WriteSpacerImage() {
    // One transparent pixel.
    constexpr char kSpacer[] = "GIF89a\x01\0\x01\0\xF0\0\0\xFF\xFF\xFF\x80\x80\x80\x21\xF9\x04\x01\0\0\0\0"
                               "\x2C\0\0\0\0\x01\0\x01\0\0\x02\x02\x44\x01\0\x3B";
    static_assert(sizeof kSpacer == 43 + 1);
    const std::optional<Site::Resource> spacer = site.MakeImageFileName("gif");
    if (!spacer) return "";
    FilterFile file(spacer->path.c_str());
    if (!file.Create(false)) return "";
    file.Write({kSpacer, sizeof kSpacer - 1});
    return file.Close() ? spacer->url : "";
}

// Whoever named a file looks for it.
void CHtmlDocument::TellOfMissingMainFile() const {
    const auto first = std::ranges::find(site.pages, 1, &Site::Page::position);
    if (first == site.pages.end() || std::ranges::count(site.pages, site.main.name, &Site::Page::fileName))
        return;
    const std::string& extension = site.main.extension;
    host->ShowNotice(
        Fill(MessageText(kNoticeNoMainFile), {site.main.name + extension, first->fileName + extension})
            .c_str(),
        "OK");
}

bool CHtmlDocument::WriteAndClose() {
    if (site.HasFrameset()) {
        WriteDocumentEnd(mainWriter, kFramesetDocument);
        return WriteIndexBarFile() && WriteNavigationBarFile() && mainFile.Close();
    }
    if (site.separatePages) {
        TellOfMissingMainFile();
        return true;
    }
    if (!hasHead) WriteDocumentHead(mainWriter, kSingleDocument);
    WriteDocumentEnd(mainWriter, kSingleDocument);
    return mainFile.Close();
}
