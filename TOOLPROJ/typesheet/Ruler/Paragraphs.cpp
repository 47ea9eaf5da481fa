#include "TOOLPROJ/typesheet/Ruler/Paragraphs.h"

#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/typesheet/Attributes/Targets.h"
#include "TOOLPROJ/typesheet/Module.h"
#include "TOOLPROJ/typesheet/Texts.h"

#include <algorithm>

namespace {
constexpr struct {
    uint32_t mask;
    Fixed ParagraphFormat::*field;
} kIndents[] = {{},
                {kParaFirstIndent, &ParagraphFormat::firstIndent},
                {kParaLeftIndent, &ParagraphFormat::leftIndent},
                {kParaRightIndent, &ParagraphFormat::rightIndent}};

std::optional<ParagraphRuler> RulerOf(TextRecord& text) {
    const OwnedBlock<int32_t> references(host->GetSelectionTabSetRefs(&text));
    if (references.Size() == 0) return {};
    uint32_t uniform = ~0u;
    ParagraphFormat format;
    host->GetSelectionParagraphFormat(&text, &uniform, &format);
    ParagraphRuler ruler{};
    for (const Indent indent : {kFirstLineIndent, kLeftIndent, kRightIndent}) {
        ruler.indents[indent] = format.*kIndents[indent].field;
        ruler.isMixed[indent] = !(uniform & kIndents[indent].mask);
    }
    TextObjectInfo info;
    host->GetEditedTextInfo(&info, &text);
    for (size_t i = 0; i < size_t(references.Size()) / sizeof(int32_t); i++) {
        format.tabSet = references[i];
        const TabSet* const tabs = host->GetFormatTabs(&info, &format);
        ruler.tabs.push_back(tabs ? Tabs(*tabs) : Tabs());
    }
    return ruler;
}

void NotifyTextStyleApplied() {
    const ReplacedValue notifying(typeModule.notifyingStyleChange, true);
    host->SendNotification(kNotifyTextStyleApplied, nullptr);
}

void Append(std::vector<uint8_t>& bytes, int32_t number) {
    const auto* const first = reinterpret_cast<const uint8_t*>(&number);
    bytes.insert(bytes.end(), first, first + sizeof number);
}

// `action` names what failed.
void Apply(const std::vector<Tabs>& tabs, TextNumber action) {
    TextRecord* const text = EditedText();
    if (!text) return;
    const OwnedBlock<int32_t> references(host->GetSelectionTabSetRefs(text));
    if (size_t(references.Size()) != tabs.size() * sizeof(int32_t))
        return host->ReportError(kOutOfMemory, LoadResString(action), nullptr);
    std::vector<uint8_t> batch;
    Append(batch, int32_t(tabs.size()));
    for (size_t i = 0; i < tabs.size(); i++) {
        const std::vector<uint8_t> set = tabs[i].Bytes();
        Append(batch, references[i]);
        Append(batch, int32_t(set.size()));
        batch.insert(batch.end(), set.begin(), set.end());
    }
    host->ReplaceParagraphTabSets(text, reinterpret_cast<const TabSetBatch*>(batch.data()));
}
} // namespace

ObjectRef FindRulerTextObject() {
    if (EditedText()) return EditedObject();
    if (!HasSelectedObjects() || host->CountMembers(kSelection) != 1) return kNoObject;
    const ObjectRef object = host->GetMember(kSelection, 0);
    return host->GetObjectKind(object) == kObjKindText ? object : kNoObject;
}

// Looking at a selected object doesn't begin to edit it.
std::optional<ParagraphRuler> ReadParagraphRuler() {
    if (EditedText()) return RulerOf(*EditedText());
    const ObjectRef object = FindRulerTextObject();
    TextRecord* const text = object == kNoObject ? nullptr : host->NewTextRecord({});
    if (!text) return {};
    const OnExit dispose([&] { host->DisposeTextRecord(text); });
    if (host->LoadTextObject(object, text) != object) return {};
    host->SetTextSelection(0, text->length, text);
    return RulerOf(*text);
}

bool MayChangeRulerText() {
    const ObjectRef text = FindRulerTextObject();
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    const bool isLayerLocked = !pages.IsLayerEditable(pages.GetObjectLayer(text));
    if (!isLayerLocked && !host->IsObjectEditLocked(text)) return true;
    host->ShowAlert(LoadResString(isLayerLocked ? kHostTextLayerLocked : kHostTextObjectLocked),
                    LoadResString(kHostTextLockedButton), "", "");
    return false;
}

RulerTextEdit::RulerTextEdit() {
    const ObjectRef object = FindRulerTextObject();
    if (!EditedText() && object != kNoObject && host->InsertObject(object) == 0 && EditedText())
        host->SetTextSelection(0, EditedText()->length, EditedText());
    host->PrepareFlowChange();
}

RulerTextEdit::~RulerTextEdit() {
    LayOutEditedText();
    host->RefreshDocumentViews(1);
    NotifyTextStyleApplied();
}

void ApplyIndent(Indent which, Fixed value) {
    ParagraphFormat format{};
    format.*kIndents[which].field = value;
    if (EditedText()) host->ApplyParagraphFormat(EditedText(), kIndents[which].mask, &format);
}

StopNumber AddTabStop(std::vector<Tabs> tabs, const TabStop& stop) {
    StopNumber added{tabs.size() - 1};
    for (Tabs& paragraph : tabs) {
        if (tabs.size() > 1) paragraph.RemoveAt(stop.position);
        added.number = paragraph.Insert(stop);
    }
    Apply(tabs, kHostTextAddingTabs);
    return added;
}

void ChangeTabStopInParagraphs(std::vector<Tabs> tabs, StopNumber which, std::optional<TabStop> changed) {
    const Fixed position = which.In(tabs).position;
    for (Tabs& paragraph : tabs) {
        if (&paragraph == &tabs[which.paragraph])
            paragraph.stops.erase(paragraph.stops.begin() + which.number - 1);
        else
            paragraph.RemoveAt(position);
        if (changed) paragraph.Insert(*changed);
    }
    ApplyTabs(tabs);
}

void SetDefaultTabInterval(std::vector<Tabs> tabs, Fixed interval) {
    const Tabs first = tabs[0];
    for (Tabs& paragraph : tabs)
        if (paragraph == first) paragraph.defaultInterval = interval;
    ApplyTabs(tabs);
}

void ApplyTabs(const std::vector<Tabs>& tabs) {
    Apply(tabs, kHostTextChangingTabs);
}
