#include "Core/API/PixelOps.h"
#include "TOOLPROJ/kits/tools/NumberFields.h"
#include "TOOLPROJ/pixelfx/Commands.h"
#include "TOOLPROJ/pixelfx/Select/SelectionChange.h"

#include <algorithm>
#include <vector>

namespace {
uint8_t ServeDialog(HWND dialog, int32_t item, uint32_t message, void*) {
    constexpr int32_t kRadius = 101;
    constexpr double kLargest = 250;
    int32_t& radius = *static_cast<int32_t*>(host->GetDialogUserData(dialog));
    if (message == kMsgDialogInit) {
        DialogItemSpec spec;
        spec.item = kRadius;
        spec.maximum = Fixed(kLargest * kFixedOne);
        spec.decimals = 0;
        host->AddNumberItem(dialog, &spec);
        host->SetDialogItemRange(dialog, kRadius, 0, kLargest, 0, 1);
        host->SetDialogItemValue(dialog, kRadius, radius);
        return 1;
    }
    if (message != kMsgDialogItemHit) return 0;
    if (item == kCancelItem) {
        host->EndDialog(dialog, kUserCanceled);
    } else if (item == kOKItem && ValidateNumbers(dialog, {{kRadius}})) {
        radius = int32_t(host->GetDialogItemValue(dialog, kRadius));
        host->EndDialog(dialog, kNoError);
    }
    return 1;
}

Status AskForRadius(int32_t* radius) {
    constexpr int32_t kDialog = 5399, kTitle = 18051;
    DialogRecord record{};
    record.instance = moduleInstance;
    record.dialogId = kDialog;
    record.procedure = ServeDialog;
    record.userData = radius;
    record.title = LoadResString(kTitle);
    return Status(host->RunModalDialog(&record));
}

class MaskBlur {
public:
    MaskBlur(ChannelRef from, ChannelRef to, int32_t radius)
        : channels(*hostGlobals->hostServices->channels), from(from), to(to) {
        hostGlobals->hostServices->imageOps->MakeGaussianWeights(radius, weights, &length);
    }

    Status Blur(const PixelRect& area) {
        const int32_t margin = length - 1, rows = area.bottom - area.top, columns = area.right - area.left;
        const int32_t paddedRows = rows + 2 * margin, paddedColumns = columns + 2 * margin;
        const PixelRect around{area.top - margin, area.left - margin, area.bottom + margin,
                               area.right + margin};
        padded.resize(size_t(paddedRows) * size_t(paddedColumns));
        if (const Status status =
                channels.ReadChannelRectScaled(from, &around, padded.data(), paddedColumns, 1, kFixedOne))
            return status;
        // Most of an image lies far from the selection's edge.
        const uint8_t first = padded[0];
        if (std::all_of(padded.begin(), padded.end(), [=](uint8_t pixel) { return pixel == first; }))
            return channels.FillChannelRect(to, &area, first);

        const HostImageOps& ops = *hostGlobals->hostServices->imageOps;
        between.resize(size_t(paddedRows) * size_t(columns));
        blurred.resize(size_t(rows) * size_t(columns));
        for (int32_t row = 0; row < paddedRows; ++row)
            ops.ConvolveRun(columns, &padded[size_t(row) * size_t(paddedColumns) + size_t(margin)], 1,
                            &between[size_t(row) * size_t(columns)], 1, weights, length);
        ops.ConvolveColumns(rows, columns, &between[size_t(margin) * size_t(columns)], columns,
                            blurred.data(), columns, weights, length);
        return channels.WriteChannelRect(to, &area, blurred.data(), columns, 1);
    }

private:
    const ChannelSuite& channels;
    ChannelRef from, to;
    int32_t weights[2048];
    int32_t length; // of the weights: the middle one and those to one side
    std::vector<uint8_t> padded, between, blurred;
};

Status Feather(DocumentRef document, SelectionChange& change, int32_t radius) {
    constexpr int32_t kSide = 4 * kTileSide;
    constexpr int32_t kTitle = 18051;
    const ImageDocInfo& info = *host->GetImageDocInfo(document);
    MaskBlur blur(info.selectionChannel, change.mask, radius);
    Status status = kNoError;
    change.session->BeginPaintProgress(document, LoadResString(kTitle));
    for (int32_t top = 0; top < info.height && !status; top += kSide) {
        for (int32_t left = 0; left < info.width && !status; left += kSide) {
            status = blur.Blur(
                {top, left, std::min(top + kSide, info.height), std::min(left + kSide, info.width)});
            if (!status) status = change.session->CheckPaintContinue(document);
        }
        change.session->UpdatePaintProgress(document, std::min(top + kSide, info.height), info.height);
    }
    change.session->EndPaintProgress(document);
    return status;
}
} // namespace

void RunFeather(int16_t) {
    constexpr int32_t kAction = 18130, kUndoText = 18140;
    const DocumentRef document = host->GetPaintEditDocument();
    const ImageDocInfo* info = document ? host->GetImageDocInfo(document) : nullptr;
    if (!info || info->selectionKind != kSelectionMask) return;
    int32_t radius = 5;
    Status status = AskForRadius(&radius);
    if (!status) {
        SelectionChange change(document, kUndoText);
        status = change.Begin();
        if (!status) status = Feather(document, change, radius);
        if (!status) status = change.Keep();
    }
    host->ReportError(status, LoadResString(kAction), nullptr);
}
