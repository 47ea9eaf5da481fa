#include "Core/API/LinkSuite.h"
#include "TOOLPROJ/hotlinks/PageNames.h"
#include "TOOLPROJ/hotlinks/Urls.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <cstring>

namespace {
constexpr int32_t kReadLinks = 0;

// Null for no bytes.
OwnedBlock<char> BlockOf(const std::string& bytes) {
    OwnedBlock<char> block;
    if (!bytes.empty() && block.Allocate(int64_t(bytes.size())) == kNoError)
        std::memcpy(block, bytes.data(), bytes.size());
    return block;
}

struct FoundLinks {
    int32_t count = 0;
    std::string urls, areas, keys;

    template <class T> static void Append(std::string& bytes, const T& value) {
        bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
    }
    void Add(const std::string& url, int32_t key, const std::vector<ZVFixedPoint>& path = {}) {
        if (url.empty()) return;
        ++count;
        urls += PresentUrl(url) + '\0';
        Append(keys, key);
        if (path.empty()) return;
        for (const int32_t word : {0, int32_t(path.size())}) Append(areas, word);
        for (const ZVFixedPoint point : path) Append(areas, point);
    }
};

FoundLinks FindLinks(ObjectRef object, bool wantsAreas) {
    FoundLinks links;
    if (IsPathText(object)) {
        const std::string whole = ObjectUrl(object); // of documents from before its letters had links
        for (const TextLinkArea& area : FindPathTextAreas(object))
            links.Add(area.linkId ? TextUrl(area.linkId) : whole, area.linkId,
                      wantsAreas ? area.path : std::vector<ZVFixedPoint>());
        return links;
    }
    if (host->GetObjectKind(object) != kObjKindText) {
        links.Add(ObjectUrl(object), 0);
        return links;
    }
    if (wantsAreas) {
        for (const TextLinkArea& area : FindTextLinkAreas(object))
            links.Add(TextUrl(area.linkId), area.linkId, area.path);
        return links;
    }
    const ObjectLock<> lock(object);
    TextObjectInfo info{};
    if (!host->GetTextObjectInfo(object, &info) || !info.runs) return links;
    for (int16_t i = 0; i < info.runs->runCount; ++i)
        if (const TextStyle& style = info.styles[info.runs->runs[i].style]; style.flags & kTextLinked)
            links.Add(TextUrl(style.linkId), style.linkId);
    return links;
}

void CallUrlTool(UrlToolParams& request) {
    if (request.operation != kReadLinks) return;
    const FoundLinks links = FindLinks(request.object, request.wantsAreas);
    OwnedBlock<char> urls = BlockOf(links.urls), areas = BlockOf(links.areas), keys = BlockOf(links.keys);
    request.urls = request.areas = request.more = nullptr;
    const bool isWhole = links.count == 0 || (urls && keys && (areas || links.areas.empty()));
    request.status = isWhole ? kNoError : kOutOfMemory;
    if (!isWhole) return;
    request.operation = links.count;
    request.urls = urls.Release();
    request.areas = areas.Release();
    request.more = keys.Release();
}

int32_t GetLinkTexts(int32_t link, AnyBlock* url, AnyBlock* name) {
    *url = *name = nullptr;
    const std::string text = TextUrl(link);
    if (text.empty()) return -1;
    *url = BlockOf(text + '\0').Release();
    return 0;
}

// Nothing gives a link a highlight yet.
int32_t CopyLinkRecord(int32_t link, LinkRecord* record, int32_t size, LinkHighlight* background,
                       LinkHighlight* frame) {
    if (size != sizeof *record || TextUrl(link).empty()) return -1;
    *record = {link, {}};
    *background = *frame = {};
    return 0;
}
} // namespace

int32_t DispatchToolCall() {
    void* const params = currentCall->params;
    switch (currentCall->message) {
    case kMsgAddSuites: {
        const UrlEngineSuite suite{{}, GetLinkTexts, CopyLinkRecord};
        return host->AddSuite(kToolCodeLinks, kUrlEngineSuite, 1, &suite, sizeof suite);
    }
    case kMsgCallUrlTool:
        CallUrlTool(*static_cast<UrlToolParams*>(params));
        break;
    case kMsgKeepLetterUrl: {
        auto& letters = *static_cast<KeepLetterUrlParams*>(params);
        if (!letters.saved) letters.saved = FirstNumberOf(letters.url);
        letters.link = KeepTextUrl(letters.url, letters.saved);
        break;
    }
    case kMsgAttachUrl:
        return AttachUrl(static_cast<AttachUrlParams*>(params)->url);
    case kMsgPassOnTextUrl: {
        const auto& request = *static_cast<PassOnTextUrlParams*>(params);
        PassOnTextUrl(request.text, request.heir);
        break;
    }
    case kMsgPageRenamed: {
        const auto& page = *static_cast<PageRenamedParams*>(params);
        KeepFormerName(page.former, page.present);
        break;
    }
    case kMsgObjectsDuplicated:
        GiveUrlsToCopies(*static_cast<LinkMessageParams*>(params));
        break;
    }
    return 0;
}
