#include "TOOLPROJ/Extrude/Record/ExtrudedObject.h"

#include "TOOLPROJ/Extrude/Geometry/Bounds.h"
#include "TOOLPROJ/Extrude/Module.h"

namespace extrude {
bool IsExtrudedObject(ObjectRef object) {
    return object != kNoObject && host->GetObjectKind(object) == kObjKindTool &&
           OwnerCode(host->GetObjectInfo(object, kInfoOwner)) == kToolCodeExtrude;
}

std::span<uint8_t> BytesOf(ObjectRef object) {
    if (!IsExtrudedObject(object)) return {};
    return {static_cast<uint8_t*>(host->GetObjectData(object)),
            size_t(host->GetObjectInfo(object, kInfoDataSize))};
}

ExtrudedObjectRecord* RecordOf(ObjectRef object) {
    const std::span<uint8_t> bytes = BytesOf(object);
    if (bytes.size() < sizeof(ExtrudedObjectRecord)) return nullptr;
    return reinterpret_cast<ExtrudedObjectRecord*>(bytes.data());
}

RevolutionParameters* RevolutionOf(ObjectRef object) {
    const std::span<uint8_t> bytes = BytesOf(object);
    if (bytes.size() < sizeof(ExtrudedObjectRecord) + sizeof(ExtrudePathRecord)) return nullptr;
    auto& first = *reinterpret_cast<ExtrudePathRecord*>(&bytes[sizeof(ExtrudedObjectRecord)]);
    return first.flags & kPathRevolved ? &first.revolution : nullptr;
}

std::optional<ColorSpec> PlainFillOf(ObjectRef object) {
    const AttributeRef fill = host->GetObjectFill(object);
    if (host->GetFillKind(fill) != kFillColor) return std::nullopt;
    return *static_cast<const ColorSpec*>(host->GetFillRecord(fill));
}

ExtrudeParameters ReadParameters(ObjectRef object) {
    const ExtrudedObjectRecord* header = RecordOf(object);
    if (!header) return {};
    ExtrudeParameters parameters = ReadParameters(*header, RevolutionOf(object));
    if (const auto color = PlainFillOf(object)) parameters.SetObjectColor(*color);
    return parameters;
}

void WriteParameters(ObjectRef object, const ExtrudeParameters& parameters) {
    ExtrudedObjectRecord* header = RecordOf(object);
    if (!header) return;
    const Vec3 size = header->view.size;
    WriteParameters(parameters, *header, RevolutionOf(object));
    if (!(header->view.size == size)) FitFrameToSolid(object);
    const ColorSpec color = ReadParameters(*header, nullptr).objectColor;
    host->SetObjectFill(object, kFillColor, &color, sizeof color, "Unknown");
}

FixedRect FrameOf(ObjectRef object) {
    FixedRect frame;
    host->GetObjectLocalBounds(object, &frame);
    return frame;
}

FixedRect GetObjectBoundsFromRecord(ObjectRef object) {
    const ExtrudedObjectRecord* header = RecordOf(object);
    if (!header) return {};
    CViewTransforms view = header->view;
    ResetView(view);
    return GetProjectedSolidBounds(view);
}

void FitFrameToSolid(ObjectRef object) {
    const FixedRect frame = GetObjectBoundsFromRecord(object);
    host->SetObjectFrame(object, &frame);
}

void ResizeExtrudedObject(ObjectRef object, const FixedRect& before, const FixedRect& after) {
    ExtrudedObjectRecord* header = RecordOf(object);
    if (!header) return;
    const Area from = FixedRectToDoubles(before), to = FixedRectToDoubles(after);
    const double wider = RatioOf(to.Width(), from.Width()), higher = RatioOf(to.Height(), from.Height());
    CViewTransforms& view = header->view;
    view.viewportWidth *= wider;
    view.viewportHeight *= higher;
    // Perspective may put the centre beside that of the frame; it stays there, or the solid would jump.
    view.centre = {to.CentreX() + (view.centre.x - from.CentreX()) * wider,
                   to.CentreY() + (view.centre.y - from.CentreY()) * higher};
}
} // namespace extrude
