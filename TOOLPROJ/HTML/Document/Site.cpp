#include "TOOLPROJ/HTML/Document/Site.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "TOOLPROJ/HTML/Markup/Encoding.h"
#include "TOOLPROJ/HTML/Options/Texts.h"
#include "TOOLPROJ/kits/exportfilter/Support/Errors.h"
#include "TOOLPROJ/kits/exportfilter/Support/Texts.h"
#include "TOOLPROJ/kits/exportfilter/Walk/PageWalk.h"

#include <algorithm>
#include <set>

namespace {
std::string NumberedName(int32_t pageNumber) {
    return Fill("_page_%d", {std::to_string(pageNumber)});
}

// Many file systems take capitals for small letters.
std::string Folded(std::string name) {
    for (char& c : name)
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    return name;
}

// Browsers run what such addresses hold, and pass over blanks and control characters in them.
bool HoldsScript(std::string address) {
    std::erase_if(address, [](char c) { return uint8_t(c) <= ' '; });
    address = Folded(address);
    return address.starts_with("javascript:") || address.starts_with("vbscript:") ||
           address.starts_with("data:");
}

// Whether a file of this export has the page.
bool IsPageWritten(int32_t number, const HtmlExportSettings& settings) {
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    return PageHasExportableLayer(number) &&
           (!settings.currentPageOnly || pages.GetNthPage(number) == pages.GetCurrentPage());
}
} // namespace

std::string SanitizePageName(std::string name, int32_t pageNumber, bool convertPageNames) {
    constexpr std::string_view kReplaced = ":*!?@#$%^&+-=< >(){}[]|/\\~`\t\n\r\b\"';";
    std::ranges::replace_if(
        name, [&](char c) { return kReplaced.find(c) != kReplaced.npos; }, '_');
    return name.empty() || (convertPageNames && HasNonAsciiCharacter(name)) ? NumberedName(pageNumber) : name;
}

bool MakeFolder(const std::string& path) {
    const OwnedFileSpec folder = FileSpecOfPath(path.c_str());
    const Status status =
        folder ? hostGlobals->hostServices->files->CreateFolderSpec(folder.get()) : kBadFileName;
    return status == kNoError || status == kFileExists;
}

Site::Site(const PathParts& mainFile, const HtmlExportSettings& settings, bool hasFolder)
    : main{mainFile.folder, NameToUTF8(mainFile.name), NameToUTF8(mainFile.extension)}, settings(settings),
      separatePages(settings.options.bSeparatePages && GetPageCount() > 1), hasFolder(hasFolder) {
    std::set<std::string> taken;
    if (HasFrameset()) taken = {Folded(main.name), Folded(main.name + "_i"), Folded(main.name + "_n")};
    for (int32_t number = 1, exported = 0; number <= GetPageCount(); ++number) {
        const std::string name = NameToUTF8(GetPageRecord(number).title);
        std::string fileName = SanitizePageName(name, number, settings.convertPageNames);
        if (taken.contains(Folded(fileName))) fileName = NumberedName(number);
        while (!taken.insert(Folded(fileName)).second) fileName += '_';
        pages.push_back({name, fileName, IsPageWritten(number, settings) ? ++exported : 0});
    }
}

std::string Site::UrlOf(const std::string& name) const {
    return UrlOfName(name + main.extension);
}

int32_t Site::FindPageName(const std::string& text) const {
    if (text.empty()) return 0;
    const auto found = std::ranges::find(pages, text, &Page::name);
    if (found != pages.end()) return int32_t(found - pages.begin()) + 1;
    // Pages may have no name, and the index bar calls them by their number.
    for (int32_t number = 1; number <= int32_t(pages.size()); ++number)
        if (text == "Page " + std::to_string(number) || text == NumberedName(number)) return number;
    return 0;
}

std::optional<Site::Link> Site::FindLink(const std::string& linkText) const {
    const std::string link = NameToUTF8(linkText);
    const int32_t number = FindPageName(link);
    if (!number && HoldsScript(link)) {
        host->ShowNotice(FormatMessage(MessageText(kNoticeLinkLeftOut), link).c_str(), "OK");
        return {};
    }
    if (!number) return Link{EscapeMarkup(link), "_top"};

    const Page& page = pages[size_t(number - 1)];
    if (!separatePages)
        return page.position ? std::optional(Link{'#' + UrlOfName(page.fileName), "_top"}) : std::nullopt;
    if (HasFrameset() && !page.position) return Link{UrlOf(page.fileName), "_top"};
    std::string file; // a browser decodes the script before it runs it
    for (const char c : UrlOf(page.fileName)) file += c == '%' ? "%25" : std::string(1, c);
    return Link{
        Fill("JavaScript:GoToPage(%d,'%s');", {std::to_string(HasFrameset() ? page.position : number), file}),
        "_self"};
}

std::optional<Site::Resource> Site::MakeImageFileName(const char* extension) {
    const std::string name = MakeUniqueName() + '.' + extension;
    if (!hasFolder) return Resource{main.folder + name, name};
    if (!settings.options.bImageFolder) return Resource{main.folder + name, "./" + name};
    const std::string folder = (settings.options.bCreateFolder ? "" : main.name) + "_res";
    if (!isResourceFolderMade && !(isResourceFolderMade = MakeFolder(main.folder + folder))) {
        PushError(kErrorCannotOpen, FilterFile((main.folder + folder).c_str()).GetFileSpecName());
        return {};
    }
    return Resource{main.folder + folder + '/' + name, "./" + UrlOfName(folder) + '/' + name};
}
