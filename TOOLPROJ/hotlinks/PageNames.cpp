#include "TOOLPROJ/hotlinks/PageNames.h"

#include "Core/API/LinkSuite.h"
#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Kernel/CodePages.h"

#include <map>

namespace {
constexpr int32_t kFormerNamesRecord = 3; // 1 and 2 are the host's, for the URLs of letters

// By the former name. When they are saved, both names stand by turns, each with a zero behind it.
using FormerNames = std::map<std::string, std::string>;

FormerNames ReadFormerNames() {
    FormerNames names;
    const DocResourceRef record = host->GetDocResource(kToolCodeLinks, kFormerNamesRecord);
    if (!record) return names;
    std::string saved(static_cast<const char*>(host->GetDocResourcePtr(record)),
                      size_t(host->GetDocResourceSize(record)));
    const auto take = [&] {
        std::string name = saved.substr(0, saved.find('\0'));
        saved.erase(0, name.size() + 1);
        return name;
    };
    while (!saved.empty()) {
        const std::string former = take();
        names[former] = take();
    }
    return names;
}

bool IsPageName(const std::string& name) {
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    for (int32_t i = 1; i <= pages.CountPages(); ++i) {
        char each[128] = {};
        pages.GetPageName(pages.GetNthPage(i), each);
        if (name == NameToUTF8(each)) return true;
    }
    return false;
}
} // namespace

void KeepFormerName(const std::string& former, const std::string& present) {
    if (former.empty() || former == present) return;
    FormerNames names = ReadFormerNames();
    names[former] = present;
    std::string saved;
    for (const auto& [name, next] : names) saved += name + '\0' + next + '\0';
    DocResourceRef record = host->GetDocResource(kToolCodeLinks, kFormerNamesRecord);
    if (!record) record = host->NewDocResource(kToolCodeLinks, kFormerNamesRecord);
    if (record && host->SetDocResourceSize(record, int32_t(saved.size())))
        saved.copy(static_cast<char*>(host->GetDocResourcePtr(record)), saved.size());
}

std::string PresentUrl(const std::string& url) {
    FormerNames names = ReadFormerNames();
    std::string name = NameToUTF8(url);
    if (!names.contains(name)) return url;
    // Each name once, since a page may have got an earlier one again.
    while (names.contains(name) && !IsPageName(name)) name = names.extract(name).mapped();
    return NameFromUTF8(name);
}
