// Asking the host for pixels during a stroke, and handing them back.
#pragma once

#include "TOOLPROJ/brushwork/Frame/Painting.h"

// The input has the pixels from before the stroke, the output the present ones.
inline Rows Input(const FilterRecord& record) {
    return {record.inData, record.inRowBytes};
}
inline OutRows Output(const FilterRecord& record) {
    return {record.outData, record.outRowBytes};
}
inline OutRows Coverage(const FilterRecord& record) {
    return {record.hostProc->paintData, record.hostProc->paintRowBytes};
}

// An empty rectangle asks for nothing. The coverage of paintRect comes with each request.
inline Status AskForPlanes(FilterRecord& record, const ShortRect& input, const ShortRect& output,
                           int32_t first, int32_t count = 1) {
    record.inRect = input;
    record.outRect = output;
    record.inLoPlane = record.outLoPlane = int16_t(first);
    record.inHiPlane = record.outHiPlane = int16_t(first + count - 1);
    return record.advanceState();
}

// Stores what was written, and asks for nothing new.
inline Status HandBack(FilterRecord& record) {
    record.maskRect = record.hostProc->paintRect = {};
    return AskForPlanes(record, {}, {}, 0);
}

// Writes what the selection lets through of a coverage.
inline Status LimitToSelection(FilterRecord& record, const ShortRect& tile, const auto& coverage,
                               OutRows result) {
    record.maskRect = tile;
    const Status status = AskForPlanes(record, {}, {}, 0);
    record.maskRect = {};
    if (!status)
        Combine(ImageOps().CombineMaskRows, tile, coverage(), {record.maskData, record.maskRowBytes}, result);
    return status;
}

inline Transparency TransparencyOf(const FilterRecord& record) {
    if (record.imageMode == kBitmapMode || !(record.inTransparencyMask || record.outTransparencyMask))
        return {};
    return {GetPaintMaskChannel(record.hostProc->documentRef), record.outTransparencyMask != 0};
}

// The others are kept selections, which are edited with the colours and lie over nothing.
inline bool IsColorPlane(const FilterRecord& record, int32_t plane) {
    return record.hostProc->planeChannelIds[plane] < host->GetModeChannelCount(record.imageMode);
}
// What it means for the planes that were asked for.
inline Transparency TransparencyOfPlanes(const FilterRecord& record) {
    return IsColorPlane(record, record.outLoPlane) ? TransparencyOf(record) : Transparency{};
}
// The mask to take colours off and lay them over again, when the transparency stays as it is.
inline ChannelRef FixedMaskOf(const FilterRecord& record) {
    const Transparency transparency = TransparencyOfPlanes(record);
    return transparency.isPainted ? ChannelRef() : transparency.mask;
}

inline int32_t CountColorPlanes(const FilterRecord& record) {
    return record.outTransparencyMask ? record.outLayerPlanes : record.planes;
}

constexpr int32_t kColorBytes = 4; // of foreColor and backColor; further planes have a fixed value
