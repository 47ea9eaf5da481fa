// A file that is read in pieces.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace loader {

class OpenFile {
public:
    explicit OpenFile(const std::string& path);
    ~OpenFile();
    OpenFile(const OpenFile&) = delete;
    OpenFile& operator=(const OpenFile&) = delete;

    // Why it can't be read, in one sentence; empty when it can.
    const std::string& Problem() const { return problem; }
    uint64_t Size() const { return size; }
    // From the root, and without links.
    std::string WholePath() const;

    // The records that start at a place of the file; nothing when they don't all lie in it.
    template <class Record>
    std::optional<std::vector<Record>> ReadTable(uint64_t offset, uint64_t count) const {
        if (offset > size || count > (size - offset) / sizeof(Record)) return std::nullopt;
        std::vector<Record> table(count);
        if (!Read(offset, count * sizeof(Record), table.data())) return std::nullopt;
        return table;
    }
    template <class Record> bool ReadRecord(uint64_t offset, Record& record) const {
        return Read(offset, sizeof record, &record);
    }

private:
    bool Read(uint64_t offset, size_t count, void* bytes) const;

    int file;
    uint64_t size = 0;
    std::vector<char> start; // is read at once, since most tables of a library lie there
    std::string problem;
};

} // namespace loader
