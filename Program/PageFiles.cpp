#include "Program/PageFiles.h"

#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Output/Export/Scope.h"
#include "Program/Program.h"

#include <charconv>
#include <filesystem>

namespace {
const PageSuite& Pages() {
    return *hostGlobals->hostServices->pages;
}

int32_t NumberOfPageInFront() {
    int32_t number = 1;
    while (Pages().GetNthPage(number) != Pages().GetCurrentPage()) ++number;
    return number;
}

std::string Numbered(const std::filesystem::path& target, int32_t page) {
    return target.parent_path() /
           (target.stem().string() + "-" + std::to_string(page) + target.extension().string());
}
} // namespace

std::vector<PageFile> PageFilesFor(const std::string& target) {
    if (HoldsAllPages(target + TargetKind()) && !IsSettingGiven("page")) return {{0, target}};
    const int32_t count = Pages().CountPages();
    const std::string range = count > 1 ? "1 to " + std::to_string(count) + ", all" : "1, all";
    const std::string* const setting = TakeSetting({"page", 0, range, "the one in front"});
    if (!setting) {
        if (count > 1)
            host->ShowNotice(("Only page " + std::to_string(NumberOfPageInFront()) + " of " +
                              std::to_string(count) + " is written to " + target +
                              "; --set page=NUMBER takes another, and page=all writes a file for each.")
                                 .c_str(),
                             "OK");
        return {{0, target}};
    }
    std::vector<PageFile> files;
    if (*setting == "all") {
        if (target == kStandardStream) throw Failure("The files of several pages need a name.");
        for (int32_t page = 1; page <= count; page++) files.push_back({page, Numbered(target, page)});
        return files;
    }
    int32_t page = 0;
    const char* const end = setting->data() + setting->size();
    if (std::from_chars(setting->data(), end, page).ptr != end || page < 1 || page > count)
        throw Failure("page can't be \"" + *setting + "\": it takes " + range + ".");
    return {{page, target}};
}

bool IsPageEmpty() {
    const PageRef page = Pages().GetCurrentPage();
    for (int32_t i = 1; i <= Pages().CountPageLayers(page); i++)
        if (const LayerRef layer = Pages().GetNthPageLayer(page, i);
            Pages().IsLayerVisibleOnPage(page, layer) && Pages().CountLayerObjects(layer) > 0)
            return false;
    return true;
}

PageOfFile::PageOfFile(const PageFile& file) {
    if (!file.page) return;
    Pages().SetCurrentPage(Pages().GetNthPage(file.page));
    host->RefreshAfterPageTurn();
    if (!HoldsAllPages(file.target + TargetKind())) return;
    size.emplace(*CurrentDocument());
    alone.emplace();
}

void SelectAllFor(const PageFile& file) {
    const Document& document = *CurrentDocument();
    const bool isOfAllPages = HoldsAllPages(file.target + TargetKind());
    std::vector<ObjectRef> shown;
    for (const auto& page : document.pages)
        for (const PageLayer& layer : page->layers)
            if (layer.isVisible && (isOfAllPages || page.get() == document.currentPage))
                for (const Object& object : layer.layer->objects)
                    if (IsDrawn(object)) shown.push_back(object.reference);
    SelectObjects(shown);
}
