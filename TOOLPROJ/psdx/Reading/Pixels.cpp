#include "TOOLPROJ/kits/tools/Rectangles.h"
#include "TOOLPROJ/psdx/Reading/Reader.h"

#include <cstdio>
#include <cstring>

namespace {
// What a row lacks is 0.
void DecodePackBits(std::span<const uint8_t> source, uint8_t* destination, size_t count) {
    size_t at = 0, made = 0;
    while (made < count && at + 1 < source.size()) {
        const int32_t code = source[at++];
        if (code < 128) {
            const size_t length = std::min({size_t(code + 1), count - made, source.size() - at});
            std::memcpy(destination + made, &source[at], length);
            at += length;
            made += length;
        } else if (code > 128) {
            const size_t length = std::min(size_t(257 - code), count - made);
            std::memset(destination + made, source[at++], length);
            made += length;
        }
    }
    std::memset(destination + made, 0, count - made);
}

Status StoreReadStrip(ChannelRef channel, const PixelRect& strip, const uint8_t* stripData,
                      int32_t rowBytes) {
    return Channels().GetChannelDepth(channel) == 1
               ? Channels().WriteChannelBits(channel, &strip, stripData, rowBytes, 0)
               : Channels().WriteChannelRect(channel, &strip, stripData, rowBytes, 1);
}

OwnedImage NewImage(const PsdReadState& state, ImageMode mode, int32_t rows, int32_t columns) {
    ImageRef image;
    Check(Images().NewImageDoc(mode, rows, columns, false, &image));
    image->hResolution = image->displayResolution = state.hResolution;
    image->vResolution = state.vResolution;
    return OwnedImage(static_cast<ImageDoc*>(image));
}

void AddChannel(ImageDoc& image) {
    ImageChannel added{{}, 1, "", 255, 0, 0, 128, ++image.nextChannelId};
    Check(Channels().NewChannel(image.height, image.width, 8, &added.channel));
    std::snprintf(added.name, sizeof added.name, "#%d", image.channelCount + 1);
    image.channels[image.channelCount++] = added;
}
} // namespace

OwnedImage MakeMaskImage(const PsdReadState& state, int32_t rows, int32_t columns) {
    return NewImage(state, kGrayMode, rows, columns);
}

OwnedImage MakeReadImage(const PsdReadState& state, int32_t rows, int32_t columns, int32_t channels) {
    if (state.depth != (state.mode == kBitmapMode ? 1 : 8))
        Check(kImageRefused, state.depth > 8 ? kTextTooDeep : kTextUnknownMode);
    for (const Fixed resolution : {state.hResolution, state.vResolution})
        if (resolution < kLeastResolution || resolution > kMostResolution)
            Check(kImageRefused, kTextOddResolution);
    OwnedImage image = NewImage(state, state.mode == kDuotoneMode ? kGrayMode : state.mode, rows, columns);
    // The host's further channels have eight bits, those of a bitmap file one.
    while (state.mode != kBitmapMode && image->channelCount < std::min(channels, kMostChannels + 1))
        AddChannel(*image);
    if (state.mode == kIndexedMode) {
        uint8_t* const palette = Images().GetImageDocPalette(RefOf(image));
        if (!palette) Check(kOutOfMemory);
        std::ranges::copy(state.palette, palette);
    }
    Images().SetImageDocName(RefOf(image), state.fileName.c_str());
    return image;
}

std::vector<uint8_t> StripReader::ReadRowLengths(int32_t rows) {
    const bool isRaw = input.InRange(kRaw, kRunLengths, kTextUnknownCompression) == kRaw;
    return input.Bytes(isRaw ? 0 : size_t(rows) * 2);
}

void StripReader::ReadPsdChannel(ChannelRef channel, const PixelRect& place, const uint8_t* rowLengths) {
    const int32_t rows = RectHeight(place), columns = RectWidth(place);
    const size_t rowBytes = size_t(columns * Channels().GetChannelDepth(channel) + 7) / 8;
    const auto packedLength = [&](int32_t row) -> size_t {
        return rowLengths ? BigEndian<uint16_t>(rowLengths + size_t(row) * 2) : 0;
    };
    for (int32_t top = 0, bottom; top < rows; top = bottom) {
        progress.StopIfCanceled();
        // The packed rows come first in the buffer, the decoded ones after them.
        size_t packed = packedLength(top), decoded = rowBytes;
        for (bottom = top + 1;
             bottom < rows && packed + decoded + packedLength(bottom) + rowBytes < buffer.size(); ++bottom) {
            packed += packedLength(bottom);
            decoded += rowBytes;
        }
        input.Read(buffer.data(), uint32_t(rowLengths ? packed : decoded));
        const uint8_t* source = buffer.data();
        for (int32_t row = top; rowLengths && row < bottom; source += packedLength(row++))
            DecodePackBits({source, packedLength(row)}, &buffer[packed + size_t(row - top) * rowBytes],
                           rowBytes);
        Check(StoreReadStrip(channel, {place.top + top, place.left, place.top + bottom, place.right},
                             &buffer[packed], int32_t(rowBytes)));
        done += bottom - top;
        progress.Update(done, total);
    }
}
