// The selection of a raster document.
#pragma once

#include "Platform/Host/Document/Images/PaintDocuments.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

// The mask becomes the selection, and the document's; one that selects nothing leaves no selection.
void SelectPixels(PaintDocument& document, ChannelRef mask);
void SelectNothing(PaintDocument& document);

// Whether a pixel of the image is more than half selected, or lies under such a one that floats.
bool IsSelected(const PaintDocument& document, int32_t row, int32_t column);

// The selection as it is now, to be put back later. Whoever keeps a state owns its channels.
SelectionState TakeSelection(DocumentRef document);
void ExchangeSelection(SelectionState& state);
void DisposeSelection(const SelectionState& state);
// Whether it selects the same as what is selected now.
bool IsSameSelection(const SelectionState& state);

void RedrawPaintDocument(DocumentRef document);
void RedrawPaintArea(DocumentRef document, const PixelRect& area); // of the image

// The work fills in a step, and both are one change: "Undo Move" for the name "Move".
Status ChangePaint(const std::string& name, const std::function<Status(AnyBlock* step)>& work);
// A step that brings back the selection as it is now; the caller then gives the document another one.
Status NewSelectionStep(DocumentRef document, AnyBlock* step);

// What pixels that are lifted off or put down leave to a step: the selection and the pixels from before.
struct FloatStep {
    SelectionState selection;
    PixelUndoStep pixels;
};
bool UndoFloat(AnyBlock step, PaintUndoMessage message);

// The pixels of the image's channels, and a mask of their size, become the floating selection. Those of the
// colours are there; kept selections float when theirs are, too.
using Planes = std::vector<std::vector<uint8_t>>;
void FloatPlanes(PaintDocument& document, const PixelRect& place, const Planes& planes,
                 const std::vector<uint8_t>& mask);
// Bytes also from one-bit channels: 0 is black.
std::vector<uint8_t> Pixels(const Channel& channel, const PixelRect& area);

// Pixels that float, apart from the document: they can be put down also after it was closed.
struct LiftedPlane {
    int32_t index;   // of the image's channel that takes them
    ChannelRef live; // that channel
    Channel pixels;
    bool isMixed; // numbers of colours in a table aren't
};
// Where pixels were lifted off an image.
struct Origin {
    ShortPoint place;
    Channel selection;           // what was selected, also where the image is half transparent
    std::vector<int32_t> moving; // the channels that came along
    std::vector<Channel> image;  // those as they were before, in whole
    std::vector<Channel> lifted; // the pixels as they were then; these and the selection have their size
};
// The channels whose pixels go along with a selection, as far as they are edited: the colours, or the
// selections that were kept.
std::vector<int32_t> MovingChannels(const ImageDocInfo& info);
// Null for pixels that come from elsewhere.
std::shared_ptr<const Origin> OriginOf(const PaintDocument& document);
// As soon as they float, and before they leave a hole.
void NoteOrigin(const PaintDocument& document, const SelectionState& selected);

struct LiftedPixels {
    std::vector<LiftedPlane> planes;
    ChannelRef transparency; // which stays, with white under the colours; 0 for none
    int32_t wholeFrom;       // pixels of this opacity or more are put down as if all of them was seen
    Channel mask;
    std::shared_ptr<const Origin> origin;
};
LiftedPixels LiftedFrom(const PaintDocument& document);
// What is selected of floating pixels. Those from elsewhere are as a whole, also when they are half
// transparent.
Channel ShapeOf(const Channel& mask, const Origin* origin);
// What is selected, if anything: of the image, or of the float's own pixels while there is one.
std::optional<Channel> SelectedShape(const PaintDocument& document);
void PutDown(const LiftedPixels& pixels, ShortPoint place);
void SelectAt(PaintDocument& document, const LiftedPixels& pixels, ShortPoint place);

// Lifts the selected pixels off the image, leaving the background colour unless it's a copy.
Status FloatSelection(DocumentRef document, bool copy);
// Lets an image float, with its middle at the middle of a rectangle; the image stays the caller's.
Status FloatImage(DocumentRef document, ImageRef image, const ShortRect& over);
// Puts the floating pixels down where they are, and selects them there.
Status DefloatSelection(DocumentRef document, AnyBlock* step);
// The same as a change of its own, when something else is to be done.
void PutDownFloat(DocumentRef document);
// As long as one lives, floating pixels lie in the picture, for whoever writes it. They float again after
// that, and undo and redo know nothing of it.
class FloatInPicture {
public:
    explicit FloatInPicture(DocumentRef document);
    ~FloatInPicture();
    FloatInPicture(const FloatInPicture&) = delete;
    FloatInPicture& operator=(const FloatInPicture&) = delete;

private:
    const DocumentRef document;
    AnyBlock step = nullptr;
};
// Where pixels of this size can float, which may be outside of the image.
ShortPoint PlaceOfFloat(int32_t top, int32_t left, int32_t height, int32_t width);
void PlaceFloat(ImageDocInfo& info, int32_t top, int32_t left);
// Moves the selected pixels, as a change of its own.
Status MoveSelection(DocumentRef document, int32_t down, int32_t right);

// The selected pixels as an image of their own, which is the caller's; transparent around them.
Status GetPaintImage(DocumentRef document, ImageRef* image);

// Fills what was selected with the background colour.
void ClearPixels(const ImageDocInfo& info, const SelectionState& selected);
// The same for the channels alone that are edited.
void ClearEditedPixels(const ImageDocInfo& info, const SelectionState& selected);

const PaintUtilsSuite& PaintUtils();
