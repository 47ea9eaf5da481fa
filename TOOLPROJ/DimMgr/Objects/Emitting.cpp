#include "TOOLPROJ/DimMgr/Objects/Emitting.h"

#include "Core/API/Drawing.h"
#include "TOOLPROJ/DimMgr/Records/Fonts.h"
#include "TOOLPROJ/DimMgr/Records/Record.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/owners/Undo.h"

#include <vector>

namespace measure {

namespace {

bool AddTo(const OwnedObject& group, OwnedObject member) {
    if (!member || hostGlobals->hostServices->groups->InsertGroupMember(group.Get(), member.Get(), -1))
        return false;
    return member.Release() != kNoObject;
}

class Emitter {
public:
    Emitter(ObjectRef dimension, const DimTextStyle& style) : dimension(dimension), style(style) {}

    ObjectRef Emit(const Figure& figure) const {
        OwnedObject container(host->NewGroupObject());
        if (!container) return kNoObject;
        for (const Line& line : figure.lines)
            if (!AddTo(container, EmitLine(line))) return kNoObject;
        for (const Arc& arc : figure.arcs)
            if (!AddTo(container, EmitArc(arc))) return kNoObject;
        if (!figure.frame.empty() && !AddTo(container, EmitFrame(figure))) return kNoObject;
        if (host->GetObjectPen(dimension) && !EmitText(figure, container)) return kNoObject;
        return container.Release();
    }

private:
    // As the dimension, but for its name and its fill.
    OwnedObject NewPart(int16_t kind) const {
        OwnedObject part(host->NewObject());
        if (!part || host->SetObjectKind(kind, part.Get()) != kNoError) return {};
        host->CopyObjectAttributes(dimension, part.Get());
        host->SetObjectName(part.Get(), "");
        host->AssignObjectFill(part.Get(), {});
        return part;
    }

    // Of the line's arrowheads it keeps those that belong there.
    OwnedObject NewShape(int16_t kind, int arrows) const {
        OwnedObject shape = NewPart(kind);
        if (!shape) return {};
        if (!(arrows & kArrowAtStart)) host->SetObjectStartArrowhead(shape.Get(), nullptr, 0);
        if (!(arrows & kArrowAtEnd)) host->SetObjectEndArrowhead(shape.Get(), nullptr, 0);
        return shape;
    }

    OwnedObject EmitLine(const Line& line) const {
        OwnedObject object = NewShape(kObjKindLine, line.arrows);
        const LineData ends{ToFixed(line.from), ToFixed(line.to)};
        if (object && host->SetObjectPrivateData(object.Get(), &ends, sizeof ends) < 0) return {};
        return object;
    }

    OwnedObject EmitPolygon(const std::vector<Point>& points, int arrows) const {
        OwnedObject object = NewShape(kObjKindPolygon, arrows);
        const auto count = int32_t(points.size());
        OwnedBlock<PointList> list;
        if (!object || list.Allocate(PointListSize(count)) != kNoError) return {};
        list->count = count;
        std::ranges::transform(points, list->points, [](Point point) { return ToFixed(point); });
        return host->SetObjectPrivateData(object.Get(), list, list.Size()) < 0 ? OwnedObject()
                                                                               : std::move(object);
    }

    OwnedObject EmitArc(const Arc& arc) const {
        if (!arc.FitsIntoCoordinates()) return EmitPolygon(arc.InStraightLines(), arc.arrows);
        constexpr double kFromTop = 90;
        OwnedObject object = NewShape(kObjKindArc, arc.arrows);
        if (!object) return {};
        const Fixed start = ToFixed(NormalizeAngle(arc.start + kFromTop)), sweep = ToFixed(arc.sweep);
        FixedRect frame = ToFixed(arc.Circle());
        host->GetArcRect(start, sweep, &frame);
        host->SetArcAngles(object.Get(), start, sweep);
        host->SetObjectFrame(object.Get(), &frame);
        return object;
    }

    OwnedObject EmitFrame(const Figure& figure) const {
        if (figure.textAngle != 0) return EmitPolygon(figure.frame, kNoArrows);
        OwnedObject object = NewShape(kObjKindRect, kNoArrows);
        const FixedRect frame = ToFixed(figure.textFrameBox);
        if (object) host->SetObjectFrame(object.Get(), &frame);
        return object;
    }

    // The host sets the text, so only then it is known how far below the frame's top the base line lies.
    OwnedObject EmitPiece(const TextPiece& piece, Point start) const {
        OwnedObject object = NewPart(kObjKindText);
        if (!object) return {};
        host->AssignObjectLineStyle(object.Get(), {}); // that of its frame
        const FixedRect frame =
            ToFixed(Box{start.v, start.h, start.v + piece.size, start.h + std::max(piece.width, 1.0)});
        host->SetObjectFrame(object.Get(), &frame);
        if (host->InsertObject(object.Get()) != 0) return {};
        TextStyle letters{};
        letters.face = uint8_t(style.style);
        letters.SetSize(ToFixed(piece.size));
        letters.fill = host->GetObjectPen(dimension);
        letters.scaleH = letters.scaleV = letters.scaleHDenominator = letters.scaleVDenominator = 1;
        TextRecord& text = *hostGlobals->currentView->text;
        text.fitsWidth = 1;
        for (const FontPart& part : PartsInFonts(piece.text, style.font)) {
            letters.font = part.font;
            host->InsertStyledText(text.length, part.characters.data(), int32_t(part.characters.size()),
                                   &letters,
                                   kCharFont | kApplyFace | kCharSize | kCharFill | kCharTypeStyle |
                                       kCharBaseline | kCharKerning | kCharScale,
                                   &text);
        }
        host->SetTextAlignment(&text, kAlignLeft);
        host->RelayoutText(&text);
        const Fixed ascent = text.lineCount > 0 ? text.lines->ascent : 0;
        if (host->DrawActiveText() != kNoError) return {};
        host->OffsetObject(object.Get(), 0, -ascent);
        return object;
    }

    bool EmitText(const Figure& figure, const OwnedObject& container) const {
        const QuietChange quiet;
        const ReplacedValue busy(hostGlobals->internalChangeFlag, 1), batch(hostGlobals->textBatchFlag, 1);
        const Point centre = figure.textFrameBox.Centre();
        OwnedObject text;
        for (const TextPiece& piece : figure.text.pieces) {
            OwnedObject object = EmitPiece(piece, centre + piece.start);
            if (figure.text.pieces.size() == 1) {
                text = std::move(object);
            } else {
                if (!text) text.Reset(host->NewGroupObject());
                if (!text || !AddTo(text, std::move(object))) return false;
            }
        }
        const ZVFixedPoint about = ToFixed(centre);
        if (text && figure.textAngle != 0) host->RotateObject(text.Get(), ToFixed(-figure.textAngle), &about);
        return figure.text.pieces.empty() || AddTo(container, std::move(text));
    }

    const ObjectRef dimension;
    const DimTextStyle& style;
};

} // namespace

ObjectRef EmitDimension(ObjectRef dimension) {
    const std::optional<Figure> figure = FigureOf(dimension);
    if (!figure) return kNoObject;
    const ObjectRef group = Emitter(dimension, RecordOf(dimension)->textStyle).Emit(*figure);
    if (group == kNoObject) return group;
    char name[256];
    if (host->GetObjectName(dimension, name, sizeof name)) host->SetObjectName(group, name);
    Matrix matrix;
    if (host->GetObjectMatrix(dimension, &matrix)) host->SetObjectMatrix(group, &matrix);
    host->RecalculateObject(group, false);
    return group;
}

} // namespace measure
