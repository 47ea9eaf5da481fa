#include "Platform/Host/Desk/Paint/Selection.h"

#include "Core/API/HostServices.h"
#include "Platform/Host/Desk/Paint/PaintMode.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>
#include <map>
#include <utility>

namespace {
struct ClosedSelections {
    std::map<int32_t, SelectionKind> kinds; // by raster document, as far as undo has gone back
};

// What of a tile is selected, empty when nothing is.
PixelRect SelectedPart(const Channel& mask, int32_t tile) {
    const PixelRect rect = mask.TileRect(tile);
    const int32_t value = mask.TileValue(tile);
    if (value != kTileMixed) return value > 0 ? rect : PixelRect{};
    const int32_t columns = rect.right - rect.left;
    uint8_t pixels[kTileSide * kTileSide];
    mask.Read(rect, pixels, columns, 1);
    PixelRect found = {rect.bottom, rect.right, rect.top, rect.left};
    for (int32_t row = rect.top; row < rect.bottom; ++row) {
        const uint8_t *first = pixels + (row - rect.top) * columns, *last = first + columns;
        const uint8_t* left = std::find_if(first, last, [](uint8_t pixel) { return pixel != 0; });
        if (left == last) continue;
        while (last[-1] == 0) --last;
        found = {std::min(found.top, row), std::min(found.left, rect.left + int32_t(left - first)), row + 1,
                 std::max(found.right, rect.left + int32_t(last - first))};
    }
    return found;
}
} // namespace

void SelectPixels(PaintDocument& document, ChannelRef mask) {
    ImageDocInfo& info = document.info;
    const Channel& selected = *FindChannel(mask);
    PixelRect bounds = {info.height, info.width, 0, 0};
    for (int32_t tile = 1; tile <= selected.CountTiles(); ++tile) {
        const PixelRect part = SelectedPart(selected, tile);
        if (IsEmpty(part)) continue;
        bounds = {std::min(bounds.top, part.top), std::min(bounds.left, part.left),
                  std::max(bounds.bottom, part.bottom), std::max(bounds.right, part.right)};
    }
    if (IsEmpty(bounds)) {
        DisposeChannel(mask);
        SelectNothing(document);
        return;
    }
    SelectNothing(document);
    info.selectionKind = kSelectionMask;
    info.selectionChannel = mask;
    info.selectionBounds = {int16_t(bounds.top), int16_t(bounds.left), int16_t(bounds.bottom),
                            int16_t(bounds.right)};
    info.selectionIsRect = false;
    info.edgesShown = true;
}

void SelectNothing(PaintDocument& document) {
    ImageDocInfo& info = document.info;
    info.selectionKind = kSelectionNone;
    info.selectionChannel = {};
    info.selectionBounds = info.imageRect;
    info.selectionIsRect = true;
    info.edgesShown = false;
    document.floatMask = {};
    for (ImageInfoChannel& channel : info.channels) channel.floatChannel = {};
}

bool IsSelected(const PaintDocument& document, int32_t row, int32_t column) {
    const bool isFloating = document.info.selectionKind == kSelectionFloating;
    const std::optional<Channel> mask = SelectedShape(document);
    if (isFloating) row -= document.info.floatPosition.v, column -= document.info.floatPosition.h;
    return mask && row >= 0 && column >= 0 && row < mask->Height() && column < mask->Width() &&
           mask->PixelAt(row, column) >= 128;
}

SelectionState TakeSelection(DocumentRef reference) {
    const PaintDocument& document = *FindPaintDocument(reference);
    const ImageDocInfo& info = document.info;
    SelectionState state{reference,
                         info.selectionKind,
                         info.selectionChannel,
                         info.selectionBounds,
                         info.selectionIsRect,
                         document.floatMask,
                         {},
                         info.floatPosition,
                         info.floatHeight,
                         info.floatWidth};
    std::ranges::transform(info.channels, state.floatChannels, &ImageInfoChannel::floatChannel);
    return state;
}

void DisposeSelection(const SelectionState& state) {
    DisposeChannel(state.channel);
    DisposeChannel(state.floatMask);
    for (const ChannelRef channel : state.floatChannels) DisposeChannel(channel);
}

static bool HasSamePixels(const Channel& mask, const Channel& other) {
    for (int32_t tile = 1; tile <= mask.CountTiles(); ++tile) {
        if (mask.SharesTile(other, tile)) continue;
        const PixelRect rect = mask.TileRect(tile);
        uint8_t pixels[2][kTileSide * kTileSide] = {};
        mask.Read(rect, pixels[0], kTileSide, 1);
        other.Read(rect, pixels[1], kTileSide, 1);
        if (!std::ranges::equal(pixels[0], pixels[1])) return false;
    }
    return true;
}

bool IsSameSelection(const SelectionState& state) {
    const PaintDocument* document = FindPaintDocument(state.document);
    if (!document || state.kind != document->info.selectionKind || state.kind == kSelectionFloating)
        return false;
    const Channel *before = FindChannel(state.channel), *now = FindChannel(document->info.selectionChannel);
    return before && now ? HasSamePixels(*before, *now) : before == now;
}

void RedrawPaintDocument(DocumentRef document) {
    const PaintDocument* painted = FindPaintDocument(document);
    if (painted && painted->object != kNoObject) InvalidateObject(painted->object, false);
}

void RedrawPaintArea(DocumentRef document, const PixelRect& area) {
    if (document != GetPaintEditDocument() || !FindPaintDocument(document))
        return RedrawPaintDocument(document);
    if (IsEmpty(area)) return;
    MeasurePaintView();
    const ShortRect shown = PixelsInView(FindPaintDocument(document)->info, area);
    InvalidateViewRect(&shown);
}

void ExchangeSelection(SelectionState& state) {
    PaintDocument* document = FindPaintDocument(state.document);
    if (!document) {
        // Outside paint mode nothing can float, and the image would be left with a hole.
        SelectionKind& kind =
            State<ClosedSelections>().kinds.try_emplace(state.document.value, kSelectionNone).first->second;
        std::swap(kind, state.kind);
        return SetUndoHalfway(kind == kSelectionFloating);
    }
    ImageDocInfo& info = document->info;
    std::swap(info.selectionKind, state.kind);
    std::swap(info.selectionChannel, state.channel);
    std::swap(info.selectionBounds, state.bounds);
    std::swap(info.selectionIsRect, state.isRect);
    std::swap(document->floatMask, state.floatMask);
    for (size_t i = 0; i < kMostImageChannels; ++i)
        std::swap(info.channels[i].floatChannel, state.floatChannels[i]);
    std::swap(info.floatPosition, state.floatPosition);
    std::swap(info.floatHeight, state.floatHeight);
    std::swap(info.floatWidth, state.floatWidth);
    info.edgesShown = info.selectionKind != kSelectionNone;
    RedrawPaintDocument(state.document);
}
