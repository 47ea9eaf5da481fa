#include "TOOLPROJ/kits/exportfilter/Support/UrlList.h"

#include "Core/API/Links.h"
#include "TOOLPROJ/kits/owners/Owned.h"

#include <algorithm>
#include <cstring>

UrlList BuildUrlList(ObjectRef object) {
    UrlList list{object, {}};
    UrlToolParams request{};
    request.object = object;
    const int16_t links = host->FindToolIndex(FourCC("pceg"));
    if (links < 0 || host->CallTool(links, nullptr, kMsgCallUrlTool, &request) == -1) return list;
    const OwnedBlock<char> texts(request.urls), areas(request.areas);
    const OwnedBlock<int32_t> keys(request.more);
    if (request.status != kNoError) return list;

    const int32_t count = std::min(request.operation, keys.Size() / int32_t(sizeof(int32_t)));
    for (int32_t i = 0, offset = 0; i < count && offset < texts.Size(); ++i) {
        const std::string text(texts + offset, strnlen(texts + offset, size_t(texts.Size() - offset)));
        list.byKey.emplace(keys[i], text);
        offset += int32_t(text.size()) + 1;
    }
    return list;
}

const char* FindUrl(const UrlList& list, int32_t key) {
    const auto found = list.byKey.find(key);
    return found == list.byKey.end() ? nullptr : found->second.c_str();
}
