// Copied pixels. They can be pasted into an image, where they float, and into a document as a picture.
#include "Core/API/HostServices.h"
#include "Core/API/PaintObjects.h"
#include "Core/API/PixelOps.h"
#include "Platform/Host/Desk/Paint/Paint.h"
#include "Platform/Host/Desk/Paint/PixelChange.h"
#include "Platform/Host/Desk/Paint/Selection.h"
#include "Platform/Host/Desk/Paint/WholePictures.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Text/CopiedText.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Suites.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <optional>
#include <utility>

namespace {
struct PixelClipboard {
    ImageRef pixels;
    // Where they lay on the page.
    FixedRect frame;
    std::optional<Matrix> matrix;
};

PaintDocument* Edited() {
    return FindPaintDocument(GetPaintEditDocument());
}

// The part of an object's frame in which some of its pixels lie.
FixedRect FrameOf(const ShortRect& pixels, const PaintDocument& painted) {
    FixedRect whole{};
    GetObjectLocalBounds(painted.object, &whole);
    const auto part = [](Fixed from, Fixed to, int32_t pixel, int32_t count) {
        return Fixed(from + (int64_t(to) - from) * pixel / count);
    };
    const auto [height, width] = std::pair(painted.info.height, painted.info.width);
    return {part(whole.top, whole.bottom, pixels.top, height),
            part(whole.left, whole.right, pixels.left, width),
            part(whole.top, whole.bottom, pixels.bottom, height),
            part(whole.left, whole.right, pixels.right, width)};
}

ShortRect PastePlace(const PaintDocument& document) {
    return document.info.selectionKind == kSelectionMask ? document.info.selectionBounds
                                                         : document.info.imageRect;
}
} // namespace

Status CopySelection(Fixed resolution) {
    const PaintDocument* edited = Edited();
    ImageRef copy;
    const Status status = GetPaintImage(GetPaintEditDocument(), &copy);
    if (status != kNoError) return status;
    copy->hResolution = copy->vResolution = resolution;
    ForgetCopiedPixels();
    ForgetCopiedText();
    PixelClipboard& clipboard = State<PixelClipboard>();
    clipboard = {copy, FrameOf(edited->info.selectionBounds, *edited), std::nullopt};
    if (Matrix matrix; GetObjectMatrix(edited->object, &matrix)) clipboard.matrix = matrix;
    return kNoError;
}

Status CutSelection() {
    const PaintDocument* edited = Edited();
    if (!edited) return kBadParameter;
    const Status status = CopySelection(edited->info.image->hResolution);
    return status ? status : ClearSelection("Cut");
}

Status ClearSelection(const std::string& name) {
    PaintDocument* edited = Edited();
    if (!edited) return kBadParameter;
    const DocumentRef document = GetPaintEditDocument();
    if (edited->info.selectionKind == kSelectionFloating)
        return ChangePaint(name, [&](AnyBlock* step) {
            const Status kept = NewSelectionStep(document, step);
            if (kept == kNoError) SelectNothing(*edited);
            return kept;
        });
    BeginUndoableChange();
    SetUndoTexts(("Undo " + name).c_str(), ("Redo " + name).c_str());
    PreparePixelChange(document);
    ReplacedPixels replaced;
    const ImageDocInfo& info = edited->info;
    for (int16_t i = 0; i < info.image->channelCount; ++i)
        replaced.push_back({i, *FindChannel(info.image->channels[i].channel)});
    ClearEditedPixels(info, TakeSelection(document));
    RecordPixelChange(document, std::move(replaced));
    return EndUndoableChange(kNoError);
}

Status PasteClipboard() {
    const PaintDocument* edited = Edited();
    if (!edited) return kBadParameter;
    return FloatImage(GetPaintEditDocument(), State<PixelClipboard>().pixels, PastePlace(*edited));
}

Status PasteIntoSelection() {
    const PaintDocument* edited = Edited();
    if (!edited || edited->info.selectionKind != kSelectionMask) return PasteClipboard();
    const Channel selection = *FindChannel(edited->info.selectionChannel);
    if (const Status status = PasteClipboard()) return status;
    Channel& mask = *FindChannel(edited->floatMask);
    const int32_t rows = mask.Height(), columns = mask.Width();
    const ShortPoint place = edited->info.floatPosition;
    std::vector<uint8_t> pasted(size_t(rows) * size_t(columns)), selected(pasted.size());
    mask.Read(mask.Bounds(), pasted.data(), columns, 1);
    selection.Read({place.v, place.h, place.v + rows, place.h + columns}, selected.data(), columns, 1);
    hostGlobals->hostServices->imageOps->CombineMaskRows(rows, columns, pasted.data(), columns,
                                                         selected.data(), columns, pasted.data(), columns);
    mask.Write(mask.Bounds(), pasted.data(), columns, 1);
    return kNoError;
}

bool HasCopiedPixels() {
    return bool(State<PixelClipboard>().pixels);
}

void ForgetCopiedPixels() {
    DisposeImageDoc(std::exchange(State<PixelClipboard>().pixels, {}));
}

Status NewPictureOfCopiedPixels(ObjectRef* picture) {
    const PixelClipboard& clipboard = State<PixelClipboard>();
    const void* suite = nullptr;
    GetBasicSuite()->AcquireSuite("KTR ZV Paint Object Suite", 1, &suite);
    ImageRef copy;
    Status status = DuplicateImageDoc(clipboard.pixels, &copy);
    if (status != kNoError) return status;
    status =
        static_cast<const PaintObjectSuite*>(suite)->NewPaintObjectWithImage(&clipboard.frame, copy, picture);
    if (status != kNoError) {
        DisposeImageDoc(copy);
    } else if (clipboard.matrix) {
        SetObjectMatrix(*picture, &*clipboard.matrix);
    }
    return status;
}
