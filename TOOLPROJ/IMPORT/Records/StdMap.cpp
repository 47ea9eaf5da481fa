#include "TOOLPROJ/IMPORT/Records/StdMap.h"

#include <unordered_map>

namespace import {

RecordHandler FindRecordHandler(int32_t code, int32_t table) {
    using Table = std::unordered_map<int32_t, RecordHandler>;
    static const auto recordTables = [] {
        std::array<Table, kApplicationDataTable + 1> tables;
        for (const RecordEntries family :
             {kStructureRecords, kDescriptorRecords, kControlRecords, kLineAndAreaRecords, kArcRecords,
              kGdpRecords, kCellArrayRecords, kTextRecords, kAttributeRecords, kTextAttributeRecords,
              kFillRecords})
            for (const RecordEntry& entry : family)
                tables.at(size_t(entry.table)).emplace(entry.code, entry.handler);
        return tables;
    }();
    const Table& handlers = recordTables.at(size_t(table));
    const auto found = handlers.find(code);
    return found == handlers.end() ? nullptr : found->second;
}

} // namespace import
