// The document's named type styles and paragraph styles.
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Paragraphs.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Unbuilt.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <memory>

namespace {
// Records stay in place as long as the style is there; a reference counts the styles ever made.
template <class Record, class Ref> struct StyleList {
    struct Entry {
        Ref reference;
        Record record;
        Block<TabSet> tabs;
        ~Entry() { DisposeBlock(tabs); }
    };
    std::vector<std::unique_ptr<Entry>> entries;
    int32_t made = 0;

    Entry* Find(Ref reference) const {
        for (const auto& entry : entries)
            if (entry->reference == reference) return entry.get();
        return nullptr;
    }
    Ref Make() {
        entries.push_back(std::make_unique<Entry>());
        entries.back()->reference = {++made};
        return entries.back()->reference;
    }
    void Remove(Ref reference) {
        std::erase_if(entries, [&](const auto& entry) { return entry->reference == reference; });
    }
    Ref First() const { return entries.empty() ? Ref{} : entries.front()->reference; }
    Ref Next(Ref reference) const {
        for (size_t i = 0; i + 1 < entries.size(); i++)
            if (entries[i]->reference == reference) return entries[i + 1]->reference;
        return {};
    }
};
using TypeStyleList = StyleList<TypeStyleRecord, TypeStyleRef>;
using ParagraphStyleList = StyleList<ParagraphStyleRecord, ParagraphStyleRef>;

template <class List> struct ByDocument { std::map<int32_t, List> lists; };
template <class List> List& OfDocument() {
    const DocumentRecord* document = hostGlobals->currentDocument;
    return State<ByDocument<List>>().lists[document ? document->document.value : 0];
}
TypeStyleList& TypeStyles() {
    return OfDocument<TypeStyleList>();
}
ParagraphStyleList& ParagraphStyles() {
    return OfDocument<ParagraphStyleList>();
}
} // namespace

TypeStyleRef NewStyle() {
    const TypeStyleRef style = TypeStyles().Make();
    GetCurrentTextStyle(&TypeStyles().Find(style)->record.style);
    return style;
}
void DisposeTypeStyle(TypeStyleRef style) {
    TypeStyles().Remove(style);
}

static int32_t CountStyles() {
    return int32_t(TypeStyles().entries.size());
}

TypeStyleRef GetFirstStyle() {
    return TypeStyles().First();
}
TypeStyleRef GetNextStyle(TypeStyleRef style) {
    return TypeStyles().Next(style);
}
TypeStyleRecord* GetStyleRecord(TypeStyleRef style) {
    auto* entry = TypeStyles().Find(style);
    return entry ? &entry->record : nullptr;
}

ParagraphStyleRef NewParagraphStyle() {
    const ParagraphStyleRef style = ParagraphStyles().Make();
    ParagraphStyles().Find(style)->record.format = DefaultFormat();
    return style;
}
void DisposeParagraphStyle(ParagraphStyleRef style) {
    ParagraphStyles().Remove(style);
}
ParagraphStyleRef GetFirstParagraphStyle() {
    return ParagraphStyles().First();
}
ParagraphStyleRef GetNextParagraphStyle(ParagraphStyleRef style) {
    return ParagraphStyles().Next(style);
}
ParagraphStyleRecord* GetParagraphStyleRecord(ParagraphStyleRef style) {
    auto* entry = ParagraphStyles().Find(style);
    return entry ? &entry->record : nullptr;
}

TabSet* GetParagraphTabs(ParagraphStyleRef style) {
    const auto* entry = ParagraphStyles().Find(style);
    return entry ? static_cast<TabSet*>(entry->tabs) : nullptr;
}
int32_t GetParagraphTabsSize(ParagraphStyleRef style) {
    const auto* entry = ParagraphStyles().Find(style);
    return entry && entry->tabs ? GetBlockSize(entry->tabs) : 0;
}
Status SetParagraphTabsSize(ParagraphStyleRef style, int32_t size) {
    auto* entry = ParagraphStyles().Find(style);
    return entry && Resize(entry->tabs, size) ? kNoError : kOutOfMemory;
}

void BuildNamedStyles(TypeStyleProcs& procs) {
    procs.NewStyle = NewStyle;
    DoesNothing(procs.PrepareNewStyle);
    DoesNothing(procs.FinishNewStyle);
    procs.DisposeTypeStyle = DisposeTypeStyle;
    procs.CountStyles = CountStyles;
    procs.GetFirstStyle = GetFirstStyle;
    procs.GetNextStyle = GetNextStyle;
    procs.GetStyleRecord = GetStyleRecord;
    procs.NewParagraphStyle = NewParagraphStyle;
    procs.DisposeParagraphStyle = DisposeParagraphStyle;
    procs.GetFirstParagraphStyle = GetFirstParagraphStyle;
    procs.GetNextParagraphStyle = GetNextParagraphStyle;
    procs.GetParagraphStyleRecord = GetParagraphStyleRecord;
    procs.GetParagraphTabs = GetParagraphTabs;
    procs.GetParagraphTabsSize = GetParagraphTabsSize;
    procs.SetParagraphTabsSize = SetParagraphTabsSize;
}
