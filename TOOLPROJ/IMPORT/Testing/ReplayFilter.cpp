// A filter whose files are the records themselves, one after the other.
#include "Platform/GraphicsFilters/Support/Session.h"

namespace {
// A file can't hold the address of pixels.
bool HoldsAddress(std::span<const uint8_t> record, int32_t code) {
    const bool isTable = code == kPatternTable || code == kRasterMask;
    const size_t depthAt = code == kCellArray ? 96 : isTable ? 28 : record.size();
    return depthAt + 3 < record.size() && record[depthAt + 3] >= 0x80;
}
} // namespace

void filters::ReadDrawing(Session& session) {
    for (std::span<const uint8_t> rest = session.Bytes(); !rest.empty();) {
        RecordHeader header;
        if (rest.size() < sizeof header) throw Failure{kFilterDamagedFile};
        std::memcpy(&header, rest.data(), sizeof header);
        if (header.length > rest.size() - sizeof header) throw Failure{kFilterDamagedFile};
        // A copy of its own, so that the sanitizers see what is read beyond it.
        const std::vector<uint8_t> record(rest.begin(),
                                          rest.begin() + ptrdiff_t(sizeof header + header.length));
        rest = rest.subspan(record.size());
        session.Progress(0);
        if (!HoldsAddress(record, header.code)) session.Emit(record.data());
    }
}
