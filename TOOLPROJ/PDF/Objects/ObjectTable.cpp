#include "TOOLPROJ/PDF/Objects/ObjectTable.h"

bool CPdfObjectTable::WriteObject(CPdfObject& object) {
    out.StartLine();
    entries[size_t(object.number - 1)].offset = out.GetPosition();
    out.WriteFormattedInt(object.number, "%ld 0 obj", true);
    if (!object.WriteBody(out)) return false;
    out.StartLine();
    out.WriteTextItem("endobj", true);
    if (onWritten) onWritten();
    return object.AfterWrite(*this);
}

bool CPdfObjectTable::WriteAndRelease(CPdfObject& object) {
    const bool isWritten = WriteObject(object);
    Release(object);
    return isWritten;
}

bool CPdfObjectTable::WriteRemainingObjects() {
    for (const CPdfXrefEntry& entry : entries)
        if (!entry.offset && entry.object && !WriteObject(*entry.object)) return false;
    return true;
}

void CPdfObjectTable::WriteXrefTable() {
    out.WriteTextItem("xref", true);
    out.WriteFormattedInt(long(entries.size()) + 1, "0 %ld", true);
    out.WriteTextItem("0000000000 65535 f", true);
    for (const CPdfXrefEntry& entry : entries) out.WriteFormattedInt(entry.offset, "%010ld 00000 n", true);
}

bool CPdfObjectTable::WriteEnd(const CPdfObject& catalog, const CPdfObject& info) {
    if (!WriteRemainingObjects()) return false;
    const int64_t xrefOffset = out.GetPosition();
    WriteXrefTable();

    CPdfDictionary trailer;
    trailer.SetLong("Size"_name, int64_t(entries.size()) + 1);
    trailer.SetReference("Root"_name, catalog);
    trailer.SetReference("Info"_name, info);
    out.WriteTextItem("trailer", true);
    if (!trailer.WriteBody(out)) return false;
    out.StartLine();
    out.WriteTextItem("startxref", true);
    out.WriteFormattedInt(xrefOffset, "%ld", true);
    out.WriteTextItem("%%EOF", true);
    return true;
}
