// Where floating pixels come from: putting them down there changes nothing, and what was selected stays so.
#include "Platform/Host/Desk/Paint/Selection.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>
#include <map>
#include <utility>

namespace {
// Of floats, by their mask: an undo step that brings a float back has its mask again.
struct Origins {
    std::map<int32_t, std::weak_ptr<const Origin>> ofMasks;
};
// The change that lifted them off keeps it.
struct HeldOrigin : UndoRecord {
    explicit HeldOrigin(std::shared_ptr<const Origin> origin) : origin(std::move(origin)) {}
    void Undo() override {}
    void Redo() override {}
    const std::shared_ptr<const Origin> origin;
};
} // namespace

std::shared_ptr<const Origin> OriginOf(const PaintDocument& document) {
    const auto& origins = State<Origins>().ofMasks;
    const auto origin = origins.find(document.floatMask.value);
    return origin == origins.end() ? nullptr : origin->second.lock();
}

void NoteOrigin(const PaintDocument& document, const SelectionState& selected) {
    auto& origins = State<Origins>().ofMasks;
    std::erase_if(origins, [](const auto& origin) { return origin.second.expired(); });
    const auto& [top, left, bottom, right] = selected.bounds;
    const auto origin = std::make_shared<Origin>(
        Origin{{top, left}, Channel(bottom - top, right - left, 8), MovingChannels(document.info), {}, {}});
    origin->selection.CopyArea(*FindChannel(selected.channel), origin->selection.Bounds(), -top, -left);
    for (const LiftedPlane& plane : LiftedFrom(document).planes) {
        origin->image.push_back(*FindChannel(plane.live));
        origin->lifted.push_back(plane.pixels);
    }
    origins[document.floatMask.value] = origin;
    RecordUndo(std::make_unique<HeldOrigin>(origin));
}

Channel ShapeOf(const Channel& mask, const Origin* origin) {
    if (origin) return origin->selection;
    std::vector<uint8_t> levels = Pixels(mask, mask.Bounds());
    const int32_t most = std::ranges::max(levels);
    if (most == 0 || most == 255) return mask;
    for (uint8_t& level : levels) level = uint8_t(level * 255 / most);
    Channel shape(mask.Height(), mask.Width(), 8);
    shape.WriteBytes(shape.Bounds(), levels.data(), shape.Width());
    return shape;
}

std::optional<Channel> SelectedShape(const PaintDocument& document) {
    const bool isFloating = document.info.selectionKind == kSelectionFloating;
    const Channel* mask = FindChannel(isFloating ? document.floatMask : document.info.selectionChannel);
    if (!mask) return {};
    return isFloating ? ShapeOf(*mask, OriginOf(document).get()) : *mask;
}
