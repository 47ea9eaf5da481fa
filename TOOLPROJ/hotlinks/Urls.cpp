#include "TOOLPROJ/hotlinks/Urls.h"

#include "Core/API/CurveText.h"
#include "Core/API/LinkSuite.h"
#include "Core/API/TextEvents.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <algorithm>
#include <cstring>
#include <span>
#include <unordered_map>

namespace {
constexpr int16_t kUrlKey = 1;
constexpr uint32_t kLinkFlags = kTextLinked | kTextLinkStyle;

// All that letters have had since the program began, in whatever document, so that copying and undoing
// needn't care for them. The host saves those that are in use.
std::unordered_map<int32_t, std::string> textUrls;

void SetObjectUrl(ObjectRef object, const std::string& url) {
    if (const LinkRef link = host->FindObjectLink(object, kToolCodeLinks, kUrlKey); link != kNoLink)
        host->RemoveObjectLink(link);
    OwnedBlock<char> data;
    if (url.empty() || data.Allocate(int64_t(url.size()) + 1) != kNoError) return;
    std::memcpy(data, url.c_str(), url.size() + 1);
    host->NewObjectLink(1, &object, kToolCodeLinks, kMsgObjectsDuplicated, data.Get(), kUrlKey);
}

// The data of a step: the object, then the URLs before and after, each with its zero.
int32_t ChangeObjectUrl(UndoRef step, UndoAction action, void*) {
    const auto* object = static_cast<const ObjectRef*>(host->GetUndoStepData(step));
    const char* before = reinterpret_cast<const char*>(object + 1);
    if (action == kUndoStep) SetObjectUrl(*object, before);
    if (action == kRedoStep) SetObjectUrl(*object, before + std::strlen(before) + 1);
    return 0;
}

Status AttachToObject(ObjectRef object, const std::string& url) {
    const std::string urls = ObjectUrl(object) + '\0' + url + '\0';
    UndoRef step;
    if (const Status status =
            host->NewUndoStep(&step, ChangeObjectUrl, int32_t(sizeof object + urls.size()), kToolCodeLinks))
        return status;
    auto* data = static_cast<ObjectRef*>(host->GetUndoStepData(step));
    *data = object;
    std::memcpy(static_cast<void*>(data + 1), urls.data(), urls.size());
    return host->PerformUndoStep(step, kNoError);
}

// What linked letters have in their style; nothing for an empty URL.
TextStyle LinkStyle(const std::string& url) {
    TextStyle style{};
    if (url.empty()) return style;
    style.flags = kLinkFlags;
    style.linkId = KeepTextUrl(url, FirstNumberOf(url));
    return style;
}

Status AttachToLetters(const std::string& url) {
    const TextStyle style = LinkStyle(url);
    const CharacterChange change{};
    host->RecordTextStyleChange(&change);
    const ReplacedValue keepsOthers(hostGlobals->flagsKeepBits, ~kLinkFlags);
    host->SetTextStyle(kApplyFlags, &style, 0, nullptr);
    return kNoError;
}

// Those of an object, or with kNoObject those that are selected in the editor of path text.
Status AttachToPathLetters(ObjectRef object, const std::string& url) {
    constexpr int16_t kApplyPending = 64;
    const ReplacedValue pending(hostGlobals->pendingTextStyle, LinkStyle(url));
    const ReplacedValue parts(hostGlobals->pendingTextStyleMask, kApplyFlags);
    const ReplacedValue keepsOthers(hostGlobals->flagsKeepBits, ~kLinkFlags);
    ApplyTextStyleParams params{object, kApplyPending, {}};
    if (object == kNoObject)
        host->SendToolEvent(kMsgApplyTextStyle, &params);
    else
        host->CallTool(host->FindToolIndex(kToolCodePathtext), nullptr, kMsgApplyTextStyle, &params);
    return kNoError;
}

bool IsPathTextEdited() {
    QueryTextEditorParams query{kToolCodePathtext, 0};
    host->SendToolEvent(kMsgQueryTextEditor, &query);
    return query.isActive;
}

Status AttachToWholeText(ObjectRef object, const std::string& url) {
    if (host->InsertObject(object) != 0) return kOutOfMemory;
    const OnExit end(host->DrawActiveText);
    TextRecord* text = hostGlobals->currentView->text;
    host->SetTextSelection(0, text->length, text);
    return AttachToLetters(url);
}

Status AttachToSelected(ObjectRef object, const std::string& url) {
    if (host->GetObjectKind(object) == kObjKindText) return AttachToWholeText(object, url);
    if (!IsPathText(object)) return AttachToObject(object, url);
    const Status status = AttachToPathLetters(object, url);
    return status || ObjectUrl(object).empty() ? status : AttachToObject(object, "");
}
} // namespace

std::string ObjectUrl(ObjectRef object) {
    const LinkRef link = host->FindObjectLink(object, kToolCodeLinks, kUrlKey);
    const auto* data = link == kNoLink ? nullptr : static_cast<const char*>(host->GetObjectLinkData(link));
    return data ? std::string(data, strnlen(data, size_t(host->GetObjectLinkDataSize(link)))) : "";
}

std::string TextUrl(int32_t linkId) {
    const auto found = textUrls.find(linkId);
    return found == textUrls.end() ? "" : found->second;
}

int32_t FirstNumberOf(std::string_view url) {
    uint32_t hash = 2166136261;
    for (const char c : url) hash = (hash ^ uint8_t(c)) * 16777619;
    return int32_t(std::max(hash >> 1, 1u));
}

int32_t KeepTextUrl(const std::string& url, int32_t firstNumber) {
    for (int32_t number = firstNumber;; number = number % INT32_MAX + 1)
        if (textUrls.try_emplace(number, url).first->second == url) return number;
}

Status AttachUrl(const std::string& url) {
    if (const ViewRecord& view = *hostGlobals->currentView; view.text && view.editedObject != kNoObject)
        return view.text->selectionStart == view.text->selectionEnd ? kBadParameter : AttachToLetters(url);
    if (IsPathTextEdited()) return AttachToPathLetters(kNoObject, url);
    std::vector<ObjectRef> selected;
    for (int32_t i = 0; i < host->CountMembers(kSelection); ++i)
        selected.push_back(host->GetMember(kSelection, i));
    for (const ObjectRef object : selected)
        if (const Status status = AttachToSelected(object, url)) return status;
    return selected.empty() ? kBadParameter : kNoError;
}

void PassOnTextUrl(ObjectRef text, ObjectRef heir) {
    const ObjectLock<> lock(text);
    TextObjectInfo info{};
    if (!host->GetTextObjectInfo(text, &info) || !info.runs || info.runs->runCount == 0) return;
    const auto linkOf = [&](const TextRun& run) {
        const TextStyle& style = info.styles[run.style];
        return style.flags & kTextLinked ? style.linkId : 0;
    };
    const std::span runs(info.runs->runs, size_t(info.runs->runCount));
    const int32_t link = linkOf(runs.front());
    if (link && std::ranges::all_of(runs, [&](const TextRun& run) { return linkOf(run) == link; }))
        SetObjectUrl(heir, TextUrl(link));
}

void GiveUrlsToCopies(const LinkMessageParams& copies) {
    const ObjectRef original = host->GetObjectLinkMember(copies.link, 0);
    for (int32_t i = 0; i < copies.pairCount; ++i)
        if (copies.pairs[i].original == original) SetObjectUrl(copies.pairs[i].copy, ObjectUrl(original));
}
