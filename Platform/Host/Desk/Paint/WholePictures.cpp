#include "Platform/Host/Desk/Paint/WholePictures.h"

#include "Core/API/HostServices.h"
#include "Platform/Host/Desk/Paint/ChannelsPalette.h"
#include "Platform/Host/Desk/Paint/PaintMode.h"
#include "Platform/Host/Desk/Paint/Selection.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Images/LinkedPictures.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>
#include <utility>

namespace {
// Gives an object another picture, which undo exchanges for the old one.
class PictureChange : public UndoRecord {
public:
    PictureChange(ObjectRef object, PictureState&& other) : object(object), other(std::move(other)) {
        Exchange();
    }
    void Undo() override { Exchange(); }
    void Redo() override { Exchange(); }
    size_t Size() const override { return OwnBytesOf(other.image) + OwnBytesOf(other.mask); }

private:
    void Exchange() {
        PaintContents* contents = PaintContentsOf(object);
        if (!contents) return;
        std::swap(static_cast<PictureState&>(*contents), other);
        if (PaintDocument* painted = FindPaintDocumentOf(object)) {
            const bool isOtherMode = painted->info.mode != contents->Painted()->mode;
            ChangePaintedImage(*painted, contents->Painted());
            if (isOtherMode) TellPaintTool(kMsgPaintImageModeChanged);
            UpdateChannelsPalette();
        }
        InvalidateObject(object, false);
    }

    ObjectRef object;
    PictureState other;
};
} // namespace

// Kept selections mostly stay in the image while its pixels float.
static bool FloatsWithEdited(const ImageDocInfo& info) {
    return std::ranges::any_of(info.channels, [](const ImageInfoChannel& channel) {
        return channel.targeted && channel.floatChannel;
    });
}

void MakeWhole(PictureState& picture) {
    picture.whole = {};
    const bool isLinked = IsLinked(picture);
    ImageRef copy;
    if ((!isLinked && !picture.mask) ||
        DuplicateImageDoc(isLinked ? WholeImageToPaintOn(picture) : ImageRef(picture.image), &copy) !=
            kNoError)
        return;
    HeldImage whole(copy);
    picture.wholeHasMask = TakeTransparency(copy, picture.mask);
    if (isLinked || picture.wholeHasMask) picture.whole = std::move(whole);
}

DocumentRef OpenPicture(ObjectRef object) {
    PaintContents* contents = PaintContentsOf(object);
    if (!contents || !contents->image) return {};
    MakeWhole(*contents);
    return OpenPaintDocument(contents->Painted(), object);
}

void ClosePicture(DocumentRef document) {
    const PaintDocument* painted = FindPaintDocument(document);
    PaintContents* contents = painted ? PaintContentsOf(painted->object) : nullptr;
    ClosePaintDocument(document);
    if (contents) contents->whole = {};
}

void PreparePixelChange(DocumentRef document) {
    const PaintDocument* painted = FindPaintDocument(document);
    if (painted && !FloatsWithEdited(painted->info)) PutDownFloat(document);
    const PaintContents* before = painted ? PaintContentsOf(painted->object) : nullptr;
    if (before && before->whole)
        ChangePicture(painted->object, {before->whole, before->PaintedMask(), {}, {}});
}

void ChangePicture(ObjectRef object, PictureState&& picture) {
    RecordUndo(std::make_unique<PictureChange>(object, std::move(picture)));
}
