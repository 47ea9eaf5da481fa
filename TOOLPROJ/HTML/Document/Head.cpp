// What stands before a file's body, and the style sheets.
#include "Core/API/WebObjects.h"
#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "TOOLPROJ/HTML/Document/Document.h"
#include "TOOLPROJ/HTML/Filter/PageLayout.h"
#include "TOOLPROJ/HTML/Markup/Encoding.h"
#include "TOOLPROJ/kits/exportfilter/Support/Errors.h"
#include "TOOLPROJ/kits/exportfilter/Support/Suites.h"
#include "TOOLPROJ/kits/exportfilter/Walk/PageWalk.h"

#include <algorithm>
#include <ctime>

namespace {
std::string Rule(std::string selector, std::initializer_list<std::string> declarations) {
    selector.resize(13, ' ');
    std::string rule = "\n      " + selector + '{';
    for (const std::string& declaration : declarations)
        rule += '\n' + std::string(21, ' ') + declaration + ';';
    return rule + " }";
}

std::string PageStyles(const std::string& paperColor) {
    const std::string paper = "background: " + paperColor;
    return Rule(".ZvPage", {"margin: 0", "padding: 0", "border: none", "color: #000000", paper}) +
           Rule(".ZvSheet", {"margin: 0", "padding: 0", "border: none", "color: #000000", paper,
                             "font-kerning: none"}) + // the program doesn't kern
           Rule(".ZvObject",
                {"margin: 0", "padding: 0", "border: none", "color: inherit", "background: none"}) +
           Rule(".ZvParagraph", {"margin: 0", "padding: 0", "border: none", "color: inherit",
                                 "background: inherit", "text-indent: 0", "text-align: left"});
}

constexpr char kBarFont[] = "font-family: Verdana, Arial, Helvetica, sans-serif";

std::string NavigationStyles() {
    const auto link = [](const char* selector, const char* color) {
        return Rule(selector,
                    {color, "font-size: 18px", "font-weight: bold", "text-decoration: none", kBarFont});
    };
    return Rule(".ZvNavig", {"margin: 0", "padding: 0", "padding-top: 10px", "border: none",
                             "border-bottom: 1px solid #FFFF66", "color: #FF6600", "background: #FFFFCC"}) +
           link(".ZvNextAct", "color: #0000FF") + link(".ZvNextPas", "color: #FFCC99") +
           Rule(".ZvPageNr",
                {"color: #FF6600", "text-align: center", "font-size: 18px", "font-weight: bold", kBarFont});
}

std::string IndexStyles() {
    return Rule(".ZvIndex",
                {"margin: 0", "padding: 0", "margin-top: 50px", "margin-left: 10px", "border: none",
                 "border-right: 1px solid #FF6600", "color: #0000FF", "background: #FFFF99"}) +
           // A line of 25 pixels for each page, and more for a long name.
           Rule(".ZvListItem", {"margin: 0", "padding: 0 4px 11px 0", "border: none", "line-height: 14px",
                                "font-size: 12px", "word-wrap: break-word", kBarFont}) +
           Rule(".ZvListLinkP", {"color: #0000FF", "font-weight: normal", "text-decoration: none"}) +
           Rule(".ZvListLinkA", {"color: #0000FF", "font-weight: bold", "text-decoration: none"}) +
           Rule("#oPointer", {"color: #FF6600", "font-size: 18px", "font-weight: bold", kBarFont});
}

constexpr char kPageJumpScript[] = R"(

         function GoToPage( idxPage, strPage )
         {
            if( window.parent.frames[0] && window.top.frames.frmNavig )
               window.top.frames.frmNavig.postMessage( idxPage, "*" );
            else
               window.location = strPage;
         }
)";

constexpr char kImageSwappingScript[] = R"(

         function FindImage( oDocument, strImage )
         {
            var oImage = oDocument.images[strImage];
            if( oDocument.layers )
               for( var i = 0; !oImage && i < oDocument.layers.length; i++ )
                  oImage = FindImage( oDocument.layers[i].document, strImage );
            return oImage ? oImage : null;
         }

         function ChangeImage( strImage, strSource )
         {
            var oImage = FindImage( document, strImage );
            if( oImage )
               oImage.src = strSource;
         }
)";

void WriteDocumentType(HtmlWriter& writer, HtmlFileKind kind) {
    const bool isFrameset = kind == kFramesetDocument;
    writer.WriteText(
        Fill("<!DOCTYPE html PUBLIC \"%s\"  \"http://www.w3.org/TR/REC-html40/%s.dtd\">",
             {isFrameset ? "-//W3C//DTD HTML 4.01 Frameset//EN" : "-//W3C//DTD HTML 4.01 Transitional//EN",
              isFrameset ? "frameset" : "loose"}));
    writer.WriteText(writer.LineEnd());
}

std::string RegisteredUserName() {
    const auto* suite = static_cast<const RegisteredUserSuite*>(GetFilterSuite(kRegisteredUserFilterSuite));
    char name[255]{};
    const bool isKnown = suite && suite->GetRegisteredUserName(name, sizeof name) == kNoError;
    ReleaseFilterSuite(kRegisteredUserFilterSuite);
    return isKnown ? NameToUTF8(name) : "";
}

std::string PropertyText(DocumentProperty property) {
    return NameToUTF8(GetDocumentProperty(property));
}

std::string FormatExportDate() {
    const std::time_t now = std::time(nullptr);
    std::tm date;
    char text[11];
    return gmtime_r(&now, &date) && std::strftime(text, sizeof text, "%Y-%m-%d", &date) > 8 ? text : "";
}

void WritePropertyMetas(HtmlWriter& writer) {
    const std::string user = RegisteredUserName(), author = PropertyText(kDocumentAuthor);
    const std::pair<const char*, std::string> metas[] = {{"creator", user},
                                                         {"author", author.empty() ? user : author},
                                                         {"description", PropertyText(kDocumentSubject)},
                                                         {"keywords", PropertyText(kDocumentKeywords)},
                                                         {"comments", PropertyText(kDocumentComments)},
                                                         {"date", FormatExportDate()}};
    for (const auto& [name, value] : metas)
        if (!value.empty()) writer.WriteMeta("name", name, EscapeMarkup(value));
}

std::string LoadDocumentTitle(const std::string& fileName) {
    constexpr size_t kLongestTitle = 256;
    const std::string property = PropertyText(kDocumentTitle), title = property.empty() ? fileName : property;
    size_t length = std::min(title.size(), kLongestTitle);
    while (length > 0 && (title[length] & 0xc0) == 0x80) --length; // not inside a character
    return length ? title.substr(0, length) : "Untitled";
}

void WriteButtonScript(HtmlWriter& writer, int32_t firstPage, int32_t lastPage) {
    const auto isButton = [](ObjectRef object) { return OwnerOf(object) == kToolCodeButton; };
    for (int32_t number = firstPage; number <= lastPage; ++number)
        for (const ObjectRef object : ExportedObjects(hostGlobals->hostServices->pages->GetNthPage(number)))
            if (std::ranges::any_of(CollectGroupObjects(object), isButton))
                return writer.WriteScript(kImageSwappingScript);
}
} // namespace

void CHtmlDocument::WriteDocumentHead(HtmlWriter& writer, HtmlFileKind kind, int32_t pageNumber) const {
    WriteDocumentType(writer, kind);
    writer.WriteTag("html", kOpeningTag, kOnNewLine);
    writer.WriteTag("head", kOpeningTag, kOnNewLine);
    writer.WriteMeta("http-equiv", "Content-Type", "text/html; charset=UTF-8");
    writer.WriteMeta("http-equiv", "Content-Style-Type", "text/css");
    writer.WriteMeta("http-equiv", "Content-Script-Type", "text/javascript");
    writer.WriteMeta("name", "generator", "ORVANE 7");
    writer.WriteMeta("name", "producer", Fill("Orvane %s : build w%d", {"7.0.2", "360"}));
    WritePropertyMetas(writer);
    WriteTitle(writer, kind == kPageDocument ? site.pages[size_t(pageNumber - 1)].name : "");
    WriteStyles(writer, kind);
    if (kind == kSingleDocument) WriteButtonScript(writer, 1, GetPageCount());
    if (kind == kPageDocument) WriteButtonScript(writer, pageNumber, pageNumber);
    if (kind != kSingleDocument) writer.WriteScript(kPageJumpScript);
    writer.WriteTag("head", kClosingTag, kOnNewLine);
    if (kind == kFramesetDocument) return;
    const HtmlAttributes forTable{{"bgcolor", paperColor}, {"text", "#000000"}, {"style", "margin: 0;"},
                                  {"leftmargin", "0"},     {"topmargin", "0"},  {"marginwidth", "0"},
                                  {"marginheight", "0"}};
    const HtmlAttributes forBlocks{{"class", "ZvPage"}};
    writer.WriteTag("body", kOpeningTag, kOnNewLine, settings.IsTableLayout() ? forTable : forBlocks);
}

void CHtmlDocument::WriteTitle(HtmlWriter& writer, const std::string& pageName) const {
    writer.WriteTag("title", kOpeningTag, kOnNewLine);
    writer.WriteText(EscapeMarkup(LoadDocumentTitle(site.main.name)));
    if (!pageName.empty()) writer.WriteText(" [" + EscapeMarkup(pageName) + "]");
    writer.WriteTag("title", kClosingTag, kInLine);
}

void CHtmlDocument::WriteStyles(HtmlWriter& writer, HtmlFileKind kind) const {
    if (kind == kFramesetDocument) return;
    if (!styleSheetUrl.empty())
        writer.WriteText(
            Fill("\r\n      <link href=\"%s\" rel=\"stylesheet\" type=\"text/css\">", {styleSheetUrl}));
    else if (kind == kIndexBarDocument || kind == kNavigationBarDocument)
        writer.WriteStyleBlock(kind == kIndexBarDocument ? IndexStyles() : NavigationStyles());
    else if (!settings.IsTableLayout())
        writer.WriteStyleBlock(PageStyles(paperColor));
}

// A style sheet that the user keeps is linked; after any other failure each file has the styles itself.
void CHtmlDocument::WriteStyleSheetFile() {
    const std::string name = site.main.name + ".css";
    FilterFile file((site.main.folder + name).c_str());
    bool isThere;
    if (file.Create(true)) {
        HtmlWriter(file).WriteFixedText(PageStyles(paperColor) +
                                        (site.HasFrameset() ? NavigationStyles() + IndexStyles() : ""));
        isThere = file.Close();
    } else {
        isThere = GetLatestError() == kErrorFileExists || GetLatestError() == kErrorCanceled;
    }
    ClearErrors();
    if (isThere) styleSheetUrl = UrlOfName(name);
}
