// A file whose bytes can be read like memory; only what is looked at is read.
#pragma once

#include <span>
#include <string>

namespace loader {

class MappedFile {
public:
    explicit MappedFile(const std::string& path);
    ~MappedFile();
    MappedFile(const MappedFile&) = delete;
    MappedFile& operator=(const MappedFile&) = delete;

    std::span<const std::byte> Bytes() const { return bytes; }
    // Why it can't be read, in one sentence; empty when it can.
    const std::string& Problem() const { return problem; }

private:
    std::span<const std::byte> bytes;
    std::string problem;
};

} // namespace loader
