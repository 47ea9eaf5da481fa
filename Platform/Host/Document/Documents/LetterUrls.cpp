#include "Platform/Host/Document/Documents/LetterUrls.h"

#include "Core/API/CurveText.h"
#include "Core/API/LinkSuite.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Text/Storage.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Suites.h"

#include <algorithm>
#include <charconv>
#include <string_view>

namespace {
constexpr int32_t kUrlsRecord = 2;
constexpr int32_t kFormerUrlsRecord = 1; // without numbers

// By their numbers. When they are saved, numbers and URLs stand by turns, each with a zero behind it.
using Urls = std::map<int32_t, std::string>;

std::string UrlOf(int32_t link) {
    const void* table = nullptr;
    if (GetBasicSuite()->AcquireSuite(kUrlEngineSuite, 1, &table) != kNoError) return "";
    AnyBlock url, name;
    static_cast<const UrlEngineSuite*>(table)->GetLinkTexts(link, &url, &name);
    const std::string text = url ? std::string(Block<char>(url)) : "";
    DisposeBlock(url);
    DisposeBlock(name);
    GetBasicSuite()->ReleaseSuite(kUrlEngineSuite, 1);
    return text;
}

// Without their module the records of path texts are as a file has them, and not to be looked into.
bool ArePathTextsKnown() {
    return FindToolIndex(kToolCodePathtext) >= 0;
}

CurveTextData* PathTextOf(ObjectRef object) {
    const bool isPathText = ArePathTextsKnown() && GetObjectKind(object) == kObjKindTool &&
                            OwnerCode(GetObjectInfo(object, kInfoOwner)) == kToolCodePathtext;
    void* const data = isPathText ? GetObjectData(object) : nullptr;
    return WholeCurveText(data, GetObjectInfo(object, kInfoDataSize)) ? static_cast<CurveTextData*>(data)
                                                                      : nullptr;
}

Urls UsedUrls(const ObjectWriter& writer) {
    std::set<int32_t> links = writer.letterLinks;
    for (const ObjectRef object : writer.Objects())
        if (const CurveTextData* const text = PathTextOf(object))
            for (int32_t i = 0; i < text->numOfCharacters; ++i)
                if (const TextStyle* const style = FindStyleOf(*text, text->Characters()[i]);
                    style && style->flags & kTextLinked)
                    links.insert(style->linkId);
    Urls urls;
    for (const int32_t link : links)
        if (std::string url = UrlOf(link); !url.empty()) urls.emplace(link, std::move(url));
    return urls;
}

std::string Saved(const Urls& urls) {
    std::string saved;
    for (const auto& [link, url] : urls) saved += std::to_string(link) + '\0' + url + '\0';
    return saved;
}

// Up to the next zero.
std::string TakeText(std::string_view& saved) {
    const std::string text(saved.substr(0, saved.find('\0')));
    saved.remove_prefix(std::min(text.size() + 1, saved.size()));
    return text;
}

Urls UrlsIn(std::string_view saved) {
    Urls urls;
    while (!saved.empty()) {
        const std::string digits = TakeText(saved);
        int32_t link = 0;
        std::from_chars(digits.data(), digits.data() + digits.size(), link);
        std::string url = TakeText(saved);
        if (link > 0) urls.emplace(link, std::move(url));
    }
    return urls;
}

// Has the links module keep a URL. Answers the numbers that it had, which may be 0, and has.
std::pair<int32_t, int32_t> Keep(const std::string& url, int32_t saved) {
    KeepLetterUrlParams letters{url.c_str(), saved, saved};
    CallTool(FindToolIndex(kToolCodeLinks), nullptr, kMsgKeepLetterUrl, &letters);
    return {letters.saved, letters.link};
}

// Seldom does anything: only where a number is taken by the URL of another document.
void RenewLinks(const ObjectReader& reader, std::map<int32_t, int32_t> numbers) {
    std::erase_if(numbers, [](const auto& each) { return each.first == each.second; });
    if (numbers.empty()) return;
    const auto renew = [&](TextStyle& style) {
        const auto found = numbers.find(style.linkId);
        if (style.flags & kTextLinked && found != numbers.end()) style.linkId = found->second;
    };
    for (const ObjectPair& pair : reader.objects.Pairs()) {
        if (CurveTextData* const letters = PathTextOf(pair.copy))
            for (int32_t i = 0; i < letters->charArrayOffset; ++i) renew(letters->Styles()[i].style);
        const OwnedRecord text = RecordOf(pair.copy);
        if (!text) continue;
        TextRuns runs = ReadRuns(*text);
        for (StyledRun& run : runs) renew(run.style);
        if (WriteRuns(*text, runs)) StoreText(*text, pair.copy);
    }
}

// Older files have URLs alone; their numbers follow from them.
void Take(std::string_view former, const Urls& urls, const ObjectReader& reader) {
    std::map<int32_t, int32_t> numbers;
    while (!former.empty()) numbers.insert(Keep(TakeText(former), 0));
    for (const auto& [link, url] : urls) numbers.insert(Keep(url, link));
    RenewLinks(reader, std::move(numbers));
}

std::string RecordOfDocument(int32_t number) {
    const DocResourceRef record = GetDocResource(kToolCodeLinks, number);
    return {static_cast<const char*>(GetDocResourcePtr(record)), size_t(GetDocResourceSize(record))};
}
} // namespace

void WriteLetterUrls(ObjectWriter& writer) {
    writer.Count(0); // where older ones have URLs alone
    if (const Urls urls = UsedUrls(writer); !urls.empty()) writer.Text(Saved(urls));
}

void ReadLetterUrls(ObjectReader& reader) {
    if (reader.Left() == 0) return; // still older ones
    std::string former, saved;
    reader.Each([&] { former += reader.Text() + '\0'; });
    if (reader.Left() > 0) saved = reader.Text();
    if (reader.IsGood()) Take(former, UrlsIn(saved), reader);
}

void StoreLetterUrls(const ObjectWriter& writer) {
    if (FindToolIndex(kToolCodeLinks) < 0) return;
    Urls urls = UsedUrls(writer);
    if (!ArePathTextsKnown()) urls.merge(UrlsIn(RecordOfDocument(kUrlsRecord)));
    const std::string saved = Saved(urls);
    RemoveDocResource(GetDocResource(kToolCodeLinks, kUrlsRecord));
    if (saved.empty()) return;
    const DocResourceRef record = NewDocResource(kToolCodeLinks, kUrlsRecord);
    if (SetDocResourceSize(record, int32_t(saved.size())))
        saved.copy(static_cast<char*>(GetDocResourcePtr(record)), saved.size());
}

void TakeLetterUrls(const ObjectReader& reader) {
    if (FindToolIndex(kToolCodeLinks) < 0) return;
    Take(RecordOfDocument(kFormerUrlsRecord), UrlsIn(RecordOfDocument(kUrlsRecord)), reader);
    if (ArePathTextsKnown()) RemoveDocResource(GetDocResource(kToolCodeLinks, kFormerUrlsRecord));
}
