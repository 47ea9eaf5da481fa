#include "Platform/GraphicsFilters/Corel/Records.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>

namespace filters {
namespace {
// Little-endian numbers, and zeros beyond the end.
struct Bytes {
    std::span<const uint8_t> file;
    size_t at;

    uint32_t Take(int count) {
        uint32_t value = 0;
        for (int i = 0; i < count; ++i, ++at) value |= at < file.size() ? uint32_t(file[at]) << 8 * i : 0;
        return value;
    }
    bool IsAtEnd() const { return at >= file.size(); }
};

struct WordPerfectRecord {
    uint32_t type;
    size_t start, data, end; // which may lie beyond the file's
};

bool IsOfFirstVersion(std::span<const uint8_t> wpg) {
    constexpr size_t kVersionAt = 10;
    return wpg.size() > kVersionAt && wpg[kVersionAt] == 1;
}

// A WordPerfect drawing is a chain of records, and the last one says that it is the end. False when that is
// missing.
template <class Visit> bool VisitRecords(std::span<const uint8_t> wpg, Visit visit) {
    constexpr size_t kStartAt = 4;
    constexpr uint32_t kEndOfFirst = 0x10, kEndOfSecond = 0x02;
    const bool isFirst = IsOfFirstVersion(wpg);
    Bytes bytes{wpg, kStartAt};
    const auto takeCount = [&] { // in as many bytes as it needs
        const uint32_t byte = bytes.Take(1), word = byte == 0xFF ? bytes.Take(2) : byte;
        return word & 0x8000 ? (word & 0x7FFF) << 16 | bytes.Take(2) : word;
    };
    bytes.at = bytes.Take(4);
    if (bytes.at == 0) return true;
    while (!bytes.IsAtEnd()) {
        WordPerfectRecord record{0, bytes.at, 0, 0};
        if (!isFirst) bytes.Take(1); // its class
        record.type = bytes.Take(1);
        if (!isFirst) takeCount();
        const uint32_t length = takeCount();
        record.data = bytes.at;
        record.end = bytes.at += length;
        visit(record);
        if (record.type == (isFirst ? kEndOfFirst : kEndOfSecond)) return record.data <= wpg.size();
    }
    return false;
}

// The commands of a page. Sizes count from the command's start, and large ones have more room.
bool HasTextCommand(std::span<const uint8_t> page) {
    constexpr int kTextCommands[] = {20, 65, 70, 86, 102}; // that begin a text or hold letters
    for (Bytes bytes{page, 0}; !bytes.IsAtEnd();) {
        const size_t start = bytes.at;
        auto size = int32_t(int16_t(bytes.Take(2)));
        if (size < 0) size = int32_t(bytes.Take(4));
        if (std::ranges::count(kTextCommands, std::abs(int16_t(bytes.Take(2))))) return true;
        bytes.at = std::max(bytes.at, start + size_t(std::max(size, 0)));
    }
    return false;
}
} // namespace

bool IsCutShort(std::span<const uint8_t> wpg) {
    return !VisitRecords(wpg, [](auto&) {});
}

std::vector<uint8_t> WithWholeCurves(std::span<const uint8_t> wpg) {
    if (!IsOfFirstVersion(wpg)) return {wpg.begin(), wpg.end()};
    constexpr uint8_t kCurve = 0x13, kLengthIsWord = 0xFF;
    constexpr size_t kCountAt = 4, kPointsAt = 6, kPointSize = 4, kMostBytes = 0x7FFF;
    std::vector<uint8_t> whole;
    size_t copied = 0;
    const auto copyTo = [&](size_t end) {
        std::copy(wpg.begin() + ptrdiff_t(copied), wpg.begin() + ptrdiff_t(end), std::back_inserter(whole));
        copied = end;
    };
    const auto putWord = [&](size_t word) { whole.insert(whole.end(), {uint8_t(word), uint8_t(word >> 8)}); };
    VisitRecords(wpg, [&](const WordPerfectRecord& record) {
        const size_t countAt = record.data + kCountAt, pointsAt = record.data + kPointsAt;
        if (record.type != kCurve || record.end > wpg.size() || pointsAt > record.end) return;
        const size_t count = wpg[countAt] | size_t(wpg[countAt + 1]) << 8;
        const size_t end = pointsAt + count * kPointSize, length = end + 3 * kPointSize - record.data;
        if (count == 0 || end > record.end || length > kMostBytes) return;
        copyTo(record.start);
        whole.insert(whole.end(), {kCurve, kLengthIsWord});
        putWord(length);
        copied = record.data;
        copyTo(countAt);
        putWord(count + 3);
        copied = pointsAt;
        copyTo(end);
        for (int i = 0; i < 3; ++i) {
            copied = end - kPointSize;
            copyTo(end);
        }
        copied = record.end;
    });
    copyTo(wpg.size());
    return whole;
}

bool HasExchangeTexts(std::span<const uint8_t> cmx) {
    constexpr size_t kFirstChunkAt = 12;
    constexpr uint32_t kPage = 0x65676170; // "page"
    for (Bytes bytes{cmx, kFirstChunkAt}; !bytes.IsAtEnd();) {
        const uint32_t name = bytes.Take(4), size = bytes.Take(4);
        if (bytes.IsAtEnd()) break;
        if (name == kPage &&
            HasTextCommand(cmx.subspan(bytes.at, std::min<size_t>(size, cmx.size() - bytes.at))))
            return true;
        bytes.at += size_t(size) + size % 2;
    }
    return false;
}

} // namespace filters
