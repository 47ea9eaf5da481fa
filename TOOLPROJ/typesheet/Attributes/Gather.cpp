#include "TOOLPROJ/typesheet/Attributes/Gather.h"

#include "Core/API/LinkSuite.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"
#include "TOOLPROJ/typesheet/Attributes/Conversions.h"
#include "TOOLPROJ/typesheet/Attributes/Orientation.h"
#include "TOOLPROJ/typesheet/Module.h"
#include "TOOLPROJ/typesheet/Styles/Styles.h"

#include <algorithm>
#include <utility>

namespace {
constexpr uint32_t kAll = ~0u;
constexpr uint32_t kNotGathered = 0x2000000;
constexpr int32_t kMostObjects = 50; // more count as all different

// What the selection has in common; the character mask is of kApply...
struct Gathered : StyleDefinition {
    Gathered() : StyleDefinition{{}, {}, kAll, kAll} {}

    bool isFirst = true;
    int32_t objectCount = 0;
    bool hasTabs = false; // of its own, and they are stored
};

std::span<const uint8_t> BytesOf(const TabSet* tabs) {
    return {reinterpret_cast<const uint8_t*>(tabs), tabs ? TabSetSize(tabs->stopCount) : 0};
}

bool StoreSelectionTabs(const TabSet* tabs) {
    if (!typeModule.captureTabs) return false;
    typeModule.storedTabs.assign(BytesOf(tabs).begin(), BytesOf(tabs).end());
    return tabs;
}

void NoteFlagsOf(const TextStyle& style) {
    hostGlobals->selectedTextFlags = style.face;
    hostGlobals->selectedTextStyle = style.flags;
}

void CollectText(ObjectRef object, Gathered& all) {
    const ObjectLock<> lock(object);
    TextObjectInfo info;
    if (!host->GetTextObjectInfo(object, &info)) return;
    // Each text numbers its tab sets by itself: they are compared by what they hold.
    ParagraphFormat own;
    uint32_t ownMask = kAll;
    host->MergeObjectParagraphFormat(&info, &ownMask, &own, true);
    const TabSet* const tabs = host->GetFormatTabs(&info, &own);
    if (all.isFirst) {
        all.format = own;
        all.hasTabs = StoreSelectionTabs(tabs);
    } else if (typeModule.captureTabs && !TabsMatchStored(tabs)) {
        ownMask &= ~kParaTabs;
    }
    own.tabSet = all.format.tabSet;
    all.paragraphMask = host->MergeParagraphFormats(all.paragraphMask & ownMask, &all.format, &own);

    all.characterMask &= ~kNotGathered;
    host->MergeObjectTextStyle(&all.characterMask, &all.style, &info, std::exchange(all.isFirst, false));
}

void CollectToolText(ObjectRef object, Gathered& all) {
    TextSelectionStyleParams answer{};
    answer.object = object;
    host->SendObjectMessage(object, kMsgGetTextSelectionStyle, &answer);
    if (!answer.answered || (!answer.characterMask && !answer.paragraphMask)) return;
    if (std::exchange(all.isFirst, false)) {
        static_cast<StyleDefinition&>(all) = {answer.paragraph, answer.style, answer.paragraphMask,
                                              answer.characterMask};
        return;
    }
    if (answer.characterMask) {
        all.characterMask &= answer.characterMask;
        host->MergeTextStyles(&all.style, &all.characterMask, &answer.style);
    }
    if (answer.paragraphMask)
        all.paragraphMask = host->MergeParagraphFormats(all.paragraphMask & answer.paragraphMask, &all.format,
                                                        &answer.paragraph);
}

// False stops the walk.
bool CollectSelectionAttributes(ObjectRef object, Gathered& all) {
    const int16_t kind = host->GetObjectKind(object);
    if (kind == kObjKindText) CollectText(object, all);
    if (kind == kObjKindTool) CollectToolText(object, all);
    if (kind != kObjKindGroup) return true;
    const int32_t count = host->CountMembers(object);
    if ((all.objectCount += count) > kMostObjects) return false;
    for (int32_t i = 0; i < count; i++)
        if (!CollectSelectionAttributes(host->GetMember(object, i), all)) return false;
    return true;
}

Gathered FromObjects(TypeAttributes& attributes) {
    Gathered all;
    if (!CollectSelectionAttributes(kSelection, all) || all.isFirst)
        all.paragraphMask = all.characterMask = 0;
    if (hostGlobals->doubleByteSystem) attributes.verticalText = CountTextOrientations(kSelection);
    return all;
}

Gathered FromEditedText(TextRecord& text) {
    Gathered all;
    host->GetSelectionParagraphFormat(&text, &all.paragraphMask, &all.format);
    TextObjectInfo info;
    host->GetEditedTextInfo(&info, &text);
    if (all.paragraphMask & kParaTabs)
        all.hasTabs = StoreSelectionTabs(host->GetFormatTabs(&info, &all.format));
    all.characterMask &= ~kNotGathered;
    host->GetSelectionTextStyle(&all.characterMask, &all.style, &text);
    return all;
}

TextSelectionStyleParams AskEditor() {
    TextSelectionStyleParams answer{};
    host->SendToolEvent(kMsgGetTextSelectionStyle, &answer);
    return answer;
}

Gathered FromEditorOrDefaults(TypeAttributes& attributes) {
    Gathered all;
    if (const TextSelectionStyleParams answer = AskEditor(); answer.answered) {
        attributes.styleValid = 0;
        static_cast<StyleDefinition&>(all) = {answer.paragraph, answer.style, answer.paragraphMask,
                                              answer.characterMask};
        return all;
    }
    if (!host->GetCurrentParagraphFormat(&all.format)) all.paragraphMask = 0;
    host->LockCurrentTabData();
    const Block<TabSet> tabs = host->GetCurrentTabData();
    const bool hasTabs = all.format.tabSet && tabs && host->GetBlockSize(tabs) >= int32_t(sizeof(TabSet));
    all.hasTabs = StoreSelectionTabs(hasTabs ? static_cast<const TabSet*>(tabs) : nullptr);
    host->UnlockCurrentTabData();
    host->GetCurrentTextStyle(&all.style);
    NoteFlagsOf(all.style);
    return all;
}

Gathered FromStyles(const TypeAttributes& attributes) {
    Gathered all;
    all.paragraphMask = all.characterMask = 0;
    if (const auto* record = RecordOf(attributes.paragraphStyle);
        record && attributes.styleValid & kParagraphSide) {
        all.paragraphMask = kAll;
        all.format = record->format;
        all.format.style = attributes.paragraphStyle;
        all.format.styleMask = kAll;
        all.hasTabs = StoreSelectionTabs(TabsOf(attributes.paragraphStyle));
    }
    if (const auto* record = RecordOf(attributes.typeStyle); record && attributes.styleValid & kTypeSide) {
        all.characterMask = kAll;
        all.style = record->style;
        all.style.typeStyle = attributes.typeStyle;
        all.style.typeStyleMask = kAll;
        NoteFlagsOf(all.style);
    }
    return all;
}

// Of the edited text, or else of the first selected object.
bool GetFirstTextInfo(TextObjectInfo& info) {
    if (TextRecord* text = EditedText()) return host->GetEditedTextInfo(&info, text), true;
    if (!HasSelectedObjects()) return false;
    const ObjectRef first = host->GetMember(kSelection, 0);
    return host->GetObjectKind(first) == kObjKindText && host->GetTextObjectInfo(first, &info);
}

void ReadDropCapSizes(TypeAttributes& attributes) {
    TextObjectInfo info;
    if (!GetFirstTextInfo(info) || info.runs->runCount < 2) return;
    attributes.dropCapSize = host->ConvertFixedToDouble(info.styles[info.runs->runs[0].style].Size());
    attributes.bodySize = host->ConvertFixedToDouble(info.styles[info.runs->runs[1].style].Size());
}

void ReadParagraphSide(TypeAttributes& attributes, const Gathered& all) {
    // What is mixed holds the first paragraph's value, which the first line's indent is counted from.
    for (const auto& conversion : ParagraphConversions()) {
        if (all.paragraphMask) conversion.read(attributes, all.format);
        if (all.paragraphMask & conversion.mask) attributes.SetValid(conversion.bits);
    }
    attributes.tabsValid = (all.paragraphMask & kParaTabs) != 0;
    attributes.tabsSet = attributes.tabsValid && all.hasTabs;

    const bool isUniform = all.paragraphMask & kParaStyle, hasStyle = isUniform && IsLive(all.format.style);
    if (isUniform) attributes.styleValid |= kParagraphSide;
    attributes.paragraphStyle = hasStyle ? all.format.style : ParagraphStyleRef{};
    attributes.paragraphStyleInherited = hasStyle ? all.format.styleMask : 0;
}

// As kChar... The host has noted all faces and flags that occur, and left in the style those that all have.
uint32_t UniformCharacterAttributes(const Gathered& all) {
    if (!all.characterMask) return 0;
    const uint32_t faces = ~uint32_t(hostGlobals->selectedTextFlags ^ all.style.face);
    const uint32_t flags = ~(hostGlobals->selectedTextStyle ^ all.style.flags);
    uint32_t mask = (all.characterMask & kCharShared) | (faces << kFaceShift & kCharFaces) |
                    (flags << kLockShift & kCharLocks);
    if ((flags & kCaseFlags) == kCaseFlags) mask |= kCharCase;
    if (all.characterMask & (kApplyFrameColor | kApplyFrameLine)) mask |= kCharFrame;
    return mask;
}

void ReadCharacterSide(TypeAttributes& attributes, Gathered all) {
    if (!(all.characterMask & kApplyFrameColor)) all.style.frameColor = {};
    if (!(all.characterMask & kApplyFrameLine)) all.style.frameLineStyle = {};
    const uint32_t uniform = UniformCharacterAttributes(all);
    const uint32_t read = uniform | (all.characterMask ? kCharFaces | kCharLocks | kCharCase : 0);
    for (const auto& conversion : CharacterConversions()) {
        if (read & conversion.mask) conversion.read(attributes, all.style);
        if (uniform & conversion.mask) attributes.SetValid(conversion.bits);
    }
    const bool isUniform = uniform & kCharTypeStyle, hasStyle = isUniform && IsLive(all.style.typeStyle);
    if (isUniform) attributes.styleValid |= kTypeSide;
    attributes.typeStyle = hasStyle ? all.style.typeStyle : TypeStyleRef{};
    attributes.typeStyleInherited = hasStyle ? all.style.typeStyleMask : 0;
}

void ReadLinkTexts(TypeAttributes& attributes, const Gathered& all) {
    auto& [first, second] = typeModule.linkTexts;
    for (AnyBlock& text : typeModule.linkTexts) host->DisposeBlock(std::exchange(text, nullptr));
    if (!all.characterMask || !(all.style.flags & kTextLinkStyle) || all.style.linkId <= 0) return;
    const AcquiredSuite<UrlEngineSuite> links(kUrlEngineSuite);
    if (!links || links->GetLinkTexts(all.style.linkId, &first, &second) != 0) return;
    attributes.linkText1 = first;
    attributes.linkText2 = second;
}
} // namespace

bool SelectionHasText() {
    const auto isText = [](ObjectRef object, void*) -> int32_t {
        if (host->GetObjectKind(object) != kObjKindTool) return host->GetObjectKind(object) == kObjKindText;
        TextSelectionStyleParams answer{};
        answer.object = object;
        host->SendObjectMessage(object, kMsgGetTextSelectionStyle, &answer);
        return answer.answered;
    };
    return HasSelectedObjects() && host->ForEachNestedObject(kSelection, isText, nullptr);
}

void GatherTypeAttributes(TypeAttributes& attributes, bool fromStyles) {
    attributes.ClearChangesAndReferences();
    if (!hostGlobals->currentView) return;
    for (const auto word : TypeAttributes::kValid) attributes.*word = 0;
    attributes.leadingExtra = attributes.dropCapSize = attributes.bodySize = 0;
    hostGlobals->selectedTextFlags = 0;
    hostGlobals->selectedTextStyle = 0;

    const Gathered all = fromStyles           ? FromStyles(attributes)
                         : EditedText()       ? FromEditedText(*EditedText())
                         : SelectionHasText() ? FromObjects(attributes)
                                              : FromEditorOrDefaults(attributes);
    ReadParagraphSide(attributes, all);
    ReadCharacterSide(attributes, all);
    if (fromStyles) return;
    if (all.paragraphMask & kParaDropCaps && all.format.dropCaps) ReadDropCapSizes(attributes);
    ReadLinkTexts(attributes, all);
}

bool IsTextSelected() {
    return EditedText() || SelectionHasText() || AskEditor().answered;
}

static GatheringPlace PresentPlace() {
    const TextRecord* const text = EditedText();
    return text ? GatheringPlace{host->GetEditStamp(), EditedObject(), text->selectionStart,
                                 text->selectionEnd}
                : GatheringPlace{host->GetEditStamp(), kNoObject};
}

bool AreAttributesOutdated() {
    return typeModule.gatheredAt != PresentPlace();
}

TypeAttributes& GatherCurrentAttributes() {
    const ReplacedValue captures(typeModule.captureTabs, true);
    TypeAttributes attributes = GetCurrentTypeAttributes();
    attributes.styleValid = 0;
    GatherTypeAttributes(attributes, false);
    typeModule.gatheredAt = PresentPlace();
    return GetCurrentTypeAttributes() = attributes;
}

std::span<const uint8_t> GetStoredTabs() {
    return typeModule.storedTabs;
}

bool TabsMatchStored(const TabSet* tabs) {
    return std::ranges::equal(BytesOf(tabs), typeModule.storedTabs);
}

double LeadingFromLine(TypeAttributes& attributes) {
    attributes.leadingExtra = 0;
    TextObjectInfo info;
    if (!GetFirstTextInfo(info) || info.lineCount < 1) return attributes.size * kUsualLeading;
    TextRecord* const text = EditedText();
    const TextLineRecord& line =
        info.lines[text ? host->FindLineOfPosition(text, text->selectionStart, 0) : 0];
    if (line.height > 0) attributes.leadingExtra = -100.0 * line.ascent / line.height;
    return host->ConvertFixedToDouble(line.height);
}
