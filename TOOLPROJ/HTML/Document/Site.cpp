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
// Browsers run what some addresses hold, and pass over blanks and control characters in them.
bool OnlyLeadsSomewhere(std::string address) {
    std::erase_if(address, [](char c) { return uint8_t(c) <= ' '; });
    const size_t end = address.find_first_of(":/?#");
    if (end == address.npos || address[end] != ':') return true; // from the page on
    const std::string scheme = Folded(address.substr(0, end));
    return std::ranges::count(std::initializer_list<std::string_view>{"http", "https", "mailto", "ftp"},
                              scheme);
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
        pages.push_back({name, fileName, PageHasExportableLayer(number) ? ++exported : 0});
    }
}

std::string Site::UrlOf(const std::string& name) const {
    return UrlOfName(name + main.extension);
}

int32_t Site::FindPageName(const std::string& text) const {
    const auto found = std::ranges::find(pages, text, &Page::name);
    return text.empty() || found == pages.end() ? 0 : int32_t(found - pages.begin()) + 1;
}

void Site::WriteLinkAttributes(CHtmlElement& element, const std::string& linkText) const {
    const std::string link = NameToUTF8(linkText);
    std::string url = EscapeMarkup(link), target = "_top";
    const int32_t number = FindPageName(link);
    if (!number && !OnlyLeadsSomewhere(link)) {
        host->ShowNotice(FormatMessage(MessageText(kNoticeLinkLeftOut), link).c_str(), "OK");
        url.clear();
    } else if (number) {
        const Page& page = pages[size_t(number - 1)];
        if (!separatePages) {
            url = page.position ? '#' + UrlOfName(page.fileName) : "";
        } else if (HasFrameset() && !page.position) {
            url = UrlOf(page.fileName);
        } else {
            std::string file; // a browser decodes the script before it runs it
            for (const char c : UrlOf(page.fileName)) file += c == '%' ? "%25" : std::string(1, c);
            url = Fill("JavaScript:GoToPage(%d,'%s');",
                       {std::to_string(HasFrameset() ? page.position : number), file});
            target = "_self";
        }
    }
    element.AddAttribute("href", url.empty() ? "#" : url);
    if (!url.empty()) element.AddAttribute("target", target);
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
