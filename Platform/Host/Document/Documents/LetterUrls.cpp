#include "Platform/Host/Document/Documents/LetterUrls.h"

#include "Core/API/CurveText.h"
#include "Core/API/LinkSuite.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Text/Storage.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Suites.h"

#include <algorithm>
#include <charconv>
#include <string_view>

namespace {
constexpr int32_t kUrlsRecord = 2;       // numbers and URLs by turns, each with a zero behind it
constexpr int32_t kFormerUrlsRecord = 1; // URLs alone

using Numbers = std::map<int32_t, int32_t>; // those that letters had when they were saved, and have now

std::string UrlOf(int32_t link) {
    const void* table = nullptr;
    if (GetBasicSuite()->AcquireSuite(kUrlEngineSuite, 1, &table) != kNoError) return "";
    AnyBlock url, name;
    static_cast<const UrlEngineSuite*>(table)->GetLinkTexts(link, &url, &name);
    const std::string text = url ? std::string(Block<char>(url)) : "";
    host->DisposeBlock(url);
    host->DisposeBlock(name);
    GetBasicSuite()->ReleaseSuite(kUrlEngineSuite, 1);
    return text;
}

CurveTextData* PathTextOf(ObjectRef object) {
    const bool isPathText = GetObjectKind(object) == kObjKindTool &&
                            OwnerCode(GetObjectInfo(object, kInfoOwner)) == kToolCodePathtext;
    return isPathText ? static_cast<CurveTextData*>(GetObjectData(object)) : nullptr;
}

std::string SavedUrls(const ObjectWriter& writer) {
    std::set<int32_t> links = writer.letterLinks;
    for (const ObjectRef object : writer.Objects())
        if (const CurveTextData* const text = PathTextOf(object))
            for (int32_t i = 0; i < text->numOfCharacters; ++i)
                if (const TextStyle& style = text->Styles()[text->Characters()[i].styleIndex].style;
                    style.flags & kTextLinked)
                    links.insert(style.linkId);
    std::string saved;
    for (const int32_t link : links)
        if (const std::string url = UrlOf(link); !url.empty())
            saved += std::to_string(link) + '\0' + url + '\0';
    return saved;
}

// Up to the next zero.
std::string TakeText(std::string_view& saved) {
    const std::string text(saved.substr(0, saved.find('\0')));
    saved.remove_prefix(std::min(text.size() + 1, saved.size()));
    return text;
}

int32_t NumberIn(const std::string& text) {
    int32_t number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return std::max(number, 0);
}

void RenewLink(TextStyle& style, const Numbers& renewed) {
    if (const auto link = renewed.find(style.linkId); style.flags & kTextLinked && link != renewed.end())
        style.linkId = link->second;
}

// Seldom: a number is taken by the URL of another document.
void RenewLinks(const ObjectReader& reader, const Numbers& renewed) {
    if (renewed.empty()) return;
    for (const ObjectPair& pair : reader.objects.Pairs()) {
        if (CurveTextData* const letters = PathTextOf(pair.copy))
            for (int32_t i = 0; i < letters->charArrayOffset; ++i)
                RenewLink(letters->Styles()[i].style, renewed);
        const OwnedRecord text = RecordOf(pair.copy);
        if (!text) continue;
        TextRuns runs = ReadRuns(*text);
        for (StyledRun& run : runs) RenewLink(run.style, renewed);
        if (WriteRuns(*text, runs)) StoreText(*text, pair.copy);
    }
}

// Files from before URLs had numbers of their own name them by what the URL says, and have no numbers.
void TakeUrls(std::string_view saved, bool hasNumbers, const ObjectReader& reader) {
    Numbers renewed;
    while (!saved.empty()) {
        const int32_t link = hasNumbers ? NumberIn(TakeText(saved)) : 0;
        const std::string url = TakeText(saved);
        KeepLetterUrlParams letters{url.c_str(), link, link};
        host->CallTool(host->FindToolIndex(kToolCodeLinks), nullptr, kMsgKeepLetterUrl, &letters);
        if (letters.link != letters.saved) renewed[letters.saved] = letters.link;
    }
    RenewLinks(reader, renewed);
}
} // namespace

void WriteLetterUrls(ObjectWriter& writer) {
    writer.Count(0); // where older ones have URLs without numbers
    if (const std::string saved = SavedUrls(writer); !saved.empty()) writer.Text(saved);
}

void ReadLetterUrls(ObjectReader& reader) {
    if (reader.Left() == 0) return; // still older ones
    std::string former;
    reader.Each([&] { former += reader.Text() + '\0'; });
    TakeUrls(former, false, reader);
    if (reader.Left() > 0) TakeUrls(reader.Text(), true, reader);
}

void StoreLetterUrls(const ObjectWriter& writer) {
    if (host->FindToolIndex(kToolCodeLinks) < 0) return;
    RemoveDocResource(GetDocResource(kToolCodeLinks, kUrlsRecord));
    const std::string saved = SavedUrls(writer);
    if (saved.empty()) return;
    const DocResourceRef record = NewDocResource(kToolCodeLinks, kUrlsRecord);
    if (SetDocResourceSize(record, int32_t(saved.size())))
        saved.copy(static_cast<char*>(GetDocResourcePtr(record)), saved.size());
}

void TakeLetterUrls(const ObjectReader& reader) {
    if (host->FindToolIndex(kToolCodeLinks) < 0) return;
    for (const int32_t number : {kFormerUrlsRecord, kUrlsRecord}) {
        const DocResourceRef record = GetDocResource(kToolCodeLinks, number);
        const std::string saved(static_cast<const char*>(GetDocResourcePtr(record)),
                                size_t(GetDocResourceSize(record)));
        TakeUrls(saved, number == kUrlsRecord, reader);
        RemoveDocResource(record);
    }
}
