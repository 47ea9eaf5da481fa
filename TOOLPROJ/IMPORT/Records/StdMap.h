// Which handler serves which code. Each family of records has its handlers and its table in a file of its
// own; a code without a handler does nothing.
#pragma once

#include "TOOLPROJ/IMPORT/Records/Import.h"

#include <span>

namespace import {

using RecordHandler = void (*)(CImport& importer, const Record& record);

struct RecordEntry {
    int32_t code;
    RecordHandler handler;
    int32_t table = kRecordTable;
};
using RecordEntries = std::span<const RecordEntry>;

// The handler that calls one of those that importers replace.
template <void (CImport::*kHandler)(const Record&)>
void Replaceable(CImport& importer, const Record& record) {
    (importer.*kHandler)(record);
}

extern const RecordEntries kStructureRecords, kDescriptorRecords, kControlRecords, kLineAndAreaRecords,
    kArcRecords, kGdpRecords, kCellArrayRecords, kTextRecords, kAttributeRecords, kTextAttributeRecords,
    kFillRecords;

// Null when there is none.
RecordHandler FindRecordHandler(int32_t code, int32_t table);

} // namespace import
