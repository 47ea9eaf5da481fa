#include "TOOLPROJ/rasterio/Gif/Reader.h"

#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/rasterio/Gif/Format.h"
#include "TOOLPROJ/rasterio/Gif/Histogram.h"

#include <cstring>

namespace {
// After the first failure nothing more is read, and all values are 0.
class GifInput {
public:
    explicit GifInput(const FileSpec* file) { status = host->OpenInputFile(file, stream.Receive()); }

    // Null skips them.
    void Read(void* bytes, uint32_t count) {
        if (status == kNoError && count > 0) status = host->ReadStreamBytes(stream.Get(), bytes, count);
    }
    uint8_t Byte() {
        uint8_t byte = 0;
        Read(&byte, 1);
        return status == kNoError ? byte : 0;
    }
    int16_t Short() {
        const uint8_t low = Byte();
        return int16_t(low | Byte() << 8);
    }
    std::vector<Rgb> Table(uint8_t flags) {
        std::vector<Rgb> table(CountGifTableEntries(flags));
        Read(table.data(), uint32_t(table.size() * sizeof(Rgb)));
        return table;
    }
    void SkipSubBlocks() {
        while (const uint8_t length = Byte()) Read(nullptr, length);
    }
    std::vector<uint8_t> SubBlocks() {
        std::vector<uint8_t> bytes;
        while (const uint8_t length = Byte()) {
            bytes.resize(bytes.size() + length);
            Read(&bytes[bytes.size() - length], length);
        }
        return bytes;
    }
    void Refuse() {
        if (status == kNoError) status = kErrBadFileData;
    }

    Status status;

private:
    Owned<StreamRef, &HostProcs::CloseInputFile> stream;
};

struct GifReadState {
    std::vector<Rgb> globalTable, localTable;
    GifFrame frame{}; // what the blocks so far say of the next one
};

void CheckGifSignature(GifInput& input) {
    char signature[3] = {};
    input.Read(signature, sizeof signature);
    if (std::memcmp(signature, "GIF", sizeof signature) != 0) input.Refuse();
}

void ReadGifScreen(GifInput& input, GifReadState& state, GifStructure& structure) {
    constexpr uint32_t kVersionBytes = 3, kBackgroundAndAspectBytes = 2;
    input.Read(nullptr, kVersionBytes);
    structure.screenWidth = input.Short();
    structure.screenHeight = input.Short();
    const uint8_t flags = input.Byte();
    input.Read(nullptr, kBackgroundAndAspectBytes);
    state.globalTable = input.Table(flags);
}

void ReadGifImageDescriptor(GifInput& input, GifReadState& state) {
    GifFrame& frame = state.frame;
    for (int16_t* field : {&frame.left, &frame.top, &frame.width, &frame.height}) *field = input.Short();
    const uint8_t flags = input.Byte();
    frame.imageFlags = (flags & kGifHasTable ? kFrameHasOwnTable : 0) |
                       (flags & kGifInterlaced ? kFrameInterlaced : 0) |
                       (flags & kGifSorted ? kFrameSortedTable : 0);
    state.localTable = input.Table(flags);
}

void ReadGifControlExtension(GifInput& input, GifFrame& frame) {
    const uint8_t flags = input.Byte(), disposal = flags & kGifDisposal;
    frame.delay = uint16_t(input.Short());
    const uint8_t index = input.Byte();
    frame.transparentIndex = flags & kGifHasTransparentIndex ? index : 0;
    frame.controlFlags = (flags & kGifHasTransparentIndex ? kFrameHasTransparency : 0) |
                         (flags & kGifWaitsForUser ? kFrameWaitsForUser : 0) |
                         (disposal == kGifKeep ? kFrameStays : 0) |
                         (disposal == kGifRestoreBackground ? kFrameRestoresBackground : 0) |
                         (disposal == kGifRestorePrevious ? kFrameRestoresPrevious : 0);
}

// The first block of each has a fixed size, whatever its size byte says.
void ReadGifExtension(GifInput& input, GifFrame& frame) {
    constexpr uint32_t kPlainTextBytes = 12, kApplicationBytes = 11;
    const uint8_t label = input.Byte();
    if (label != kGifComment) input.Byte();
    if (label == kGifControl)
        ReadGifControlExtension(input, frame);
    else if (label == kGifPlainText || label == kGifApplication)
        input.Read(nullptr, label == kGifPlainText ? kPlainTextBytes : kApplicationBytes);
    else if (label != kGifComment)
        input.Refuse();
    input.SkipSubBlocks();
}

// Whether each code that a decoder needs is in its table by then. The imaging library makes up pixels for
// those that aren't. Only the lengths of the strings are kept.
bool AreCodesInTable(const std::vector<uint8_t>& data, int32_t codeSize, int64_t pixels) {
    constexpr int32_t kWidestCode = 12;
    if (codeSize >= kWidestCode) return false;
    const uint32_t clearCode = 1u << codeSize, endCode = clearCode + 1;
    std::vector<int32_t> lengths(1 << kWidestCode, 1);
    uint32_t nextCode = endCode + 1, pending = 0;
    int32_t width = codeSize + 1, pendingCount = 0, lastLength = 0;
    for (auto byte = data.begin(); pixels > 0;) {
        for (; pendingCount < width && byte != data.end(); pendingCount += 8)
            pending |= uint32_t(*byte++) << pendingCount;
        const uint32_t code = pending & ((1u << width) - 1);
        if (pendingCount < width || code == endCode) return false;
        pending >>= width;
        pendingCount -= width;
        if (code == clearCode) {
            nextCode = endCode + 1;
            width = codeSize + 1;
            lastLength = 0;
            continue;
        }
        if (lastLength > 0 && nextCode < lengths.size()) lengths[nextCode++] = lastLength + 1;
        if (code >= nextCode) return false;
        if (nextCode == 1u << width && width < kWidestCode) ++width;
        lastLength = lengths[code];
        pixels -= lastLength;
    }
    return true;
}

void SkipGifImageData(GifInput& input, int32_t codeSize, const GifFrame& frame, bool checksCodes) {
    if (!checksCodes) return input.SkipSubBlocks();
    if (!AreCodesInTable(input.SubBlocks(), codeSize,
                         int64_t(uint16_t(frame.width)) * uint16_t(frame.height)))
        input.Refuse();
}

// A control extension holds for one image.
void AddGifFrameFromState(GifReadState& state, GifStructure& structure) {
    GifFrame& frame = structure.frames.emplace_back(state.frame);
    const std::vector<Rgb>& table =
        frame.imageFlags & kFrameHasOwnTable ? state.localTable : state.globalTable;
    if (frame.controlFlags & kFrameHasTransparency && frame.transparentIndex < table.size()) {
        const auto [red, green, blue] = table[frame.transparentIndex];
        frame.transparentColor = {uint16_t(red * 257), uint16_t(green * 257), uint16_t(blue * 257)};
    }
    state.frame.delay = state.frame.controlFlags = state.frame.transparentIndex = 0;
}

void ReadGifBlocks(GifInput& input, GifReadState& state, GifStructure& structure) {
    constexpr uint8_t kLeastCodeSize = 2, kMostCodeSize = 32; // with which an image's data begins
    for (uint8_t kind = input.Byte(); input.status == kNoError && kind != kGifTrailer; kind = input.Byte()) {
        if (kind == kGifExtension) {
            ReadGifExtension(input, state.frame);
        } else if (kind == kGifImageDescriptor) {
            ReadGifImageDescriptor(input, state);
        } else if (kind >= kLeastCodeSize && kind <= kMostCodeSize) {
            SkipGifImageData(input, kind, state.frame, structure.checksCodes);
            if (input.status == kNoError) AddGifFrameFromState(state, structure);
        } else {
            input.Refuse();
        }
    }
}
} // namespace

int32_t IsGifFile(const FileSpec* file) {
    GifInput input(file);
    CheckGifSignature(input);
    return input.status == kNoError;
}

Status ReadGifStructure(const FileSpec* file, GifStructure& structure) try {
    GifInput input(file);
    GifReadState state;
    CheckGifSignature(input);
    ReadGifScreen(input, state, structure);
    ReadGifBlocks(input, state, structure);
    return input.status;
} catch (const std::bad_alloc&) {
    return kOutOfMemory;
}
