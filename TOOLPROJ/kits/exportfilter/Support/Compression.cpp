#include "TOOLPROJ/kits/exportfilter/Support/Compression.h"

#include "Platform/Windows/Kernel/Parallel.h"
#include "Platform/Windows/Kernel/ZlibPieces.h"

#include <algorithm>

namespace {
constexpr size_t kPieceBytes = 1 << 20, kPiecesAtOnce = 16;

std::string Pack(const std::string& plain) {
    std::string stream = "\x78\x01"; // a window of 32 KB, the fastest level
    stream.reserve(plain.size());    // only what is written of it becomes real memory
    unsigned long sum = adler32(0, nullptr, 0);
    const auto* const bytes = reinterpret_cast<const uint8_t*>(plain.data());
    const size_t count = std::max<size_t>((plain.size() + kPieceBytes - 1) / kPieceBytes, 1);
    for (size_t first = 0; first < count; first += kPiecesAtOnce) {
        std::vector<ZlibPiece> pieces(std::min(kPiecesAtOnce, count - first));
        const auto sizeOf = [&](size_t piece) {
            return std::min(kPieceBytes, plain.size() - piece * kPieceBytes);
        };
        ParallelFor(int32_t(pieces.size()), [&](int32_t i) {
            const size_t piece = first + size_t(i);
            pieces[size_t(i)] = PackZlibPiece(bytes + piece * kPieceBytes, sizeOf(piece),
                                              piece ? kZlibWindow : 0, piece == count - 1, Z_BEST_SPEED);
        });
        for (size_t i = 0; i < pieces.size(); ++i) {
            stream.append(pieces[i].packed.begin(), pieces[i].packed.end());
            sum = adler32_combine(sum, pieces[i].sum, z_off_t(sizeOf(first + i)));
        }
    }
    for (const int shift : {24, 16, 8, 0}) stream += char(sum >> shift);
    return stream;
}
} // namespace

bool CompressPdfStream(std::string& bytes) {
    try {
        bytes = Pack(bytes);
        return true;
    } catch (const std::bad_alloc&) {
        return false;
    }
}
