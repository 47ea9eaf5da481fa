// Selected pixels that are moved. Each move puts them down, so that whoever looks at the picture sees them in
// it. But as long as nobody has changed the picture or its selection since, the next one takes them up again:
// what they covered comes back, and so does what went over the edge.
#include "Platform/Host/Desk/Paint/Selection.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <memory>
#include <optional>
#include <utility>

namespace {
bool IsUntouched(ChannelRef reference, const Channel& before) {
    const Channel* channel = FindChannel(reference);
    if (!channel || channel->CountTiles() != before.CountTiles()) return false;
    for (int32_t tile = 1; tile <= channel->CountTiles(); ++tile)
        if (!channel->SharesTile(before, tile)) return false;
    return true;
}

class MovedPixels {
public:
    // While they float.
    explicit MovedPixels(DocumentRef reference)
        : document(reference), object(FindPaintDocument(reference)->object),
          lifted(LiftedFrom(*FindPaintDocument(reference))),
          place(FindPaintDocument(reference)->info.floatPosition) {
        for (const LiftedPlane& plane : lifted.planes) ground.push_back(*FindChannel(plane.live));
    }

    ShortPoint Place() const { return place; }
    size_t Size() const {
        return size_t(lifted.mask.Height()) * size_t(lifted.mask.Width()) * (lifted.planes.size() + 1);
    }
    ShortPoint PlaceAfter(int32_t down, int32_t right) const {
        return PlaceOfFloat(place.v + down, place.h + right, lifted.mask.Height(), lifted.mask.Width());
    }

    // Once they were put down there.
    void NotePicture() {
        picture.clear();
        for (const LiftedPlane& plane : lifted.planes)
            if (const Channel* channel = FindChannel(plane.live)) picture.push_back(*channel);
        const PaintDocument* painted = FindPaintDocument(document);
        const Channel* selected = painted ? FindChannel(painted->info.selectionChannel) : nullptr;
        selection = selected ? std::optional<Channel>(*selected) : std::nullopt;
    }

    bool AreAsPutDown(const PaintDocument& painted) const {
        if (&painted != FindPaintDocument(document) || !selection || picture.size() != lifted.planes.size() ||
            !IsUntouched(painted.info.selectionChannel, *selection))
            return false;
        std::vector<int32_t> moving;
        for (size_t i = 0; i < picture.size(); ++i) {
            const LiftedPlane& plane = lifted.planes[i];
            moving.push_back(plane.index);
            if (painted.info.image->channels[plane.index].channel != plane.live ||
                !IsUntouched(plane.live, picture[i]))
                return false;
        }
        return moving == MovingChannels(painted.info);
    }

    void PutDownAt(ShortPoint other) {
        place = other;
        for (size_t i = 0; i < lifted.planes.size(); ++i)
            if (Channel* channel = FindChannel(lifted.planes[i].live)) *channel = ground[i];
        PutDown(lifted, place);
        if (PaintDocument* painted = FindPaintDocument(document)) {
            DisposeChannel(painted->info.selectionChannel);
            SelectAt(*painted, lifted, place);
        }
        NotePicture();
        InvalidateObject(object, false);
    }

private:
    const DocumentRef document;
    const ObjectRef object;
    const LiftedPixels lifted;
    ShortPoint place;
    std::vector<Channel> ground;      // the image without them
    std::vector<Channel> picture;     // and with them
    std::optional<Channel> selection; // as they left it
};

// The list of changes holds them. After an undo they may be others than the last.
struct Moves {
    std::vector<std::weak_ptr<MovedPixels>> pixels;
};

std::shared_ptr<MovedPixels> PutDownLast(const PaintDocument& document) {
    std::vector<std::weak_ptr<MovedPixels>>& all = State<Moves>().pixels;
    std::erase_if(all, [](const auto& each) { return each.expired(); });
    for (const auto& each : all)
        if (auto pixels = each.lock(); pixels->AreAsPutDown(document)) return pixels;
    return nullptr;
}

// With the place where they are now it only holds them.
class Move : public UndoRecord {
public:
    Move(std::shared_ptr<MovedPixels> pixels, ShortPoint other) : pixels(std::move(pixels)), other(other) {}
    void Undo() override {
        const ShortPoint place = std::exchange(other, pixels->Place());
        if (!IsAt(place)) pixels->PutDownAt(place);
    }
    void Redo() override { Undo(); }
    // The first one counts them. The steps beside it have the same pixels, and so don't.
    size_t Size() const override { return IsAt(pixels->Place()) ? pixels->Size() : 0; }

private:
    bool IsAt(ShortPoint place) const { return place.v == other.v && place.h == other.h; }

    const std::shared_ptr<MovedPixels> pixels;
    ShortPoint other;
};

// The float keeps its channels, which earlier changes name.
class FloatMove : public UndoRecord {
public:
    FloatMove(DocumentRef document, ShortPoint other) : document(document), other(other) {}
    void Undo() override {
        ImageDocInfo* info = GetImageDocInfo(document);
        if (!info) return;
        const ShortPoint place = std::exchange(other, info->floatPosition);
        PlaceFloat(*info, place.v, place.h);
        RedrawPaintDocument(document);
    }
    void Redo() override { Undo(); }

private:
    DocumentRef document;
    ShortPoint other;
};
} // namespace

Status MoveSelection(DocumentRef reference, int32_t down, int32_t right) {
    PaintDocument* document = FindPaintDocument(reference);
    if (!document || document->info.selectionKind == kSelectionNone) return kBadParameter;
    ImageDocInfo& info = document->info;
    const bool wasFloating = info.selectionKind == kSelectionFloating;
    return ChangePaint("Move", [&](AnyBlock*) {
        if (const auto pixels = wasFloating ? nullptr : PutDownLast(*document)) {
            const ShortPoint before = pixels->Place();
            pixels->PutDownAt(pixels->PlaceAfter(down, right));
            RecordUndo(std::make_unique<Move>(pixels, before));
            return kNoError;
        }
        if (const Status status = FloatSelection(reference, false)) return status;
        RecordUndo(std::make_unique<FloatMove>(reference, info.floatPosition));
        PlaceFloat(info, info.floatPosition.v + down, info.floatPosition.h + right);
        if (wasFloating) return kNoError;
        const auto pixels = std::make_shared<MovedPixels>(reference);
        PutDownFloat(reference);
        pixels->NotePicture();
        RecordUndo(std::make_unique<Move>(pixels, pixels->Place()));
        State<Moves>().pixels.push_back(pixels);
        return kNoError;
    });
}
