// The builder of a text: Create or CreateFramedTextObject, InsertHostObject, AddTextRun for each run, then
// FinishHostObject.
#pragma once

#include "TOOLPROJ/IMPORT/Objects/ObjBase.h"

#include <string_view>

namespace obj {

class CTextObj : public CObjBase {
public:
    // A text at (0, 0) that grows with its characters.
    void Create();
    bool FitsItsText() const { return host->GetObjectInfo(hostObject, kInfoFirst) != 0; }

    // A text that is broken into lines, in the frame that the box and the margins give.
    void PlaceTextFrame();

    // Makes it the edited text, whose record it answers. Throws when the host can't.
    TextRecord& InsertHostObject() const;

    // Of the edited text. `spacing` widens the blanks.
    static void AddTextRun(int32_t start, std::string_view characters, const TextStyle& style, uint32_t mask,
                           int32_t spacing);
    void RelayoutTextObject() const;
    void FinishHostObject() const;

    // What the records say of a frame.
    FixedRect frameBox{};
    DoubleRect margins;
    DoublePoint offset;
    int32_t frameValue1 = 0; // the alignment
    int32_t frameValue2 = 0, frameValue3 = 1, frameValue4 = 2, frameValue5 = 0;

private:
    void CreateFramedTextObject(const FixedRect& bounds);
};

} // namespace obj
