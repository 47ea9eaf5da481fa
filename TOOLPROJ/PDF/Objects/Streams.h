// Streams of bytes, and those of a page's operations. The length of each is an object of its own, which
// follows it in the file.
#pragma once

#include "Core/API/PixelMap.h"
#include "TOOLPROJ/PDF/Objects/ObjectTable.h"
#include "TOOLPROJ/PDF/Objects/Operations.h"

class CPdfStream : public CPdfDictionary {
public:
    void InitLength(CPdfObjectTable& table);

    // The data is compressed when it is written, unless that fails.
    void AddFilter();

    // For one-bit, grey, RGB or CMYK pixels, whose rows have no gaps.
    void InitImage(CPdfObjectTable& table, NameId name, const PSPixelMap& layout, std::string pixels);

    bool AfterWrite(CPdfObjectTable& table) override { return table.WriteAndRelease(*length); }

    std::string data;

    bool WriteBody(TextOutput& out) override;

protected:
    bool dataEndsLine = false;

private:
    void ApplyFilters();
    CPdfNumber* length = nullptr;
};

// Only the latest operations can be changed: those before them are text already.
class CPdfContentStream : public CPdfStream {
public:
    void AppendOperation(const Operator& what, const std::array<double, 6>& numbers = {},
                         PdfObjectPointer object = nullptr);

    // Marks don't count. Null when there is none; it holds until one is appended or removed.
    CPdfOperation* LastOperation();
    bool LastOperatorIs(const Operator& what);
    void RemoveLastOperation();
    bool WriteBody(TextOutput& out) override;

private:
    void Spell(size_t count);

    std::vector<CPdfOperation> operations;
    TextOutput spelled;
    bool isSpelled = true; // nothing failed
};
