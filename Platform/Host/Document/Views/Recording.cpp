#include "Platform/Host/Document/Views/Recording.h"
#include "Core/API/ImageDocs.h"
#include "Core/API/PaintObjects.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/Clips.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Document/Views/Procs.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/Suites.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <memory>
#include <optional>
#include <utility>

namespace {
using Clips = std::vector<std::shared_ptr<const ViewPath>>; // the outermost first

// A shape, or an image, which becomes a paint object. A recording that is taken as a block has only its
// shapes.
struct RecordedPart {
    PlayedShape shape;
    ImageRef image;
    FixedRect frame;
    Clips clips;
};

struct Recordings {
    std::map<int32_t, std::vector<RecordedPart>> parts;
    std::vector<int32_t> open; // those that record, the innermost last
    std::vector<ViewPath> begunClips;
    Clips clips;
    int32_t made = 0;
};

void Add(RecordedPart part) {
    Recordings& recordings = State<Recordings>();
    part.clips = recordings.clips;
    recordings.parts[recordings.open.back()].push_back(std::move(part));
}

// The path where it lies in the drawing, with the colours of the drawing state.
PlayedShape ShapeOf(int32_t kind, const PathPoint* points, const int32_t* counts, int16_t parts,
                    bool isCurved) {
    const ViewSettings& settings = CurrentView().settings;
    PlayedShape recorded{
        {kind, isCurved, settings.pen.color, settings.fill.color, settings.penWidth, parts, 0}, {}};
    const Affine place = settings.hasMatrix ? ToAffine(settings.matrix) : Affine{};
    for (int16_t i = 0; i < parts; i++) recorded.shape.pointCount += counts[i];
    for (int32_t i = 0; i < recorded.shape.pointCount; i++) recorded.path.points.push_back(place(points[i]));
    recorded.path.counts.assign(counts, counts + parts);
    recorded.path.isCurved = isCurved;
    return recorded;
}

int32_t Record(int32_t kind, const PathPoint* points, const int32_t* counts, int16_t parts, bool isCurved) {
    Recordings& recordings = State<Recordings>();
    if (recordings.open.empty()) return 0;
    PlayedShape shape = ShapeOf(kind, points, counts, parts, isCurved);
    if (!(kind & kDrawClip))
        Add({std::move(shape), {}, {}, {}});
    else if (!recordings.begunClips.empty())
        recordings.begunClips.back() = std::move(shape.path);
    return 0;
}
int32_t RecordPolygons(int32_t kind, const PathPoint* points, const int32_t* counts, int16_t parts) {
    return Record(kind, points, counts, parts, false);
}
int32_t RecordCurves(int32_t kind, const PathPoint* points, const int32_t* counts, int16_t parts) {
    return Record(kind, points, counts, parts, true);
}

int32_t BeginRecordedClip() {
    State<Recordings>().begunClips.emplace_back();
    return 0;
}
int32_t SetRecordedClip() {
    Recordings& recordings = State<Recordings>();
    if (recordings.begunClips.empty()) return 0;
    recordings.clips.push_back(std::make_shared<ViewPath>(std::move(recordings.begunClips.back())));
    recordings.begunClips.pop_back();
    return 0;
}
int32_t EndRecordedClip() {
    Clips& clips = State<Recordings>().clips;
    if (!clips.empty()) clips.pop_back();
    return 0;
}
} // namespace

RecordingRef NewRecording() {
    return {++State<Recordings>().made};
}

Status StartRecording(RecordingRef recording) {
    View& view = CurrentView();
    BeginOffscreenDrawing();
    view.drawProcs.DrawViewPolygons = RecordPolygons;
    view.drawProcs.DrawViewCurves = RecordCurves;
    view.drawProcs.BeginViewClip = BeginRecordedClip;
    view.drawProcs.SetViewClip = SetRecordedClip;
    view.drawProcs.EndViewClip = EndRecordedClip;
    State<Recordings>().open.push_back(recording.value);
    return kNoError;
}

Status EndRecording(RecordingRef) {
    Recordings& recordings = State<Recordings>();
    if (recordings.open.empty()) return kBadParameter;
    recordings.open.pop_back();
    EndOffscreenDrawing(0);
    return kNoError;
}

static FixedRect BoundsOf(std::span<const PlayedShape> shapes) {
    FixedRect bounds{};
    bool isFirst = true;
    for (const PlayedShape& played : shapes)
        for (const PathPoint& point : played.path.points) {
            const ZVFixedPoint at = ToFixedPoint(point);
            const FixedRect spot{at.v, at.h, at.v, at.h};
            bounds = isFirst ? spot : Union(bounds, spot);
            isFirst = false;
        }
    return bounds;
}

static std::vector<RecordedPart> TakeParts(RecordingRef recording) {
    auto entry = State<Recordings>().parts.extract(recording.value);
    return entry ? std::move(entry.mapped()) : std::vector<RecordedPart>();
}

static std::vector<PlayedShape> TakeShapes(RecordingRef recording) {
    std::vector<PlayedShape> shapes;
    for (RecordedPart& part : TakeParts(recording))
        part.image ? DisposeImageDoc(part.image) : shapes.push_back(std::move(part.shape));
    return shapes;
}

static void Append(std::vector<uint8_t>& data, const void* bytes, size_t size) {
    const auto* from = static_cast<const uint8_t*>(bytes);
    data.insert(data.end(), from, from + size);
}

std::vector<uint8_t> PictureOf(std::span<const PlayedShape> shapes) {
    std::vector<uint8_t> data(sizeof(RecordedPicture));
    for (const PlayedShape& played : shapes) {
        Append(data, &played.shape, sizeof played.shape);
        Append(data, played.path.counts.data(), played.path.counts.size() * sizeof(int32_t));
        for (const PathPoint& point : played.path.points) {
            const ZVFixedPoint at = ToFixedPoint(point);
            Append(data, &at, sizeof at);
        }
    }
    const RecordedPicture header{1, sizeof header, int32_t(data.size() - sizeof header),
                                 int32_t(shapes.size()), BoundsOf(shapes)};
    memcpy(data.data(), &header, sizeof header);
    return data;
}

AnyBlock CloseRecording(RecordingRef recording) {
    const std::vector<uint8_t> data = PictureOf(TakeShapes(recording));
    const AnyBlock block = AllocateBlock(int64_t(data.size()), kMovable);
    if (block) memcpy(block, data.data(), data.size());
    return block;
}

namespace {
// Straight sides as segments of curves.
void MakeCurved(PlayedShape& played) {
    std::vector<PathPoint> curves;
    size_t at = 0;
    for (int32_t& count : played.path.counts) {
        const size_t end = at + size_t(count), before = curves.size();
        for (size_t i = at + 1; i < end; i++) {
            const PathPoint from = played.path.points[i - 1], to = played.path.points[i];
            curves.insert(curves.end(), {from, from, to, to});
        }
        at = end;
        count = int32_t(curves.size() - before);
    }
    played.path.points = std::move(curves);
    played.path.isCurved = true;
    played.shape.isCurved = 1;
}

// A path object with the shape's attributes, on the current layer.
ObjectRef MakeObject(PlayedShape played) {
    // A polygon has only one outline.
    if (!played.shape.isCurved && played.path.counts.size() > 1) MakeCurved(played);
    const ObjectRef object = NewObject();
    if (object == kNoObject) return object;
    const int32_t header[] = {0, int32_t(played.path.points.size())};
    static_assert(sizeof header == sizeof(PointList));
    std::vector<uint8_t> data;
    Append(data, header, sizeof header);
    for (const PathPoint& point : played.path.points) {
        const ZVFixedPoint at = ToFixedPoint(point);
        Append(data, &at, sizeof at);
    }
    SetObjectKind(played.shape.isCurved ? kObjKindBezier : kObjKindPolygon, object);
    SetObjectPrivateData(object, data.data(), int32_t(data.size()));
    const int32_t kind = played.shape.kind;
    const ColorSpec& fill = kind & kDrawFillWithPen ? played.shape.pen : played.shape.fill;
    if (kind & (kDrawFill | kDrawFillWithPen))
        SetObjectFill(object, kFillColor, &fill, sizeof fill, nullptr);
    else
        SetObjectFill(object, kFillNone, nullptr, 0, nullptr);
    if (kind & kDrawFrame) {
        PenRecord pen{};
        pen.width = pen.height = played.shape.penWidth;
        SetObjectPen(object, kFillColor, &played.shape.pen, sizeof(ColorSpec), nullptr);
        SetObjectLineStyle(object, 1, &pen, sizeof pen);
    } else {
        SetObjectLineStyle(object, 0, nullptr, 0);
    }
    InsertObject(object);
    return object;
}

// The image goes to the object, or is freed.
ObjectRef MakePicture(const FixedRect& frame, ImageRef image) {
    constexpr char kSuite[] = "KTR ZV Paint Object Suite";
    const void* suite;
    ObjectRef object = kNoObject;
    Status status = GetBasicSuite()->AcquireSuite(kSuite, 1, &suite);
    if (status == kNoError) {
        status = static_cast<const PaintObjectSuite*>(suite)->NewPaintObjectWithImage(&frame, image, &object);
        GetBasicSuite()->ReleaseSuite(kSuite, 1);
    }
    if (status == kNoError) return object;
    DisposeImageDoc(image);
    return kNoObject;
}

// An object has one clip; what lies in several is a group for each further one.
ObjectRef Clipped(ObjectRef object, const Clips& clips) {
    for (auto clip = clips.rbegin(); clip != clips.rend() && object != kNoObject; ++clip) {
        if (clip != clips.rbegin()) {
            const ObjectRef group = NewGroupObject();
            InsertGroupMember(group, object, -1);
            InsertObject(group);
            object = group;
        }
        const ObjectRef path = MakeObject({{kDrawFill, (*clip)->isCurved, {}, {}, 0, 0, 0}, **clip});
        ClipBy(*FindObject(object), *FindObject(path), std::nullopt);
        FreeObject(*FindObject(path));
    }
    return object;
}

Block<ObjectRef> RecordingToObjects(RecordingRef recording, int32_t* count) {
    const std::vector<RecordedPart> parts = TakeParts(recording);
    Block<ObjectRef> objects = AllocateBlock(int64_t(parts.size() * sizeof(ObjectRef)), kMovable);
    *count = 0;
    for (const auto& [shape, image, frame, clips] : parts) {
        const ObjectRef object = image ? MakePicture(frame, image) : MakeObject(shape);
        if (objects && object != kNoObject) objects[(*count)++] = Clipped(object, clips);
    }
    return objects;
}

// The recording that builds a single object: the first path that is drawn, with the attributes of the drawing
// state; else the first shape of what is drawn by other procedures.
struct ShapeRecording {
    RecordingRef recording;
    std::optional<AttributeRef> lineStyle;
    ObjectRef object = kNoObject;
};

int32_t BuildObject(int32_t kind, const PathPoint* points, const int32_t* counts, int16_t parts,
                    bool isCurved) {
    ShapeRecording& building = State<ShapeRecording>();
    if (building.object != kNoObject) return 0;
    const ObjectRef object = MakeObject(ShapeOf(kind, points, counts, parts, isCurved));
    const ViewSettings& settings = CurrentView().settings;
    if (kind & kDrawFill && settings.fill.attribute) AssignObjectFill(object, settings.fill.attribute);
    if (kind & kDrawFrame && settings.pen.attribute) AssignObjectPen(object, settings.pen.attribute);
    if (kind & kDrawFrame && building.lineStyle) AssignObjectLineStyle(object, *building.lineStyle);
    building.object = object;
    return 0;
}
int32_t BuildFromPolygons(int32_t kind, const PathPoint* points, const int32_t* counts, int16_t parts) {
    return BuildObject(kind, points, counts, parts, false);
}
int32_t BuildFromCurves(int32_t kind, const PathPoint* points, const int32_t* counts, int16_t parts) {
    return BuildObject(kind, points, counts, parts, true);
}
void NoteLineStyle(AttributeRef lineStyle) {
    State<ShapeRecording>().lineStyle = lineStyle;
    standardDrawProcs.SetDrawLineStyle(lineStyle);
}

void BeginShapeRecording() {
    ShapeRecording& building = State<ShapeRecording>();
    building = {NewRecording(), std::nullopt};
    StartRecording(building.recording);
    ViewDrawProcs& procs = CurrentView().drawProcs;
    procs.DrawPolygonPath = BuildFromPolygons;
    procs.DrawBezierPath = BuildFromCurves;
    procs.SetDrawLineStyle = NoteLineStyle;
}

ObjectRef EndShapeRecording() {
    const auto [recording, lineStyle, built] = State<ShapeRecording>();
    EndRecording(recording);
    const std::vector<PlayedShape> shapes = TakeShapes(recording);
    return built != kNoObject || shapes.empty() ? built : MakeObject(shapes.front());
}
} // namespace

bool RecordImage(ImageRef image, const FixedRect& frame) {
    if (State<Recordings>().open.empty()) return false;
    ImageRef copy;
    if (image && DuplicateImageDoc(image, &copy) == kNoError) Add({{}, copy, frame, {}});
    return true;
}

std::vector<PlayedShape> ReadPicture(const void* picture, int64_t size) {
    std::vector<PlayedShape> shapes;
    RecordedPicture header;
    if (size < int64_t(sizeof header)) return shapes;
    memcpy(&header, picture, sizeof header);
    const auto* at = static_cast<const uint8_t*>(picture) + sizeof header;
    int64_t left = size - int64_t(sizeof header);
    for (int32_t i = 0; i < header.shapeCount && left >= int64_t(sizeof(RecordedShape)); i++) {
        PlayedShape played;
        memcpy(&played.shape, at, sizeof played.shape);
        at += sizeof played.shape;
        left -= int64_t(sizeof played.shape);
        const int64_t parts = played.shape.partCount, points = played.shape.pointCount;
        const int64_t length = parts * int64_t(sizeof(int32_t)) + points * int64_t(sizeof(ZVFixedPoint));
        if (parts < 0 || points < 0 || parts > INT16_MAX || length > left) break;
        played.path.isCurved = played.shape.isCurved != 0;
        played.path.counts.resize(size_t(parts));
        std::copy_n(at, size_t(parts) * sizeof(int32_t),
                    reinterpret_cast<uint8_t*>(played.path.counts.data()));
        int64_t counted = 0;
        for (const int32_t count : played.path.counts) {
            if (count < 0) return shapes;
            counted += count;
        }
        if (counted != points) break;
        for (int64_t j = 0; j < points; j++) {
            ZVFixedPoint point;
            memcpy(&point, at + size_t(parts) * sizeof(int32_t) + size_t(j) * sizeof point, sizeof point);
            played.path.points.push_back(ToPathPoint(point));
        }
        at += length;
        left -= length;
        shapes.push_back(std::move(played));
    }
    return shapes;
}

void BuildRecording(ObjectDrawingProcs& procs) {
    procs.NewRecording = NewRecording;
    procs.StartRecording = StartRecording;
    procs.EndRecording = EndRecording;
    procs.CloseRecording = CloseRecording;
    procs.RecordingToObjects = RecordingToObjects;
    procs.BeginShapeRecording = BeginShapeRecording;
    procs.EndShapeRecording = EndShapeRecording;
}
