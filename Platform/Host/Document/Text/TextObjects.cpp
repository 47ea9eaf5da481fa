// What modules learn about the texts of objects, and what they set for whole texts.
#include "Core/API/TextEvents.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Text/Chains.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Paragraphs.h"
#include "Platform/Host/Document/Text/Storage.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Document/Text/TextUndo.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Host/Ground/Unbuilt.h"

#include <algorithm>
#include <utility>

namespace {
constexpr int16_t kTextKind = 2;

// The records behind the pointers that GetTextObjectInfo gave out: of locked objects, and of those that were
// asked about last.
struct InformedTexts {
    static constexpr size_t kKept = 32;
    struct Text {
        ObjectRef object;
        OwnedRecord record;
    };
    std::vector<Text> texts;

    void Keep(ObjectRef object, OwnedRecord record) {
        std::erase_if(texts, [&](const Text& text) { return text.object == object; });
        texts.push_back({object, std::move(record)});
        if (texts.size() <= kKept) return;
        const auto isLocked = [](const Text& text) {
            const Object* found = FindObject(text.object);
            return found && found->locks > 0;
        };
        const auto oldest = std::ranges::find_if_not(texts, isLocked);
        if (oldest != texts.end() - 1) texts.erase(oldest);
    }
};
} // namespace

uint8_t IsTextObject(ObjectRef object) {
    return GetObjectKind(object) % 100 == kTextKind;
}

static uint8_t IsSpecialTextObject(ObjectRef) {
    return 0;
}

void GetEditedTextInfo(TextObjectInfo* info, TextRecord* text) {
    text = GivenOrEdited(text);
    *info = {};
    if (!text) return;
    info->characters = text->characters;
    info->length = text->length;
    info->runs = text->runs;
    info->styles = text->styles;
    info->paragraphs = text->paragraphs;
    info->defaultTabs = text->defaultTabs;
    info->lines = text->lines;
    info->lineStarts = text->lineStarts;
    info->lineCount = int16_t(std::min<int32_t>(text->lineCount, INT16_MAX));
    info->paragraphFormat = text->paragraphFormat;
    info->extension =
        text->flags & kTextHasExtension ? static_cast<TextExtension*>(text->extension) : nullptr;
    info->flags = text->flags;
    info->frame = text->frame;
}

static int16_t GetTextObjectInfo(ObjectRef object, TextObjectInfo* info) {
    *info = {};
    OwnedRecord text = RecordOf(object);
    if (!text) return 0;
    RelayoutScratchText(text.get());
    GetEditedTextInfo(info, text.get());
    info->frameRecord = FrameRecordOf(object);
    State<InformedTexts>().Keep(object, std::move(text));
    return 1;
}

void SetTextObjectFill(ObjectRef object, AttributeRef fill) {
    KeepTextOfChange(object);
    StyleText(object, [&](TextRecord& text) {
        TextStyle style{};
        style.fill = fill;
        SetTextStyle(kCharFill, &style, 0, &text);
    });
}

// What is typed takes after the characters beside it, so that only a text without any has a fill for that.
static void SetTextObjectTypingFill(ObjectRef object, AttributeRef fill) {
    if (const CurrentText text(object); text && text->length == 0) SetTextObjectFill(object, fill);
}

void SetTextPenInk(ObjectRef object, AttributeRef ink) {
    KeepTextOfChange(object);
    StyleText(object, [&](TextRecord& text) {
        TextStyle style{};
        style.frameColor = ink;
        SetTextStyle(kApplyFrameColor, &style, 0, &text);
    });
}

void SetLetterPenOf(ObjectRef object, AttributeRef ink) {
    KeepTextOfChange(object);
    StyleText(object, [&](TextRecord& text) { SetLetterPen(text, ink); });
}

static void SetTextObjectFrame(ObjectRef object, const FixedRect* frame) {
    const CurrentText text(object);
    if (!text) return;
    SetFrame(*text, *frame);
    RelayoutText(&*text);
    StoreText(*text, object);
}

static void ChangeFrame(ObjectRef object, const TextFrameRecord& frame) {
    FixedRect outside;
    GetObjectLocalBounds(object, &outside);
    const CurrentText text(object);
    if (!text) return;
    SetFrame(*text, {outside.top + frame.top, outside.left + frame.left, outside.bottom - frame.bottom,
                     outside.right - frame.right});
    RelayoutText(&*text);
    StoreText(*text, object, frame);
}

static void SetTextInsets(ObjectRef object, Fixed left, Fixed right, Fixed top, Fixed bottom) {
    ChangeFrame(object, {1, left, right, top, bottom, FrameRecordOf(object).shape});
    ReportNewInsets(object);
}

static void SetTextFrameShape(ObjectRef object, int16_t shape) {
    TextFrameRecord frame = FrameRecordOf(object);
    frame.hasInsets = 1;
    frame.shape = shape;
    ChangeFrame(object, frame);
}

int16_t GetTextWrapState(ObjectRef object) {
    const CurrentText text(object);
    if (!text) return kWrapStateNone;
    const int kind = text->flags & kTextHasExtension ? text->extension->kind & ~kTextFlows : 0;
    if (kind >= kTextSlanted) return kWrapStateSlanted;
    if (text->flags & kTextInsideShape) return kWrapStateInside;
    const bool hasLink = WrapLinkOf(object) != kNoLink;
    return kind == kTextWrapShape || hasLink ? kWrapStateAround : kWrapStateNone;
}

// Above 1 the text has a shape of its own to lie in.
static int16_t GetTextWrapInfo(ObjectRef object, int16_t* kind) {
    const bool isText = IsTextObject(object);
    *kind = isText ? FrameRecordOf(object).shape : int16_t(0);
    return isText;
}

TextFlowLinks* GetTextFlowRecord(TextExtension* extension) {
    if (!extension || !(extension->kind & kTextFlows)) return nullptr;
    const int32_t size = GetBlockSize(AnyBlock::At(extension));
    const size_t offset = FlowLinksOffset(*extension);
    if (size < int32_t(offset + sizeof(TextFlowLinks))) return nullptr;
    return reinterpret_cast<TextFlowLinks*>(reinterpret_cast<char*>(extension) + offset);
}

uint8_t IsFlowedText(TextRecord* text) {
    text = GivenOrEdited(text);
    return text && text->flags & kTextHasExtension && GetTextFlowRecord(text->extension);
}

void BuildTextObjects(TextProcs& procs) {
    procs.IsTextObject = IsTextObject;
    procs.IsSpecialTextObject = IsSpecialTextObject;
    procs.GetTextObjectInfo = GetTextObjectInfo;
    procs.GetEditedTextInfo = GetEditedTextInfo;
    procs.SetTextObjectFill = SetTextObjectFill;
    procs.SetTextObjectTypingFill = SetTextObjectTypingFill;
    procs.SetTextPenInk = SetTextPenInk;
    procs.SetTextObjectFrame = SetTextObjectFrame;
    procs.SetTextInsets = SetTextInsets;
    procs.SetTextFrameShape = SetTextFrameShape;
    procs.GetTextWrapState = GetTextWrapState;
    procs.SetTextWrapState = [](ObjectRef, int16_t) { ScheduleRepelUpdate(); };
    // Readers of old documents pass these on; no text here looks different for them.
    DoesNothing(procs.SetTextObjectFlag);
    DoesNothing(procs.SetTextObjectSetting);
    procs.GetTextWrapInfo = GetTextWrapInfo;
    procs.GetTextFlowRecord = GetTextFlowRecord;
    procs.IsFlowedText = IsFlowedText;
}
