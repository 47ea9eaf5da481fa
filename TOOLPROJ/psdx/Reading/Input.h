#pragma once

#include "TOOLPROJ/psdx/Module.h"

#include <algorithm>
#include <vector>

template <class Number> Number BigEndian(const uint8_t* bytes) {
    uint32_t value = 0;
    for (size_t i = 0; i < sizeof(Number); ++i) value = value << 8 | bytes[i];
    return Number(value);
}

// A file that is read from its start to its end. What can't be read throws.
class PsdInput {
public:
    explicit PsdInput(const FileSpec* file) {
        Check(host->OpenInputFile(file, &stream));
        host->SetInputByteOrder(stream, kBigEndian);
    }
    PsdInput(const PsdInput&) = delete;
    ~PsdInput() { host->CloseInputFile(stream); }

    void Read(void* bytes, uint32_t count) {
        if (count == 0) return;
        const Status status = host->ReadStreamBytes(stream, bytes, count);
        Check(status, status == kEndOfFile ? kTextDamaged : kTextNone);
        position += count;
    }
    template <class Number> Number Get() {
        uint8_t bytes[sizeof(Number)];
        Read(bytes, sizeof bytes);
        return BigEndian<Number>(bytes);
    }
    template <class Number> Number InRange(Number least, Number most, Text reason) {
        const Number value = Get<Number>();
        if (value < least || value > most) Check(kBadParameter, reason);
        return value;
    }
    PixelRect Rectangle() { return {Get<int32_t>(), Get<int32_t>(), Get<int32_t>(), Get<int32_t>()}; }

    // Grows with what is really there, whatever length a damaged file claims.
    std::vector<uint8_t> Bytes(size_t count) {
        std::vector<uint8_t> bytes;
        while (bytes.size() < count) {
            const size_t had = bytes.size();
            bytes.resize(std::min(count, had + (1 << 20)));
            Read(&bytes[had], uint32_t(bytes.size() - had));
        }
        return bytes;
    }

    // With its length before it, and filled up to a multiple of some bytes.
    std::string Name(uint32_t multiple) {
        std::string name(Get<uint8_t>(), '\0');
        Read(name.data(), uint32_t(name.size()));
        Read(nullptr, multiple - 1 - uint32_t(name.size()) % multiple);
        return name;
    }

    int64_t Position() const { return position; }
    // Reads a length, and answers where that many bytes end.
    int64_t End() {
        const uint32_t length = Get<uint32_t>();
        return position + length;
    }
    void SkipTo(int64_t end) {
        if (end < position) Check(kPsdFailed, kTextDamaged);
        Read(nullptr, uint32_t(end - position));
    }

private:
    StreamRef stream;
    int64_t position = 0;
};
