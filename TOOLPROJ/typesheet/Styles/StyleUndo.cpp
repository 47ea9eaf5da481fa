#include "TOOLPROJ/typesheet/Styles/StyleUndo.h"

#include "TOOLPROJ/typesheet/Module.h"
#include "TOOLPROJ/typesheet/Styles/Following.h"

#include <type_traits>

namespace {
// An entry's data: this, then a KeptStyle for each style, then the tabs of the first.
struct UndoHeader {
    DocumentRef document;
    StyleOperation operation;
    bool isOfTypeStyles;
    bool isInEffect;
    int32_t count;
};

template <class Ref> struct KeptStyle {
    Ref style;
    std::remove_pointer_t<decltype(RecordOf(Ref{}))> record; // with references of its attributes
};

template <class Ref> constexpr bool kIsTypeStyle = std::is_same_v<Ref, TypeStyleRef>;

UndoHeader& HeaderOf(ListenerRef entry) {
    return *static_cast<UndoHeader*>(host->GetListenerData(entry));
}

template <class Ref> std::span<KeptStyle<Ref>> StylesIn(ListenerRef entry) {
    return {reinterpret_cast<KeptStyle<Ref>*>(&HeaderOf(entry) + 1), size_t(HeaderOf(entry).count)};
}

template <class Ref> constexpr size_t SizeWithoutTabs(size_t count) {
    return sizeof(UndoHeader) + count * sizeof(KeptStyle<Ref>);
}

// Puts the first style's tabs in place of those that the entry keeps, and answers those. Without memory the
// entry keeps none.
std::vector<uint8_t> KeepTabs(ListenerRef entry) {
    const size_t offset = SizeWithoutTabs<ParagraphStyleRef>(size_t(HeaderOf(entry).count));
    const auto bytes = [&] { return static_cast<uint8_t*>(host->GetListenerData(entry)); };
    std::vector<uint8_t> former(bytes() + offset, bytes() + host->GetListenerDataSize(entry));
    const TabSet* const tabs = TabsOf(StylesIn<ParagraphStyleRef>(entry)[0].style);
    const size_t size = tabs ? TabSetSize(tabs->stopCount) : 0;
    host->ResizeListenerData(entry, int32_t(offset));
    if (tabs && host->ResizeListenerData(entry, int32_t(offset + size)) == kNoError)
        host->MoveBytes(tabs, bytes() + offset, int64_t(size));
    return former;
}

template <class Ref> void Exchange(ListenerRef entry) {
    HeaderOf(entry).isInEffect = !HeaderOf(entry).isInEffect;
    const bool isReplacement = HeaderOf(entry).operation == kStylesReplaced;
    std::vector<uint8_t> tabs;
    if (isReplacement && !kIsTypeStyle<Ref>) tabs = KeepTabs(entry);
    std::vector<Ref> styles;
    for (auto& [style, record] : StylesIn<Ref>(entry)) {
        if (!RecordOf(style)) continue;
        std::swap(*RecordOf(style), record);
        styles.push_back(style);
    }
    if (isReplacement && !styles.empty()) {
        if constexpr (!kIsTypeStyle<Ref>) SetTabsOf(styles[0], tabs);
        RefreshDefaults(styles);
    }
    host->SendNotification(kNotifyTextStyleApplied, nullptr);
}

// Styles that nothing can bring back any more go for good.
template <class Ref> void Discard(ListenerRef entry) {
    const UndoHeader header = HeaderOf(entry);
    const std::span<KeptStyle<Ref>> kept = StylesIn<Ref>(entry);
    if constexpr (kIsTypeStyle<Ref>)
        for (const auto& [style, record] : kept) ForEachAttribute(record.style, host->ReleaseAttribute);
    const DocumentRecord* const document = hostGlobals->currentDocument;
    if (!document || document->document != header.document || typeModule.isQuitting) return;
    if (header.operation == kStyleDeleted && header.isInEffect) {
        ClearStyleRefs(kept[0].style);
        DisposeStyle(kept[0].style);
    }
    if (header.operation == kStylesMade && !header.isInEffect)
        for (const auto& [style, record] : kept) DisposeStyle(style);
}

void CountReferences(ListenerRef entry, const AttributeCensus& census) {
    for (const auto& [style, record] : StylesIn<TypeStyleRef>(entry)) {
        census.AddFill(record.style.fill);
        census.AddFill(record.style.frameColor);
        census.AddLineStyle(record.style.frameLineStyle);
    }
}

uint8_t UndoStyleChange(ListenerRef entry, void*, uint32_t message, void* params) {
    if (host->GetListenerDataSize(entry) < int32_t(sizeof(UndoHeader))) return 0;
    const bool isOfTypeStyles = HeaderOf(entry).isOfTypeStyles;
    switch (message) {
    case kMsgUndo:
    case kMsgRedo:
        (isOfTypeStyles ? Exchange<TypeStyleRef> : Exchange<ParagraphStyleRef>)(entry);
        return 1;
    case kMsgDropDone:
    case kMsgDropUndone:
        (isOfTypeStyles ? Discard<TypeStyleRef> : Discard<ParagraphStyleRef>)(entry);
        return 1;
    case kMsgUndoCountReferences:
        if (isOfTypeStyles) CountReferences(entry, *static_cast<const AttributeCensus*>(params));
        return 1;
    }
    return 0;
}

HandlerRef GetStyleUndoHandler() {
    if (!typeModule.styleUndoHandler) typeModule.styleUndoHandler = host->NewHandler(UndoStyleChange);
    return typeModule.styleUndoHandler;
}

// When the host doesn't take the entry, the change is made without undo.
template <class Ref> void Record(const std::vector<Ref>& styles, StyleOperation operation) {
    if (styles.empty()) return;
    const ListenerRef entry = host->AddUndoEntry(GetStyleUndoHandler(), kToolCodeTypesheet);
    if (!entry) return;
    if (host->ResizeListenerData(entry, int32_t(SizeWithoutTabs<Ref>(styles.size()))) != kNoError ||
        host->CommitUndoEntry(entry, kToolCodeTypesheet) != kNoError)
        return host->DisposeListener(entry);
    HeaderOf(entry) = {hostGlobals->currentDocument->document, operation, kIsTypeStyle<Ref>, true,
                       int32_t(styles.size())};
    for (size_t i = 0; i < styles.size(); i++) {
        auto& [style, record] = StylesIn<Ref>(entry)[i] = {styles[i], *RecordOf(styles[i])};
        if (operation == kStylesMade) record.flags |= kNamedStyleDeleted;
        if constexpr (kIsTypeStyle<Ref>) ForEachAttribute(record.style, host->RetainAttribute);
    }
    if (operation == kStylesReplaced && !kIsTypeStyle<Ref>) KeepTabs(entry);
}
} // namespace

void RecordStyleUndo(const std::vector<TypeStyleRef>& styles, StyleOperation operation) {
    Record(styles, operation);
}

void RecordStyleUndo(const std::vector<ParagraphStyleRef>& styles, StyleOperation operation) {
    Record(styles, operation);
}
