#include "TOOLPROJ/kits/exportfilter/Support/Compression.h"

#include <memory>
#include <new>
#include <zlib.h>

bool CompressPdfStream(std::string& bytes) {
    uLongf length = compressBound(bytes.size());
    // Left undefined, so that only what the stream takes of it becomes real memory.
    const std::unique_ptr<Bytef[]> packed(new (std::nothrow) Bytef[length]);
    const auto* plain = reinterpret_cast<const Bytef*>(bytes.data());
    if (!packed || compress2(packed.get(), &length, plain, bytes.size(), Z_BEST_SPEED) != Z_OK) return false;
    bytes.assign(reinterpret_cast<const char*>(packed.get()), length);
    return true;
}
