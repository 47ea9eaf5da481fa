// The four Marquees select a rectangle, an oval, a row or a column.
#include "TOOLPROJ/brushwork/Frame/Pointer.h"
#include "TOOLPROJ/brushwork/Frame/Tools.h"
#include "TOOLPROJ/brushwork/Select/MarqueeShapes.h"
#include "TOOLPROJ/brushwork/Select/SelectionTool.h"
#include "TOOLPROJ/kits/raster/Tiles.h"

#include <cmath>
#include <numbers>

namespace {
constexpr int16_t kFirstMarqueeId = 16190, kIdStep = 10;
constexpr int32_t kUndoMarqueeText = 17519, kMarqueeAddText = 18059;

// Drawn again it is gone.
void DrawMarqueeShape(const ImageDocInfo& info, const PixelRect& rect, MarqueeShape shape) {
    if (IsEmpty(rect)) return;
    constexpr int32_t kOvalCorners = 96;
    const int32_t corners = shape == MarqueeShape::kOval ? kOvalCorners : 4;
    const auto corner = [&](int32_t number) {
        number %= corners;
        if (shape != MarqueeShape::kOval)
            return DocumentToViewPixel(info, number == 1 || number == 2 ? rect.right : rect.left,
                                       number < 2 ? rect.top : rect.bottom);
        const double angle = 2 * std::numbers::pi * number / corners;
        return DocumentToViewPixel(info, rect.left + Width(rect) * (1 + std::cos(angle)) / 2,
                                   rect.top + Height(rect) * (1 + std::sin(angle)) / 2);
    };
    const InvertingPen pen;
    for (int32_t number = 0; number < corners; ++number) pen.DrawLine(corner(number), corner(number + 1));
}

// Rectangles and ovals go from corner to corner of pixels, but a row or column is that of the pixel there.
POINT PointFor(MarqueeShape shape, ZVFixedPoint place) {
    const bool isLine = shape == MarqueeShape::kRow || shape == MarqueeShape::kColumn;
    const int64_t added = isLine ? 0 : kFixedOne / 2;
    return {LONG((place.h + added) >> 16), LONG((place.v + added) >> 16)};
}

PixelRect TrackMarquee(const PaintBegin& press, const PaintToolOptions& options, MarqueeShape shape) {
    const ImageDocInfo& info = *host->GetImageDocInfo(press.document);
    const Marquee marquee{shape, Wide(info.imageRect), PointFor(shape, press.point),
                          options.fixedSize ? options.width : 0, options.fixedSize ? options.height : 0};
    // The keys that chose the mode have to be let go before they shape the marquee.
    bool keysChoseMode = press.modifiersValid;
    POINT pointer = marquee.anchor;
    int32_t eventWord = press.eventWord;
    PixelRect rect{};
    for (bool isDown = true; isDown;) {
        isDown = host->IsMouseStillDown();
        DrawMarqueeShape(info, rect, shape);
        if (isDown) press.session->AutoScrollPaintView(press.document, &eventWord);
        ZVFixedPoint place = press.point;
        press.session->GetPaintMousePosition(press.document, &place, &eventWord);
        pointer = PointFor(shape, place);
        const int16_t keys = host->GetModifierKeys() & (kConstrainKey | kControlKey);
        keysChoseMode = keysChoseMode && keys;
        rect = marquee.DraggedTo(pointer, keysChoseMode ? 0 : keys);
        if (isDown) DrawMarqueeShape(info, rect, shape);
    }
    const bool isClick = pointer.x == marquee.anchor.x && pointer.y == marquee.anchor.y;
    return isClick ? marquee.Clicked(hostGlobals->drawFromCenter) : rect;
}

Status RenderOvalMask(const PaintContext& paint, ChannelRef mask, const PixelRect& oval) {
    const PaintProgress progress(paint, kOvalMarquee.texts.title);
    return ForEachTilePart(Narrow(oval), [&](const ShortRect& tile) {
        TileBuffer pixels;
        RenderSoftOval(oval, Wide(tile), {pixels.data(), kTileSide});
        const Status status = WritePixels(mask, Wide(tile), {pixels.data(), kTileSide});
        return status ? status : progress.Tell(tile.bottom - oval.top, Height(oval));
    });
}

Status CommitMarqueeSelection(const PaintContext& paint, MarqueeShape shape, const PixelRect& rect,
                              SelectionMode mode, AnyBlock* step) {
    if (IsEmpty(rect)) return CommitEmptyShape(paint, mode, step);
    const ShortRect plain = Narrow(rect);
    if (shape == MarqueeShape::kRectangle && mode == kNewSelection)
        return paint.session->CommitRectSelection(paint.document, &plain, step);
    return CommitNewMask(paint, mode, step, [&](ChannelRef mask) {
        return shape == MarqueeShape::kOval ? RenderOvalMask(paint, mask, rect)
                                            : Channels().FillChannelRect(mask, &rect, kFull);
    });
}

Status MarqueeSelect(PaintToolData& tool, const PaintBegin& press) {
    const PaintContext paint(press);
    const auto shape = MarqueeShape((tool.Row().id - kFirstMarqueeId) / kIdStep);
    HiddenEdges edges(press);
    const PixelRect rect = TrackMarquee(press, tool.options, shape);
    return edges.Finish(RunPaintChange(paint, [&](AnyBlock* step) {
        host->SetUndoTexts(LoadResString(kUndoMarqueeText), LoadResString(kUndoMarqueeText + 1));
        return CommitMarqueeSelection(paint, shape, rect, SelectionModeOf(press), step);
    }));
}

uint8_t MarqueeHandler(ListenerRef tool, void*, uint32_t message, void* params) {
    switch (message) {
    case kMsgToolOptions:
        HandleCommonEvent(tool, message, params);
        return 1;
    case kMsgToolSelect:
        host->SelectToolInGroup(tool);
        break;
    case kMsgShowToolHelp:
    case kMsgToolShowName: {
        const PaintTool& row = ToolData(tool).Row();
        host->ShowHelpText(message == kMsgShowToolHelp ? LoadResString(row.texts.help).GetResString() : "",
                           kSecondLine);
        host->ShowHelpText(LoadResString(row.texts.name), kHelpLine);
        return 1;
    }
    }
    return HandleSelectionEvent(tool, message, params, kMarqueeAddText);
}

// The rectangle and the oval keep their sizes in one record, and each stores only its own.
constexpr std::array<OptionField, 3> MarqueeOptions(int16_t sizeOffset) {
    using O = PaintToolOptions;
    return {SwitchField(&O::fixedSize, 0, 900), OptionField{&O::width, sizeOffset, 4, 100, 902, 1, 1000},
            OptionField{&O::height, int16_t(sizeOffset + 4), 4, 100, 901, 1, 1000}};
}
constexpr auto kRectangleFields = MarqueeOptions(4), kOvalFields = MarqueeOptions(12);
constexpr OptionsRecord kRectangleOptions{.version = 256, .size = 24, .fields = kRectangleFields};
constexpr OptionsRecord kOvalOptions{.version = 256, .size = 24, .fields = kOvalFields};

constexpr PaintTool MarqueeTool(MarqueeShape shape, const OptionsRecord* options) {
    const auto id = int16_t(kFirstMarqueeId + kIdStep * int32_t(shape));
    ToolTexts texts = kMarqueeTexts;
    texts.name = int16_t(texts.name + int32_t(shape));
    if (!options) ++texts.help; // it is clicked, not dragged
    return {.code = shape == MarqueeShape::kRectangle ? FourCC("marq") : OwnerCode(id),
            .id = id,
            .resource = 5290,
            .shortcut = 'm',
            .texts = texts,
            .traits = kHasNoPropertyList,
            .options = options,
            .begin = MarqueeSelect,
            .handler = MarqueeHandler,
            .settingsId = 16090};
}
} // namespace

const PaintTool kRectangleMarquee = MarqueeTool(MarqueeShape::kRectangle, &kRectangleOptions);
const PaintTool kOvalMarquee = MarqueeTool(MarqueeShape::kOval, &kOvalOptions);
const PaintTool kRowMarquee = MarqueeTool(MarqueeShape::kRow, nullptr);
const PaintTool kColumnMarquee = MarqueeTool(MarqueeShape::kColumn, nullptr);
