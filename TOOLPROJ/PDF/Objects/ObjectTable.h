// The numbered objects of a file. Each is written when its content is final, and may be released then: its
// place in the file is all that the table needs of it.
#pragma once

#include "TOOLPROJ/PDF/Objects/Objects.h"

#include <functional>

class CPdfObjectTable {
public:
    explicit CPdfObjectTable(TextOutput& out) : out(out) {}

    // Makes an object with the next number.
    template <class Type, class... Arguments> Type& RegisterObject(Arguments&&... arguments) {
        auto object = std::make_unique<Type>(std::forward<Arguments>(arguments)...);
        Type& made = *object;
        entries.push_back({0, std::move(object)});
        made.number = int32_t(entries.size());
        return made;
    }

    bool WriteObject(CPdfObject& object);
    bool WriteAndRelease(CPdfObject& object);
    void Release(CPdfObject& object) { entries[size_t(object.number - 1)].object.reset(); }

    std::function<void()> onWritten; // told after each object

    // The objects that are still to be written, the cross-reference table and the trailer.
    bool WriteEnd(const CPdfObject& catalog, const CPdfObject& info);

private:
    struct CPdfXrefEntry {
        int64_t offset = 0; // 0 until it is written
        PdfObjectPointer object;
    };
    bool WriteRemainingObjects();
    void WriteXrefTable();

    TextOutput& out;
    std::vector<CPdfXrefEntry> entries; // of the numbers from 1 on
};
