#include "TOOLPROJ/kits/raster/Tiles.h"

#include "Core/API/PixelOps.h"
#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/kits/raster/Matte.h"

// Calls work(rows, pixels, mask, mask row bytes) with the part of a tile that a rectangle covers.
template <class Work> static Status WithMaskTile(ChannelRef mask, const ShortRect& rect, Work work) {
    const ChannelSuite& channels = *hostGlobals->hostServices->channels;
    const int32_t tile = channels.FindChannelTile(mask, rect.top, rect.left);
    PixelRect bounds;
    channels.GetChannelTileOrigin(mask, tile, &bounds);
    TileLock lock;
    if (const Status status = channels.LockChannelTile(mask, tile, kTileRead, &lock)) return status;
    work(rect.bottom - rect.top, rect.right - rect.left,
         lock.data + ptrdiff_t(rect.top - bounds.top) * lock.rowBytes + (rect.left - bounds.left),
         lock.rowBytes);
    channels.UnlockChannelTile(mask, tile);
    return kNoError;
}

Status MatteTileRect(ChannelRef mask, const ShortRect* rect, int32_t planes, const uint8_t* source,
                     int32_t sourceRowBytes, uint8_t* destination, int32_t destinationRowBytes) {
    return WithMaskTile(
        mask, *rect, [&](int32_t rows, int32_t pixels, const uint8_t* tile, int32_t tileRowBytes) {
            if (planes == 1)
                hostGlobals->hostServices->imageOps->MatteRows(rows, pixels, source, sourceRowBytes, tile,
                                                               tileRowBytes, destination,
                                                               destinationRowBytes);
            else
                MatteRows(rows, pixels, planes, source, sourceRowBytes, tile, tileRowBytes, destination,
                          destinationRowBytes);
        });
}

Status UnmatteTileRect(ChannelRef mask, const ShortRect* rect, int32_t planes, const uint8_t* source,
                       int32_t sourceRowBytes, uint8_t* destination, int32_t destinationRowBytes) {
    return WithMaskTile(
        mask, *rect, [&](int32_t rows, int32_t pixels, const uint8_t* tile, int32_t tileRowBytes) {
            if (planes == 1)
                hostGlobals->hostServices->imageOps->UnmatteRows(rows, pixels, source, sourceRowBytes, tile,
                                                                 tileRowBytes, destination,
                                                                 destinationRowBytes);
            else
                UnmatteRows(rows, pixels, planes, source, sourceRowBytes, tile, tileRowBytes, destination,
                            destinationRowBytes);
        });
}

Status CompositeTileRectPlanes(ChannelRef mask, const ShortRect* rect, int32_t planes, const uint8_t* source,
                               int32_t sourceRowBytes, const uint8_t* coverage, int32_t coverageRowBytes,
                               uint8_t* destination, int32_t destinationRowBytes, const uint8_t* color) {
    return WithMaskTile(
        mask, *rect, [&](int32_t rows, int32_t pixels, const uint8_t* tile, int32_t tileRowBytes) {
            for (int32_t plane = 0; plane < planes; ++plane)
                CompositePlaneRows(rows, pixels, source + plane, sourceRowBytes, planes, tile, tileRowBytes,
                                   coverage, coverageRowBytes, destination + plane, destinationRowBytes,
                                   planes, color[plane]);
        });
}
