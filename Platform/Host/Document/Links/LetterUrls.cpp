#include "Platform/Host/Document/Links/LetterUrls.h"

#include "Core/API/LinkSuite.h"
#include "Core/API/Links.h"
#include "Platform/Host/Ground/Tables.h"

#include <cstring>

std::vector<std::string> LetterUrlsOf(ObjectRef object) {
    std::vector<std::string> urls;
    const int16_t links = host->FindToolIndex(kToolCodeLinks);
    if (links < 0) return urls;
    UrlToolParams request{object, {}, {}, 0, 0, {}, 0};
    host->CallTool(links, nullptr, kMsgCallUrlTool, &request);
    const char* url = Block<char>(request.urls);
    const int32_t* const keys = Block<int32_t>(request.more);
    for (int32_t i = 0; url && keys && i < request.operation; i++, url += std::strlen(url) + 1)
        if (keys[i]) urls.emplace_back(url); // 0 is the object's own, which stands in its link
    for (const AnyBlock block : {request.urls, request.areas, request.more}) host->DisposeBlock(block);
    return urls;
}

std::string LetterUrlOf(const TextStyle& style) {
    const void* table = nullptr;
    if (!(style.flags & kTextLinked) ||
        host->GetBasicSuite()->AcquireSuite(kUrlEngineSuite, 1, &table) != kNoError)
        return "";
    AnyBlock url, name;
    static_cast<const UrlEngineSuite*>(table)->GetLinkTexts(style.linkId, &url, &name);
    const std::string text = url ? std::string(Block<char>(url)) : "";
    host->DisposeBlock(url);
    host->DisposeBlock(name);
    host->GetBasicSuite()->ReleaseSuite(kUrlEngineSuite, 1);
    return text;
}

void KeepLetterUrls(const std::vector<std::string>& urls) {
    const int16_t links = host->FindToolIndex(kToolCodeLinks);
    for (const std::string& url : urls)
        if (links >= 0 && !url.empty())
            host->CallTool(links, nullptr, kMsgKeepLetterUrl, const_cast<char*>(url.c_str()));
}
