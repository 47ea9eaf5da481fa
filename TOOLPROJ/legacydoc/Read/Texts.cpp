// Text objects, their chains, and the document's named styles.
#include "Core/API/TextFlow.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/legacydoc/Read/Reader.h"
#include "TOOLPROJ/legacydoc/Read/TextData.h"

#include <algorithm>
#include <cmath>
#include <unordered_set>
#include <utility>

namespace {
constexpr OwnerCode kOwnerTextFlow = FourCC("TexU");

int16_t FontNumberFromTable(const LegacyDocState& state, int16_t index) {
    FieldReader entry = state.GetTableEntry(kFontTable, kFontEntrySize, std::max<int16_t>(index, 1));
    return FontNumberOf(CountedText(entry.At(kFontNameOffset).Take(kFontEntrySize - kFontNameOffset)));
}

// Without its fill.
TextStyle StyleFromLegacy(const LegacyDocState& state, const LegacyStyle& legacy, bool isOlder) {
    constexpr uint16_t kUnscaled = 0x4000;
    TextStyle style = legacy.style;
    style.font = FontNumberFromTable(state, style.font);
    if (isOlder) {
        style.applied = 0;
        style.scaleH = style.scaleV = style.scaleHDenominator = style.scaleVDenominator = kUnscaled;
    }
    return style;
}

// Above 0 when the lines here take less than they did in the file, below 0 when they take more.
int64_t LineDifference(const TextRecord& record, const std::vector<int32_t>& starts) {
    constexpr int32_t kLinesCompared = 10;
    const auto count = int32_t(starts.size());
    for (int32_t i = 0; i < std::min(count, kLinesCompared); ++i)
        if (const int64_t difference =
                int64_t(starts[size_t(i)]) - record.lineStarts[std::min(i, record.lineCount)])
            return difference;
    return record.lineCount - count;
}

// Fonts differ from machine to machine: letters are spaced until the lines break as they did, and the lines
// until they are as high together, each in proportion to its letters. Letters that only drift apart without
// that, as where the lines once ran round something, keep their own spacing.
void FitTextLayout(TextRecord& record, const LegacyText& text) {
    constexpr int kMostRounds = 60;
    if (text.lineStarts.empty()) return;
    const ReplacedValue keptFrame(record.fitsWidth, 0);
    host->RelayoutText(&record);
    const auto styles = [&] { return std::span(&record.styles[0], size_t(record.runs->styleCount)); };
    std::vector<Fixed> ownKernings;
    for (const TextStyle& style : styles()) ownKernings.push_back(style.kerning);
    int drift = 0;
    for (int round = 0; round < kMostRounds; ++round) {
        const int64_t difference = LineDifference(record, text.lineStarts);
        if (difference == 0) break;
        drift += difference < 0 ? 1 : -1;
        for (TextStyle& style : styles()) {
            const int64_t step = (difference < 0 ? 1 : -1) * int64_t(style.Size() / 256);
            if (style.useCount)
                style.kerning = Fixed(std::clamp<int64_t>(style.kerning + step, INT32_MIN, INT32_MAX));
        }
        host->RelayoutText(&record);
    }
    if (std::abs(drift) == kMostRounds && LineDifference(record, text.lineStarts) != 0) {
        for (size_t i = 0; i < ownKernings.size(); ++i) styles()[i].kerning = ownKernings[i];
        host->RelayoutText(&record);
    }
    if (record.lineCount != text.ruler.lineCount || text.height <= 0 || text.paragraphs) return;
    int64_t height = 0;
    for (int32_t i = 0; i < record.lineCount; ++i) height += record.lines[i].height;
    if (height == text.height || height <= 0) return;
    const Fixed leading = host->ConvertDoubleToFixed(double(text.height) / double(height));
    for (int32_t i = 0; i < record.paragraphs->formatCount; ++i)
        record.paragraphs->formats[i].scaledLeading = leading;
    host->RelayoutText(&record);
}

bool StoreText(const Reader& reader, const ObjectRecord& record, const LegacyText& text, ObjectRef object) {
    std::vector<TextStyle> styles;
    std::vector<OwnedAttribute> fills; // until the text holds them
    for (const LegacyStyle& legacy : text.styles) {
        TextStyle& style = styles.emplace_back(StyleFromLegacy(reader.state, legacy, text.IsOlder()));
        const ColorSpec color =
            ToColor(record.patternMode == kModeInverseText ? record.fillColor : legacy.color);
        if (text.IsOlder())
            style.fill = host->GetCurrentTextFill();
        else if (style.useCount)
            style.fill = host->NewFill(kFillColor, &color, sizeof color, nullptr);
        fills.emplace_back(style.fill);
        if (text.paragraphs && styles.size() <= text.paragraphs->ofStyles.size())
            style.paragraphFormat = text.paragraphs->ofStyles[styles.size() - 1];
    }
    const bool fitsWidth = record.second != 0;
    const std::string characters = reader.state.Characters({text.characters.begin(), text.characters.end()});
    const FieldWriter data = BuildHostText(text, characters, styles, fitsWidth);
    if (host->SetObjectPrivateData(object, data.Written().data(), int32_t(data.Written().size())))
        return false;
    if (fitsWidth) host->SetObjectInfo(object, 1, kInfoFirst);

    // No text may flow to frames that aren't complete yet.
    const ReplacedValue alone(hostGlobals->textEditMode, 1);
    if (host->InsertObject(object) < 0) return false;
    host->SetTextObjectFlag(object, 1);
    TextRecord& edited = *hostGlobals->currentView->text;
    if (!edited.paragraphFormat) edited.paragraphFormat = host->StoreParagraphFormat(&edited, nullptr);
    hostGlobals->needsLayoutLater = 0;
    {
        const ReplacedValue building(hostGlobals->buildingText, 1);
        FitTextLayout(edited, text);
    }
    if (host->DrawActiveText()) return false;
    if (hostGlobals->needsLayoutLater) host->RecomposeTextObject(object);
    return true;
}

void ApplyHeader(const LegacyTextHeader& header, ObjectRef object) {
    if (header.rotation) {
        host->RecalculateObject(object, true);
        ZVFixedPoint centre;
        host->GetRectCenter(&host->GetObjectHeader(object)->localBounds, &centre);
        host->RotateObject(object, (360 - header.rotation % 360) * kFixedOne, &centre);
    }
    if (header.setting) host->SetTextObjectSetting(object, int16_t(header.setting - 1));
}

// The chain ends before a frame that can't be read. False only when the reading has failed.
bool ConvertLinkedFrame(Reader& reader, int16_t number, ObjectRef& frame) {
    if (!number) return true;
    if (const auto known = reader.convertedTextMap.find(number); known != reader.convertedTextMap.end()) {
        frame = known->second;
        return true;
    }
    const std::optional<ObjectRecord> record = reader.state.GetLegacyObject(number);
    const ReplacedValue depth(reader.frameDepth, reader.frameDepth + 1);
    if (reader.frameDepth > kDeepestNesting) return true;
    const Converted converted = record && record->type == kObjKindText
                                    ? ConvertLegacyText(reader, number, *record)
                                    : Outcome::Unrecognised;
    if (converted) {
        frame = reader.convertedTextMap[number] = converted.object;
        RememberConnectableObject(reader, number, *record, frame);
        const ReplacedValue onLayer(reader.groupDepth, 0);
        FinishObject(reader, *record, frame);
    }
    if (converted.outcome == Outcome::Unrecognised) reader.foundUnrecognised = true;
    return converted.outcome != Outcome::Failed;
}

bool LinkFrames(Reader& reader, int16_t number, FrameBlock& block, ObjectRef object) {
    reader.convertedTextMap[number] = block.links.frame = object;
    if (reader.frameDepth == 0) reader.linkedTextList.emplace_back(object, Pages().GetCurrentLayer());
    return ConvertLinkedFrame(reader, block.previous, block.links.previous) &&
           ConvertLinkedFrame(reader, block.next, block.links.next);
}

// Without one no line would have room in the frame.
void CompleteExtent(TextFlowLinks& links, const FixedRect& frame) {
    const double height = std::ceil(double(frame.bottom - frame.top) / kFixedOne);
    if (links.extent <= 0) links.extent = int16_t(std::clamp(height, 1.0, kOverflowExtent - 1.0));
}

// Only the first frame block of a file is asked for its owner.
void CheckFrameOwner(Reader& reader, const std::optional<FrameBlock>& block) {
    if (block && !std::exchange(reader.hasCheckedFrameOwner, true) && block->head.owner)
        reader.NeedTool(block->head.owner);
}

ObjectRef Neighbour(ObjectRef frame, ObjectRef TextFlowLinks::*side) {
    TextObjectInfo info;
    const TextFlowLinks* const links =
        host->GetTextObjectInfo(frame, &info) ? host->GetTextFlowRecord(info.extension) : nullptr;
    return links ? links->*side : ObjectRef();
}

bool RegisterChain(ObjectRef object) {
    constexpr int16_t kChainKey = 1;
    const LinkRef link =
        host->NewObjectLink(1, &object, kOwnerTextFlow, kMsgLinkedObjectRemoved, nullptr, kChainKey);
    if (link == kNoLink) return false;
    host->SetObjectInfo(object, int32_t(kOwnerTextFlow), kInfoOwner);
    std::unordered_set<int32_t> met{object.value};
    ObjectRef last = object;
    for (const auto side : {&TextFlowLinks::previous, &TextFlowLinks::next}) {
        last = object;
        for (ObjectRef frame; (frame = Neighbour(last, side)) && met.insert(frame.value).second;
             last = frame) {
            host->AddToObjectLink(link, 1, &frame);
            host->SetObjectInfo(frame, int32_t(kOwnerTextFlow), kInfoOwner);
        }
    }
    if (last != object) host->SetNextObject(object, last);
    return true;
}
} // namespace

Converted ConvertLegacyText(Reader& reader, int16_t number, const ObjectRecord& record) {
    if (reader.convertedTextMap.contains(number)) return Outcome::Skipped; // it came with its chain
    std::optional<LegacyText> text = ParseLegacyText(reader.state.GetLegacyObjectData(record));
    if (!text) return Outcome::Unrecognised;
    const ObjectRef object = NewObjectOfRecord(reader, record, kObjKindText);
    if (object == kNoObject) return Outcome::Failed;
    if (const Outcome outcome = ApplyPenAndFill(reader, record, object); outcome != Outcome::Done)
        return KeepIfDone(object, outcome);
    CheckFrameOwner(reader, text->extension);
    CheckFrameOwner(reader, text->frame);
    const bool isLinked = text->extension && text->extension->isLinked;
    if (isLinked) CompleteExtent(text->extension->links, reader.state.GetRecordBounds(record));
    if ((isLinked && !LinkFrames(reader, number, *text->extension, object)) ||
        !StoreText(reader, record, *text, object))
        return KeepIfDone(object, Outcome::Failed);
    if (!text->IsOlder()) ApplyHeader(text->header, object);
    return object;
}

void RegisterTextFlows(const Reader& reader) {
    const LayerRef before = Pages().GetCurrentLayer();
    for (const auto& [object, layer] : reader.linkedTextList) {
        Pages().SetCurrentLayer(layer);
        if (host->IsTextObject(object) && !RegisterChain(object)) break;
    }
    // Their owner completes them.
    if (const int16_t owner = host->FindToolIndex(kOwnerTextFlow);
        owner >= 0 && !reader.linkedTextList.empty())
        host->CallTool(owner, nullptr, kMsgRebuildTextChainsAfterLoad, nullptr);
    Pages().SetCurrentLayer(before);
}

void ConvertNamedStyles(const Reader& reader, int16_t styleObject) {
    constexpr int32_t kSheetHeaderSize = 8, kEntrySize = 136, kStyleOffset = 8, kNameOffset = 72;
    const LegacyDocState& state = reader.state;
    const std::optional<ObjectRecord> sheet = state.GetLegacyObject(styleObject);
    if (!sheet) return;
    FieldReader data = state.GetLegacyObjectData(*sheet);
    const auto count = data.Part(kSheetHeaderSize).Get<int16_t>(2);
    for (int16_t i = 0; i < count && data.Left() >= kEntrySize; ++i) {
        FieldReader entry = data.Part(kEntrySize);
        const TypeStyleRef style = host->NewStyle();
        if (!style) return;
        host->PrepareNewStyle(style);
        TypeStyleRecord& named = *host->GetStyleRecord(style);
        named = {StyleFromLegacy(state, entry.Get<LegacyStyle>(kStyleOffset), false), {}, 0, {}};
        state.Name(entry.At(kNameOffset).Take(kEntrySize - kNameOffset))
            .copy(named.name, sizeof named.name - 1);
        host->FinishNewStyle(style);
    }
}
