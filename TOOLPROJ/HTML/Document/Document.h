// The files of an export: one that holds all pages, or one for each page, which a frameset with an index bar
// and a navigation bar may hold together.
#pragma once

#include "TOOLPROJ/HTML/Document/Site.h"
#include "TOOLPROJ/HTML/Table/Grid.h"
#include "TOOLPROJ/kits/exportfilter/ExportFilter.h"

#include <functional>

// What the filter fills while a page is drawn.
struct PageSheet {
    explicit PageSheet(bool isTable)
        : isTable(isTable), element(isTable ? Keyword("table") : Keyword("div")) {}

    // For an image, a text or one of its lines: a cell of the table, or a block at that place.
    CHtmlElement& OpenBlock(TableCellRecord place, const char* cssClass);
    void CloseBlock() { isTable ? element.CloseUpTo("td", kInLine) : element.CloseUpTo("div", kOnNewLine); }

    void WriteCellAttributes(int32_t pageWidth, int32_t pageHeight);

    const bool isTable;
    CHtmlElement element;
    CHtmlElement tableMapRoot{kTextRun, kElementRoot, kInLine}; // maps can't stand inside a table
    std::vector<TableCellRecord> tableCells;
};

enum HtmlFileKind {
    kSingleDocument,
    kFramesetDocument,
    kPageDocument,
    kIndexBarDocument,
    kNavigationBarDocument
};

class CHtmlDocument : public OutputDocument {
public:
    CHtmlDocument(const FileSpec* file, const HtmlExportSettings& settings);

    bool Open() override;
    bool ConvertPage(int32_t number, ExportFileParams& request, void*& pageObject) override;
    bool SavePage(int32_t number, void* pageObject) override;
    void ReleasePageObject(void*& pageObject) override;
    bool WriteAndClose() override;
    void Discard() override { mainFile.Abandon(); }

    Site& GetSite() { return site; }

private:
    bool MayReplaceFiles() const;
    HtmlWriter WriterFor(TextOutput& output, int indentation = 0) const;
    bool WriteFile(const std::string& name, const std::function<void(FilterFile&)>& write) const;
    bool WriteBody(HtmlWriter& writer);
    bool WriteTableBody(HtmlWriter& writer);
    std::string WriteSpacerImage(); // its URL, empty when it fails
    void TellOfMissingMainFile() const;

    // Head.cpp. The page's number counts in a page's own file only.
    void WriteDocumentHead(HtmlWriter& writer, HtmlFileKind kind, int32_t pageNumber = 0) const;
    void WriteTitle(HtmlWriter& writer, const std::string& pageName) const;
    void WriteStyles(HtmlWriter& writer, HtmlFileKind kind) const;
    void WriteStyleSheetFile();

    // Frames.cpp
    void WriteFrameset();
    bool WriteIndexBarFile() const;
    bool WriteNavigationBarFile() const;

    const HtmlExportSettings& settings;
    FilterFile mainFile;
    HtmlWriter mainWriter;
    Site site;
    const std::string paperColor;
    std::string styleSheetUrl; // empty while the styles stand in each file
    std::optional<PageSheet> sheet;
    int32_t sheetTop = 0; // of the next one in a single document
    bool hasHead = false;
};
