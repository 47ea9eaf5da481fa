#include "TOOLPROJ/pathtext/Record/Record.h"

#include "TOOLPROJ/pathtext/Layout/Measure.h"
#include "TOOLPROJ/pathtext/Objects/State.h"

#include <algorithm>
#include <cstring>
#include <map>

namespace pathtext {

namespace {
constexpr int32_t kKilobyte = 1024;
constexpr int16_t kNoDeletedStyles = -2;
constexpr int16_t kJustifications[] = {kAlignLeft, kAlignCenter, kAlignRight, kAlignFull}; // by alignment

int32_t UsedSize(int32_t slots, int32_t characters) {
    return int32_t(sizeof(CurveTextData)) + int32_t(sizeof(CurveStyleElement)) * slots +
           int32_t(sizeof(CurveCharacter)) * characters;
}

int16_t FindCurveStyleElement(const CurveTextData& record, const CurveStyleElement& element) {
    for (int16_t i = 0; i < record.charArrayOffset; ++i)
        if (!std::memcmp(&record.Styles()[i], &element, offsetof(CurveStyleElement, stCount))) return i;
    return -1;
}

// Answers the first slot that no character uses, -1 for none.
int16_t RecountStyles(CurveTextData& record) {
    const std::span slots(record.Styles(), size_t(record.charArrayOffset));
    for (CurveStyleElement& slot : slots) slot.stCount = 0;
    for (const CurveCharacter& character : std::span(record.Characters(), size_t(record.numOfCharacters)))
        if (size_t(character.styleIndex) < slots.size()) ++slots[size_t(character.styleIndex)].stCount;
    record.numOfStyles = record.charArrayOffset;
    while (record.numOfStyles > 0 && !slots[size_t(record.numOfStyles - 1)].stCount) --record.numOfStyles;
    const auto unused = std::ranges::find(slots, 0, &CurveStyleElement::stCount);
    return unused == slots.end() ? int16_t(-1) : int16_t(unused - slots.begin());
}

int16_t AppendStyleSlot(CurveText text) {
    if (!ResizeCurveText(text, text->charArrayOffset + 1, text->numOfCharacters)) return -1;
    CurveTextData& record = *text;
    const CurveCharacter* const before = record.Characters();
    const int16_t slot = record.charArrayOffset++;
    record.numOfStyles = record.charArrayOffset;
    std::memmove(record.Characters(), before, size_t(record.numOfCharacters) * sizeof(CurveCharacter));
    return slot;
}

} // namespace

CurveTextData* CurveText::operator->() const {
    return block ? *block : static_cast<CurveTextData*>(host->GetObjectData(object));
}

int32_t CurveText::Size() const {
    return block ? block->Size() : host->GetObjectInfo(object, kInfoDataSize);
}

bool CurveText::Resize(int32_t size) const {
    return (block ? block->Resize(size) : host->ResizeObjectData(object, size)) == kNoError;
}

bool IsWholeRecord(const void* data, int64_t size) {
    return WholeCurveText(data, size);
}

// Whole kilobytes with room for one more style, so that typing seldom resizes.
int32_t CurveTextSize(int32_t slots, int32_t characters) {
    return (UsedSize(slots + 1, characters) / kKilobyte + 1) * kKilobyte;
}

bool ResizeCurveText(CurveText text, int32_t slots, int32_t characters) {
    if (slots > INT16_MAX || characters - text.HasTerminator() > kLongestText) return false;
    const int32_t need = UsedSize(slots + 1, characters), size = text.Size();
    return (need <= size && need >= size - kKilobyte) || text.Resize(CurveTextSize(slots, characters));
}

OwnedCurveText NewCurveText() {
    OwnedCurveText record(host->AllocateBlock(CurveTextSize(0, 0), kMovableZeroed));
    if (record) record->firstDeletedStyle = kNoDeletedStyles;
    return record;
}

// Only what is in use: neither deleted characters nor the terminator stay behind in the spare room.
OwnedCurveText CopyCurveText(CurveText text) {
    const int32_t slots = text->charArrayOffset, length = text.Length();
    OwnedCurveText copy(host->AllocateBlock(CurveTextSize(slots, length), kMovableZeroed));
    if (!copy) return copy;
    host->MoveBytes(&*text, copy, UsedSize(slots, length));
    copy->numOfCharacters = int16_t(length);
    return copy;
}

CurveStyleElement GetCurveStyleElement(const CurveTextData& record, int32_t index) {
    if (index >= 0 && index < record.charArrayOffset) return record.Styles()[index];
    TextStyle plain{};
    plain.font = 1;
    plain.size = 12;
    plain.fill = OwnedAttribute(host->GetCurrentFill()).Get();
    return ElementOf(plain);
}

TextStyle StyleOf(const CurveTextData& record, const CurveCharacter& character) {
    return GetCurveStyleElement(record, character.styleIndex).style;
}

// The host's bookkeeping would keep equal styles from being shared.
CurveStyleElement ElementOf(const TextStyle& style) {
    CurveStyleElement element{kStyleInUse, 0, 0, style, 0, 0};
    element.style.useCount = element.style.paragraphFormat = 0;
    return element;
}

int16_t AddCurveStyleElement(CurveText text, CurveStyleElement element) {
    element.nextDeletedStyle = kStyleInUse;
    if (const int16_t known = FindCurveStyleElement(*text, element); known >= 0) {
        int16_t& uses = text->Styles()[known].stCount;
        if (uses < INT16_MAX) ++uses;
        return known;
    }
    int16_t slot = RecountStyles(*text);
    if (slot < 0) slot = AppendStyleSlot(text);
    if (slot < 0) return slot;
    element.stCount = 1;
    text->Styles()[slot] = element;
    for (const AttributeRef each :
         {element.style.fill, element.style.frameColor, element.style.frameLineStyle})
        host->KeepWhileNamed(each);
    return slot;
}

void WalkStyleAttributes(CurveTextData& record,
                         const std::function<void(AttributeRef& attribute, bool isLineStyle)>& visit) {
    for (CurveStyleElement& slot : std::span(record.Styles(), size_t(record.charArrayOffset))) {
        if (slot.style.fill) visit(slot.style.fill, false);
        if (slot.style.frameColor) visit(slot.style.frameColor, false);
        if (slot.style.frameLineStyle) visit(slot.style.frameLineStyle, true);
    }
}

int32_t Restyle(CurveText text, int32_t first, int32_t end, const StyleChange& change) {
    int32_t changed = kNoChange;
    int16_t before = 0, after = -1; // of the character before
    end = std::min(end, text.Length());
    for (int32_t i = std::max(first, 0); i < end; ++i) {
        if (after < 0 || text[i].styleIndex != before) {
            before = text[i].styleIndex;
            int32_t runEnd = i;
            while (runEnd < end && text[runEnd].styleIndex == before) ++runEnd;
            CurveStyleElement element = GetCurveStyleElement(*text, before);
            change(element.style, FirstBytesOf(text.Characters().subspan(size_t(i), size_t(runEnd - i))));
            after = AddCurveStyleElement(text, element);
        }
        if (after < 0 || after == before) continue;
        text[i].styleIndex = after;
        changed = std::min(changed, i);
    }
    return changed;
}

bool InsertCurveCharacters(CurveText text, int32_t index, std::span<const CurveCharacter> characters) {
    const int32_t before = text->numOfCharacters, after = before + int32_t(characters.size());
    if (!ResizeCurveText(text, text->charArrayOffset, after)) return false;
    CurveCharacter* const table = text->Characters();
    std::copy_backward(table + index, table + before, table + after);
    std::ranges::copy(characters, table + index);
    text->numOfCharacters = int16_t(after);
    return true;
}

bool CopyCurveCharacters(CurveText from, int32_t first, int32_t end, CurveText to, int32_t index) {
    const auto source = from.Characters().subspan(size_t(first), size_t(end - first));
    if (!InsertCurveCharacters(to, index, source)) return false;
    // Each is given its style in place, so that a slot which is taken counts as used at once.
    for (int32_t i = index; i < index + end - first; ++i) to[i].styleIndex = -1;
    std::map<int16_t, int16_t> slots;
    for (int32_t i = 0; i < end - first; ++i) {
        const auto [slot, isNew] = slots.try_emplace(source[size_t(i)].styleIndex);
        if (isNew) slot->second = AddCurveStyleElement(to, GetCurveStyleElement(*from, slot->first));
        if (slot->second < 0) {
            DeleteCurveCharacters(to, index, index + end - first);
            return false;
        }
        to[index + i].styleIndex = slot->second;
    }
    return true;
}

void DeleteCurveCharacters(CurveText text, int32_t first, int32_t end) {
    if (first >= end) return;
    CurveCharacter* const table = text->Characters();
    CurveCharacter* const tableEnd = table + text->numOfCharacters;
    std::fill(std::copy(table + end, tableEnd, table + first), tableEnd, CurveCharacter{});
    text->numOfCharacters = int16_t(text->numOfCharacters - (end - first));
}

int32_t InsertRunText(CurveText text, int32_t first, int32_t end, std::string_view bytes,
                      const CurveStyleElement& element) {
    const int16_t slot = AddCurveStyleElement(text, element);
    if (slot < 0) return -1;
    const int16_t script = host->GetFontScript(element.style.font);
    std::vector<CurveCharacter> characters;
    while (!bytes.empty()) {
        const bool isLead = host->GetScriptByteType(bytes.data(), 0, script) == kLeadByte;
        CurveCharacter& character = characters.emplace_back();
        character.styleIndex = slot;
        character.count = isLead && bytes.size() > 1 ? 2 : 1;
        character.txt = uint8_t(bytes[0]);
        if (character.count == 2) character.trailByte = uint8_t(bytes[1]);
        bytes.remove_prefix(character.count);
    }
    // The text grows before any of it goes.
    const int32_t count = int32_t(characters.size()), overwritten = std::min(count, end - first);
    if (!InsertCurveCharacters(text, end, std::span(characters).subspan(size_t(overwritten)))) return -1;
    std::copy_n(characters.begin(), overwritten, text->Characters() + first);
    DeleteCurveCharacters(text, first + overwritten, end);
    MeasureCurveCharacters(*text, first, first + count);
    return count;
}

std::string BytesOf(const CurveCharacter& character) {
    std::string bytes(1, char(character.txt));
    if (character.count == 2) bytes += char(character.trailByte);
    return bytes;
}

std::string FirstBytesOf(std::span<const CurveCharacter> characters) {
    std::string bytes;
    for (const CurveCharacter& character : characters) bytes += char(character.txt);
    return bytes;
}

void SetAlignment(CurveTextData& record, int16_t justification) {
    const auto found = std::ranges::find(kJustifications, justification);
    if (found != std::end(kJustifications)) record.alignment = int32_t(found - kJustifications);
}

int16_t JustificationOf(const CurveTextData& record) {
    return size_t(record.alignment) < std::size(kJustifications) ? kJustifications[record.alignment]
                                                                 : kAlignLeft;
}

bool SwapCurveText(void* data, int64_t size) {
    static constexpr SwapTemplateEntry kHeader[] = {
        {kSwapByte, 2},  {kSwapShort, 1}, {kSwapLong, 6},  {kSwapByte, 4},  {kSwapLong, 8},
        {kSwapShort, 2}, {kSwapLong, 7},  {kSwapShort, 2}, {kSwapLong, 1},  {kSwapShort, 4},
        {kSwapByte, 4},  {kSwapLong, 4},  {kSwapShort, 2}, {kSwapLong, 10}, {kSwapLegacyEnd, 1}};
    static constexpr SwapTemplateEntry kElement[] = {{kSwapShort, 2}, {kSwapLong, 1},     {kSwapShort, 4},
                                                     {kSwapByte, 2},  {kSwapShort, 1},    {kSwapLong, 1},
                                                     {kSwapShort, 2}, {kSwapFixed, 3},    {kSwapLong, 7},
                                                     {kSwapShort, 2}, {kSwapLegacyEnd, 1}};
    static constexpr SwapTemplateEntry kCharacter[] = {
        {kSwapShort, 1}, {kSwapByte, 4}, {kSwapShort, 1}, {kSwapLong, 13}, {kSwapLegacyEnd, 1}};
    if (!data || size < int64_t(sizeof(CurveTextData))) return false;
    host->SwapRecordBytes(data, kHeader);
    if (!IsWholeRecord(data, size)) return false;
    auto& record = *static_cast<CurveTextData*>(data);
    for (int32_t i = 0; i < record.charArrayOffset; ++i) host->SwapRecordBytes(record.Styles() + i, kElement);
    for (int32_t i = 0; i < record.numOfCharacters; ++i)
        host->SwapRecordBytes(record.Characters() + i, kCharacter);
    return true;
}

} // namespace pathtext
