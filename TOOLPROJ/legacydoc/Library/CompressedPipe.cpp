#include "TOOLPROJ/legacydoc/Library/CompressedPipe.h"

#include <algorithm>

namespace {
using Bytes = std::span<const uint8_t>;

constexpr int32_t kLeastWithTable = 200;
constexpr int32_t kChunkSize = 120;
constexpr int16_t kFirstPaddedVersion = 107; // of Windows files, whose blocks carry one byte more

// Codes of four bits: one for the table's first half, two for its second, four for any other byte.
bool Unpack(Bytes codes, const uint8_t* table, std::span<uint8_t> inner) {
    size_t at = 0;
    const auto next = [&] {
        const size_t place = at++;
        return place / 2 < codes.size() ? codes[place / 2] >> (place % 2 ? 0 : 4) & 0xF : 0;
    };
    for (uint8_t& byte : inner) {
        if (const int first = next()) {
            byte = table[first - 1];
        } else if (const int second = next()) {
            byte = table[14 + second];
        } else {
            const int high = next();
            byte = uint8_t(high << 4 | next());
        }
    }
    return at <= codes.size() * 2;
}

// Whether the runs give exactly as many bytes as `plain` has.
bool ExpandRuns(Bytes runs, std::span<uint8_t> plain) {
    while (!plain.empty()) {
        if (runs.empty()) return false;
        const int control = runs[0] < 128 ? runs[0] : runs[0] - 256;
        const size_t count = size_t(control >= 0 ? control + 1 : 1 - control);
        const size_t stored = control >= 0 ? count : 1;
        if (count > plain.size() || stored >= runs.size()) return false;
        if (control >= 0)
            std::copy_n(&runs[1], count, plain.begin());
        else
            std::fill_n(plain.begin(), count, runs[1]);
        runs = runs.subspan(1 + stored);
        plain = plain.subspan(count);
    }
    return true;
}
} // namespace

Status CCompressedInputPipe::ICompressedInputPipe(CInputPipe& pipe, bool isFromMac, int16_t formatVersion) {
    source = &pipe;
    fromMac = isFromMac;
    version = formatVersion;
    return kNoError;
}

Status CCompressedInputPipe::ReadData(void* bytes, int32_t count) {
    const bool hasTable = count >= kLeastWithTable;
    Status status = hasTable ? source->Read(nibbleTable, sizeof nibbleTable) : kNoError;
    for (std::span rest(static_cast<uint8_t*>(bytes), size_t(count)); !rest.empty() && !status;) {
        const size_t size = std::min<size_t>(kChunkSize, rest.size());
        status = ReadBlock(hasTable, rest.first(size));
        rest = rest.subspan(size);
    }
    return status;
}

Status CCompressedInputPipe::ReadBlock(bool hasTable, std::span<uint8_t> chunk) {
    uint8_t length = 0, body[256], unpacked[256];
    if (const Status status = source->Read(&length, 1)) return status;
    if (const Status status = source->Read(body, length)) return status;
    Bytes inner(body, length);
    if (hasTable && length > 0) {
        inner = inner.subspan(1);
        if (length <= body[0]) {
            if (!Unpack(inner, nibbleTable, {unpacked, body[0]})) return kBadBlockLength;
            inner = {unpacked, body[0]};
        }
    }
    if (inner.empty()) return kBadBlockLength;
    const Bytes data = inner.first(inner.size() - 1);
    uint8_t sum = 0;
    for (const uint8_t byte : data) sum = uint8_t(sum + byte);
    if (sum != inner.back()) return kBadBlockCheck;

    const bool isPadded = !fromMac && version >= kFirstPaddedVersion;
    const size_t expected = chunk.size() + isPadded;
    uint8_t plain[kChunkSize + 1];
    if (isPadded && data.size() == expected)
        std::ranges::copy(data, plain);
    else if (!ExpandRuns(data, {plain, expected}))
        return kBadBlockLength;
    std::copy_n(plain, chunk.size(), chunk.begin());
    return kNoError;
}
