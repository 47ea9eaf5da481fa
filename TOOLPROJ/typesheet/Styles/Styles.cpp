#include "TOOLPROJ/typesheet/Styles/Styles.h"

#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/typesheet/Attributes/Gather.h"
#include "TOOLPROJ/typesheet/Module.h"

namespace {
template <class Ref> std::vector<Ref> LiveStyles(Ref first, Ref (*next)(Ref)) {
    std::vector<Ref> styles;
    for (Ref style = first; style; style = next(style))
        if (IsLive(style)) styles.push_back(style);
    return styles;
}

template <class Ref> Ref FindByName(const std::string& name) {
    for (const Ref style : StylesLike(Ref{}))
        if (NameOf(style) == name) return style;
    return {};
}

void KeepTypeSide(TypeAttributes& attributes, const TypeAttributes& former) {
    attributes.charValid = former.charValid;
    attributes.typeStyle = former.typeStyle;
    attributes.typeStyleInherited = former.typeStyleInherited;
    attributes.fill = former.fill;
    attributes.frameColor = former.frameColor;
    attributes.frameLineStyle = former.frameLineStyle;
}

void KeepParagraphSide(TypeAttributes& attributes, const TypeAttributes& former) {
    for (const auto word : std::span(TypeAttributes::kValid).subspan(1)) attributes.*word = former.*word;
    attributes.paragraphStyle = former.paragraphStyle;
    attributes.paragraphStyleInherited = former.paragraphStyleInherited;
    attributes.tabsSet = former.tabsSet;
    attributes.tabsValid = former.tabsValid;
}
} // namespace

TypeStyleRecord* RecordOf(TypeStyleRef style) {
    return style ? host->GetStyleRecord(style) : nullptr;
}

ParagraphStyleRecord* RecordOf(ParagraphStyleRef style) {
    return style ? host->GetParagraphStyleRecord(style) : nullptr;
}

const TabSet* TabsOf(ParagraphStyleRef style) {
    const bool hasTabs = RecordOf(style) && RecordOf(style)->format.tabSet &&
                         host->GetParagraphTabsSize(style) >= int32_t(sizeof(TabSet));
    return hasTabs ? host->GetParagraphTabs(style) : nullptr;
}

void SetTabsOf(ParagraphStyleRef style, std::span<const uint8_t> tabs) {
    const bool hasTabs = host->SetParagraphTabsSize(style, int32_t(tabs.size())) == kNoError && !tabs.empty();
    if (hasTabs) host->MoveBytes(tabs.data(), host->GetParagraphTabs(style), int64_t(tabs.size()));
    RecordOf(style)->format.tabSet = hasTabs;
}

std::vector<TypeStyleRef> TypeStyles() {
    return LiveStyles(host->GetFirstStyle(), host->GetNextStyle);
}

std::vector<ParagraphStyleRef> ParagraphStyles() {
    return LiveStyles(host->GetFirstParagraphStyle(), host->GetNextParagraphStyle);
}

TypeStyleRef FindTypeStyleByName(const std::string& name) {
    return FindByName<TypeStyleRef>(name);
}

ParagraphStyleRef FindParagraphStyleByName(const std::string& name) {
    return FindByName<ParagraphStyleRef>(name);
}

uint32_t& OwnMaskOf(TypeStyleRef style) {
    return RecordOf(style)->style.typeStyleMask;
}

uint32_t& OwnMaskOf(ParagraphStyleRef style) {
    return RecordOf(style)->format.styleMask;
}

void UpdateOwnMask(TypeStyleRef style) {
    const TypeStyleRecord &record = *RecordOf(style), *base = RecordOf(record.basedOn);
    OwnMaskOf(style) = base ? DiffTextStyles(record.style, base->style) : kDefinesAll;
}

void UpdateOwnMask(ParagraphStyleRef style) {
    const ParagraphStyleRecord &record = *RecordOf(style), *base = RecordOf(record.basedOn);
    OwnMaskOf(style) =
        base ? host->CompareParagraphFormats(&record.format, &base->format) & ~kParaStyle : kDefinesAll;
}

// Which styles the two follow is no difference of their looks.
uint32_t DiffTextStyles(const TextStyle& first, const TextStyle& second) {
    return host->CompareTextStyles(&first, &second) & ~kCharTypeStyle;
}

void ForEachAttribute(const TextStyle& style, void (*visit)(AttributeRef)) {
    for (const AttributeRef attribute : {style.fill, style.frameColor, style.frameLineStyle})
        visit(attribute);
}

void AssignHeldStyle(TextStyle& held, const TextStyle& style) {
    ForEachAttribute(style, host->RetainAttribute);
    ForEachAttribute(held, host->ReleaseAttribute);
    held = style;
}

void DisposeStyle(TypeStyleRef style) {
    if (RecordOf(style)) ForEachAttribute(RecordOf(style)->style, host->ReleaseAttribute);
    host->DisposeTypeStyle(style);
}

void DisposeStyle(ParagraphStyleRef style) {
    host->DisposeParagraphStyle(style);
}

void ChooseStyles(TypeAttributes& attributes, ParagraphStyleRef paragraphStyle, TypeStyleRef typeStyle,
                  bool both) {
    const TypeAttributes former = attributes;
    const auto given = int16_t((typeStyle ? kTypeSide : 0) | (paragraphStyle ? kParagraphSide : 0));
    attributes.typeStyle = typeStyle;
    attributes.paragraphStyle = paragraphStyle;
    attributes.styleValid = given;
    if (given) {
        const ReplacedValue captures(typeModule.captureTabs, bool(paragraphStyle));
        GatherTypeAttributes(attributes, true);
        if (!both && !typeStyle) KeepTypeSide(attributes, former);
        if (!both && !paragraphStyle) KeepParagraphSide(attributes, former);
    }
    const int16_t chosen = both || !given ? kBothSides : given;
    attributes.styleValid = int16_t(former.styleValid | chosen);
    attributes.styleChanged |= chosen;
}

bool TabsDifferFromStyle(const TypeAttributes& attributes) {
    if (!attributes.paragraphStyle) return true;
    const TabSet* const tabs = TabsOf(attributes.paragraphStyle);
    return tabs && (!attributes.tabsSet || !TabsMatchStored(tabs));
}
