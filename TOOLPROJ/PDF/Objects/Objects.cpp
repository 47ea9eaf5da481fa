#include "TOOLPROJ/PDF/Objects/Objects.h"

#include "TOOLPROJ/PDF/Objects/Syntax.h"

#include <algorithm>

bool CPdfNumber::WriteBody(TextOutput& out) {
    if (const auto* integer = std::get_if<int64_t>(&value))
        WriteInteger(out, *integer);
    else
        WriteReal(out, std::get<float>(value));
    return true;
}

bool CPdfBoolean::WriteBody(TextOutput& out) {
    out.Write(value ? "true" : "false");
    return true;
}

bool CPdfName::WriteBody(TextOutput& out) {
    return WriteName(out, id);
}

bool CPdfString::WriteBody(TextOutput& out) {
    if (const auto* narrow = std::get_if<std::string>(&text))
        WriteString(out, *narrow);
    else
        WriteWideString(out, std::get<std::u16string>(text));
    return true;
}

bool CPdfReference::WriteBody(TextOutput& out) {
    WriteReference(out, target);
    return true;
}

bool CPdfArray::WriteBody(TextOutput& out) {
    out.Write("[");
    for (const PdfObjectPointer& item : items) {
        if (item != items.front()) out.Write(" ");
        if (!item->WriteBody(out)) return false;
    }
    out.Write("]");
    return true;
}

CPdfObject* CPdfDictionary::Find(NameId key) const {
    const auto entry = std::ranges::find(entries, key, &Entry::key);
    return entry == entries.end() ? nullptr : entry->value.get();
}

void CPdfDictionary::SetObject(NameId key, PdfObjectPointer value) {
    const auto entry = std::ranges::find(entries, key, &Entry::key);
    if (entry == entries.end())
        AddEntry(key, std::move(value));
    else
        entry->value = std::move(value);
}

void CPdfDictionary::Remove(NameId key) {
    std::erase_if(entries, [key](const Entry& entry) { return entry.key == key; });
}

void CPdfDictionary::SetIntegers(NameId key, std::initializer_list<int64_t> values) {
    CPdfArray& array = Set<CPdfArray>(key);
    for (const int64_t value : values) array.AppendInteger(value);
}

bool CPdfDictionary::WriteBody(TextOutput& out) {
    constexpr size_t kMostOnOneLine = 3;
    constexpr int64_t kLastColumnForOneLine = 39;
    const bool hasLines =
        number || entries.size() > kMostOnOneLine || out.GetColumn() > kLastColumnForOneLine;
    if (hasLines) out.StartLine();
    out.WriteTextItem("<<", hasLines);
    for (const Entry& entry : entries) {
        if (!WriteName(out, entry.key)) continue;
        out.Write(" ");
        if (!entry.value->WriteBody(out)) return false;
        if (hasLines)
            out.WriteLineEnd();
        else if (&entry != &entries.back())
            out.Write(" ");
    }
    out.WriteTextItem(">>", hasLines);
    return true;
}
