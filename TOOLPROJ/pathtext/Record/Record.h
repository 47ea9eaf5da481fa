// Changing the record of a path text (Core/API/CurveText.h): its size, its characters and its styles.
#pragma once

#include "Core/API/CurveText.h"
#include "TOOLPROJ/kits/owners/Owned.h"

#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace pathtext {

constexpr int16_t kFirstVersion = 10564, kDrawnOldVersion = 10565, kCurrentVersion = 10566;
constexpr int32_t kLongestText = INT16_MAX - 1; // with its terminator it must fit the count
constexpr uint8_t kReturn = 13;

// CurveTextData.ObjectMoved
constexpr int16_t kMoveMayStart = 0, kMovingText = 1, kMovingPath = 9215, kAtRest = 11494;

using OwnedCurveText = OwnedBlock<CurveTextData>;

// A record wherever it lies: in an object, or in a block of the module's. Addresses in it hold until it is
// resized. A working copy ends with a terminator, a space behind which the caret can't go; it is no part of
// the text.
class CurveText {
public:
    explicit CurveText(ObjectRef object) : object(object) {}
    explicit CurveText(OwnedCurveText& block, bool hasTerminator = false)
        : block(&block), hasTerminator(hasTerminator) {}

    CurveTextData* operator->() const;
    CurveTextData& operator*() const { return *operator->(); }
    CurveCharacter& operator[](int32_t index) const { return *GetCurveCharacter(operator->(), index); }

    bool HasTerminator() const { return hasTerminator; }
    int32_t Length() const { return (*this)->numOfCharacters - hasTerminator; }
    std::span<CurveCharacter> Characters() const { return {(*this)->Characters(), size_t(Length())}; }
    bool Is(uint32_t flag) const { return (*this)->curveFlags & flag; }

    int32_t Size() const;
    bool Resize(int32_t size) const;

private:
    ObjectRef object = kNoObject;
    OwnedCurveText* block = nullptr;
    bool hasTerminator = false;
};

// Whether the tables that a record announces fit into its size.
bool IsWholeRecord(const void* data, int64_t size);

int32_t CurveTextSize(int32_t slots, int32_t characters);
bool ResizeCurveText(CurveText text, int32_t slots, int32_t characters);

// Null without memory. The copy has no terminator.
OwnedCurveText NewCurveText();
OwnedCurveText CopyCurveText(CurveText text);

// An index outside the table gives a plain style.
CurveStyleElement GetCurveStyleElement(const CurveTextData& record, int32_t index);
TextStyle StyleOf(const CurveTextData& record, const CurveCharacter& character);
CurveStyleElement ElementOf(const TextStyle& style);

// The index of an equal element, which is added when there is none; -1 when that fails. A slot that no
// character uses may be taken.
int16_t AddCurveStyleElement(CurveText text, CurveStyleElement element);

// Calls back for the fill, frame colour and line style of every slot, unless that is 0.
void WalkStyleAttributes(CurveTextData& record,
                         const std::function<void(AttributeRef& attribute, bool isLineStyle)>& visit);

// Gives the characters first to end - 1 changed styles. Answers the first one that changed, or kNoChange.
constexpr int32_t kNoChange = INT32_MAX;
using StyleChange = std::function<void(TextStyle& style, std::string_view firstBytes)>; // of its characters
int32_t Restyle(CurveText text, int32_t first, int32_t end, const StyleChange& change);

// All or nothing. The characters of another record bring their styles along.
bool InsertCurveCharacters(CurveText text, int32_t index, std::span<const CurveCharacter> characters);
bool CopyCurveCharacters(CurveText from, int32_t first, int32_t end, CurveText to, int32_t index);
void DeleteCurveCharacters(CurveText text, int32_t first, int32_t end);

// Puts bytes, as measured characters of one style, in place of a range. Answers their number; -1 when there
// is no room, and nothing has changed then.
int32_t InsertRunText(CurveText text, int32_t first, int32_t end, std::string_view bytes,
                      const CurveStyleElement& element);

// The bytes of a character, and the first byte of each of several.
std::string BytesOf(const CurveCharacter& character);
std::string FirstBytesOf(std::span<const CurveCharacter> characters);

// The host's justification, kAlign..., and back. One that is unknown changes nothing.
void SetAlignment(CurveTextData& record, int16_t justification);
int16_t JustificationOf(const CurveTextData& record);

// From the other byte order; false when it is no whole record.
bool SwapCurveText(void* data, int64_t size);

} // namespace pathtext
