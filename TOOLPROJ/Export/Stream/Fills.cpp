// The choice among the kinds of fill, and textures.
#include "TOOLPROJ/Export/Stream/Stream.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <bit>

using enum Element;

namespace {
constexpr Checker Check{"CEXINSOFILT"};
constexpr int16_t kPatternNumber = 9;

// Empty when it can't be drawn.
std::vector<uint8_t> DrawTexture(PictureRef picture, int32_t width, int32_t height) {
    const FixedRect frame{0, 0, height << 16, width << 16};
    Owned<OffscreenRef, &HostProcs::DisposeOffscreen> offscreen;
    if (host->NewOffscreen(&frame, 24, offscreen.Receive()) != kNoError) return {};
    host->BeginOffscreenDrawing();
    const OnExit end([] { host->EndOffscreenDrawing(0); });
    if (!host->LockOffscreen(offscreen.Get())) return {};
    host->DrawPicture(picture, &frame);
    host->UnlockOffscreen(offscreen.Get());
    PSPixelMap pixels;
    host->GetOffscreenPixelMap(offscreen.Get(), &pixels);
    return PackRows(pixels, 0, height, width * 3);
}

bool WriteTexture(DrawingStream& stream, AttributeRef fill) {
    const int16_t owner = host->FindToolIndex(kFillTexture);
    if (owner == -1) return false;
    FillPictureParams request{host->GetFillRecord(fill), nullptr};
    host->CallTool(owner, nullptr, kMsgFillGetPicture, &request);
    const OwnedBlock<uint8_t> block(request.picture);
    if (!block) return false;
    const auto picture = std::bit_cast<PictureRef>(request.picture);
    FixedRect frame;
    host->GetPictureFrame(picture, &frame);
    const int32_t width = (frame.right - frame.left) >> 16, height = (frame.bottom - frame.top) >> 16;
    if (!Check(width > 0, "width > 0") || !Check(height > 0, "height > 0")) return false;
    const std::vector<uint8_t> pixels = DrawTexture(picture, width, height);
    if (pixels.empty()) return false;

    const ElementPoint size[] = {ToCells(0, height), ToCells(width, 0)};
    stream.Send<CColourSelectionMode>(kDirectColours);
    stream.Send<CPatternTable>(kPatternNumber, width, height, kRgbCells, pixels.data());
    stream.Send<CColourSelectionMode>(kIndexedColours);
    stream.Send<CPatternSize>(size);
    stream.Send<CPatternIndex>(kPatternNumber);
    stream.Send<CColourSelectionMode>(ColourSelectionMode(stream));
    stream.Send<CInteriorStyle>(CPATTERN);
    WriteObjectOrigin(stream);
    return true;
}
} // namespace

void WritePlainFill(DrawingStream& stream, const StreamColour& colour, InteriorStyle style) {
    stream.Send<CInteriorStyle>(style);
    stream.Send<CFillColour>(colour);
}

void WriteObjectOrigin(DrawingStream& stream) {
    const ElementPoint origin = ToCells(ZVFixedPoint{stream.objectRect.top, stream.objectRect.left});
    stream.Send<CFillReferencePoint>(&origin);
}

void WriteFill(DrawingStream& stream, const ViewInk& ink) {
    switch (ink.kind) {
    case kFillColor:
        return WritePlainFill(stream, ToStreamColour(stream, ink.color));
    case kFillGradient:
        return WriteGradient(stream, ink.attribute);
    case kFillHatch:
        return WriteHatch(stream, ink.attribute);
    case kFillTexture:
        if (!WriteTexture(stream, ink.attribute))
            WritePlainFill(stream, ToStreamColour(stream, kWhiteRgb), CPATTERN);
        return;
    }
    WritePlainFill(stream, ToStreamColour(stream, kWhiteRgb));
}
