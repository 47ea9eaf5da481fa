#include "TOOLPROJ/DXF/Import/Survey.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/Import/Blocks.h"
#include "TOOLPROJ/DXF/Import/Entities.h"
#include "TOOLPROJ/DXF/Import/Scaling.h"
#include "TOOLPROJ/DXF/Import/TextCodes.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace {
constexpr double kMostInsertedObjects = 1'000'000;

struct Box {
    double left = INFINITY, bottom = INFINITY, right = -INFINITY, top = -INFINITY;

    bool IsEmpty() const { return left > right; }
    void Take(const DxfVector& point) {
        if (std::isfinite(point.x) && std::isfinite(point.y)) Take(Box{point.x, point.y, point.x, point.y});
    }
    void Take(const Box& box) {
        *this = {std::min(left, box.left), std::min(bottom, box.bottom), std::max(right, box.right),
                 std::max(top, box.top)};
    }
    void Take(const Box& box, const DxfBlockTransform& transform) {
        for (const double x : {box.left, box.right})
            for (const double y : {box.bottom, box.top}) Take(TransformDxfPoint(transform, {x, y, 0}));
    }
    Box Grown(double by) const { return {left - by, bottom - by, right + by, top + by}; }
    bool Holds(const Box& box) const {
        return left <= box.left && bottom <= box.bottom && right >= box.right && top >= box.top;
    }
    bool Meets(const Box& box) const {
        return left <= box.right && bottom <= box.top && right >= box.left && top >= box.bottom;
    }
};

// What an entity or a block comes to.
struct Reach {
    Box box;
    double objects = 0;
};

struct Insert {
    std::string block;
    double copies;
    std::vector<DxfBlockTransform> corners; // of the array of copies
};

struct SurveyedBlock {
    DxfVector base;
    Reach reach;
    std::vector<Insert> inserts; // that aren't counted in `reach` yet
};

// The ends of an arc, and where it is farthest up, down, left and right.
void TakeArc(const DxfArc& arc, Box& box) {
    constexpr double kTurn = 2 * std::numbers::pi;
    const auto& [centre, u, v] = arc.ellipse;
    const double across = std::atan2(v.x, u.x), up = std::atan2(v.y, u.y);
    for (const double t :
         {arc.start, arc.start + arc.sweep, across, across + kTurn / 2, up, up + kTurn / 2}) {
        const double past = (t - arc.start) - kTurn * std::floor((t - arc.start) / kTurn);
        if (past <= arc.sweep + 1e-9) box.Take(arc.ellipse.PointAt(std::cos(t), std::sin(t)));
    }
}

// About as far as the letters will reach.
void TakeText(const DxfEntity& entity, Box& box) {
    constexpr double kLetterWidth = 1, kNarrowLetter = 0.6; // of the height of capitals
    constexpr double kDescent = 0.3, kAscent = 1.3;
    const int16_t across = entity.Integer(72, kTextLeft);
    const auto letters = double(DecodeDxfText(entity.Text(1)).size());
    double height = entity.Real(40, 0), angle = entity.Real(50, 0) * std::numbers::pi / 180;
    double width = kLetterWidth * height * std::abs(entity.Real(41, 1)) * letters;
    const DxfVector &start = entity.Point(10), &aligned = entity.Point(11);
    const double room = entity.Has(11) ? std::hypot(aligned.x - start.x, aligned.y - start.y) : 0;
    if (room > 0 && (across == kTextAligned || across == kTextFit)) {
        angle = std::atan2(aligned.y - start.y, aligned.x - start.x);
        width = room;
        if (across == kTextAligned && !entity.Has(41) && letters > 0) // they grow to fill it
            height = std::max(height, room / (kNarrowLetter * letters));
    }
    const int16_t flags = entity.Integer(71, 0);
    if (flags & kTextBackward) width = -width;
    if (flags & kTextUpsideDown) height = -height;
    const bool startsThere = !entity.Has(11) || room > 0;
    const double before = startsThere                                      ? 0
                          : across == kTextRight                           ? width
                          : across == kTextCentre || across == kTextMiddle ? width / 2
                                                                           : 0;
    for (const double along : {-before, width - before})
        for (const double up : {-kDescent * height, kAscent * height})
            box.Take(entity.ToDrawing({start.x + along * std::cos(angle) - up * std::sin(angle),
                                       start.y + along * std::sin(angle) + up * std::cos(angle), start.z}));
}

Box BoxOf(const std::string& name, DxfEntity& entity) {
    Box box;
    const DxfKind* const kind = FindDxfKind(name);
    if (!kind) return box;
    if (!kind->hasOwnAxes) entity.UseDrawingAxes();
    if (kind->arc) TakeArc(kind->arc(entity), box);
    for (int16_t code = 10; code <= kind->lastPoint; ++code)
        if (entity.Has(code)) box.Take(entity.ToDrawing(entity.Point(code)));
    if (name == "TEXT") TakeText(entity, box);
    return box;
}

Insert InsertOf(const std::string& kind, const DxfEntity& entity) {
    if (kind == "DIMENSION") return {entity.Text(2), 1, {DxfBlockTransform{}}};
    const auto [columns, rows] = CopiesOf(entity);
    Insert insert{entity.Text(2), double(columns) * rows, {}};
    for (const int column : {0, columns - 1})
        for (const int row : {0, rows - 1}) insert.corners.push_back(InsertTransform(entity, column, row));
    return insert;
}

class Survey {
public:
    explicit Survey(const Box& declared) : declared(declared) {}

    void Read() {
        std::string section;
        SurveyedBlock* block = nullptr;
        bool isOnPaper = false, isInvisible = false;
        DxfVector extrusion;
        double lineWidth = 0; // of a polyline
        while (ReadDxfGroupCode() != 0) ReadDxfValue();
        for (std::string kind(ReadDxfValue()); kind != "EOF"; kind = ReadDxfValue()) {
            if (kind == "ENDSEC" && section == "ENTITIES") return;
            DxfEntity entity(nullptr, false);
            if (kind != "VERTEX") { // which lies where its polyline does
                isOnPaper = IsOnDxfPaper(entity);
                isInvisible = IsInvisibleInDxf(entity);
                extrusion = entity.extrusion;
                lineWidth = kind == "POLYLINE" ? std::max(entity.Real(40, 0), entity.Real(41, 0)) : 0;
            } else if (entity.extrusion.z == 1) {
                entity.extrusion = extrusion;
            }
            if (isInvisible) {
                dxfDrawing.hasInvisible = true;
                continue;
            }
            const bool isInsert = kind == "INSERT" || kind == "DIMENSION";
            if (kind == "SECTION") {
                section = entity.Text(2);
            } else if (section == "ENTITIES") {
                const Reach reach =
                    isInsert ? ReachOf(InsertOf(kind, entity), 0) : Reach{BoxOf(kind, entity)};
                Take(reach, lineWidth, isOnPaper ? paper : model);
            } else if (kind == "BLOCK") {
                block = &blocks[entity.Text(2)];
                block->base = entity.ToDrawing(entity.Point(10));
            } else if (kind == "ENDBLK") {
                block = nullptr;
            } else if (block && isInsert) {
                block->inserts.push_back(InsertOf(kind, entity));
            } else if (block) {
                block->reach.box.Take(BoxOf(kind, entity));
                block->reach.objects += kind != "VERTEX" && kind != "SEQEND";
            }
        }
    }

    // What is drawn, and the frames and titles of the sheets on which it is printed.
    struct Space {
        Reach all;
        Box inked;                       // with the width of lines
        int64_t inside = 0, outside = 0; // entities, as the declared area has them
    };
    Space model, paper;
    const Box declared;

private:
    void Take(const Reach& reach, double lineWidth, Space& space) {
        space.all.objects += reach.objects;
        if (reach.box.IsEmpty()) return;
        space.all.box.Take(reach.box);
        space.inked.Take(reach.box.Grown(lineWidth / 2));
        ++(declared.Meets(reach.box) ? space.inside : space.outside);
    }

    // The inserts of a block are followed once, so that one that names itself comes to an end.
    Reach ReachOf(const Insert& insert, int depth) {
        const auto found = blocks.find(insert.block);
        if (found == blocks.end() || depth == kDeepestDxfInsert) return {};
        SurveyedBlock& block = found->second;
        for (const Insert& inner : std::exchange(block.inserts, {})) {
            const Reach reach = ReachOf(inner, depth + 1);
            block.reach.box.Take(reach.box);
            block.reach.objects += reach.objects;
        }
        Reach reach{{}, insert.copies * (block.reach.objects + 1)};
        for (const DxfBlockTransform& corner : insert.corners)
            reach.box.Take(block.reach.box,
                           MultiplyDxfTransforms({.m6 = -block.base.x, .m7 = -block.base.y}, corner));
        return reach;
    }

    std::unordered_map<std::string, SurveyedBlock> blocks;
};

// Drawings without objects have extents of 1e20 and more, the lower ones above the upper.
bool AreExtentsKnown(const DxfHeader& header) {
    const DxfVector &min = header.extentsMin, &max = header.extentsMax;
    constexpr double kFar = 1e12;
    for (const double value : {min.x, min.y, max.x, max.y})
        if (!(std::abs(value) < kFar)) return false;
    return min.x <= max.x && min.y <= max.y && (min.x < max.x || min.y < max.y);
}

Box SheetOf(const DxfHeader& header) {
    return {header.limitsMin.x, header.limitsMin.y, header.limitsMax.x, header.limitsMax.y};
}

// What at the chosen scale lies on the page that is there, while the drawing's origin is its lower left
// corner.
Box PaperThatIsThere() {
    FixedRect page;
    hostGlobals->hostServices->pages->GetPageFrame({}, &page);
    const auto units = [](Fixed length) {
        return length / double(kFixedOne) / kPointsPerInch * dxfDrawing.options.scale;
    };
    return {0, 0, units(page.right - page.left), units(page.bottom - page.top)};
}

// Without extents a drawing is read as it is, and the page is made to fit it afterwards. That takes a drawing
// that lies on its sheet, or is small and near the origin; and none with a scale or a page to keep to.
bool NeedsExtents(const Box& box) {
    const double most = kLargestDxfPage * dxfDrawing.options.scale;
    Box withOrigin = box;
    withOrigin.Take(DxfVector{});
    return !dxfDrawing.isOnSheet &&
           (dxfDrawing.options.scaling != DxfScalingChoice::OneToOne || !PaperThatIsThere().Meets(box) ||
            std::max(withOrigin.right - withOrigin.left, withOrigin.top - withOrigin.bottom) > most);
}

// Many programs write a sheet of 420 by 297 units into every file. At the true scale that is a page of ten
// metres, which a drawing only gets that takes a good part of it, and needs more than the page that is there.
bool IsSheetUsed(const Box& box, const Box& sheet) {
    constexpr double kGoodPart = 0.25;
    if (box.right - box.left < kGoodPart * (sheet.right - sheet.left) &&
        box.top - box.bottom < kGoodPart * (sheet.top - sheet.bottom))
        return false;
    const double size = std::max(sheet.right - sheet.left, sheet.top - sheet.bottom);
    if (dxfDrawing.options.scaling != DxfScalingChoice::OneToOne || size > kLargestDxfPage) return true;
    return sheet.Holds(box) && !PaperThatIsThere().Holds(box);
}
} // namespace

void SurveyDxfDrawing() {
    DxfHeader& header = dxfDrawing.header;
    const bool hasExtents = AreExtentsKnown(header);
    if (!hasExtents) header.extentsMin = header.extentsMax = {};
    Survey survey({header.extentsMin.x, header.extentsMin.y, header.extentsMax.x, header.extentsMax.y});
    const int32_t home = DxfPosition();
    try {
        SeekDxf(dxfDrawing.start);
        survey.Read();
    } catch (const DxfFailure&) { // comes again when the drawing is read
    }
    SeekDxf(home);
    if (survey.model.all.objects + survey.paper.all.objects > kMostInsertedObjects)
        throw DxfFailure{kTooManyObjects};

    dxfDrawing.leavesOutPaper = !survey.model.all.box.IsEmpty() && !survey.paper.all.box.IsEmpty();
    const Survey::Space& shown = survey.model.all.box.IsEmpty() ? survey.paper : survey.model;
    const Box& box = shown.all.box;
    if (box.IsEmpty()) return;
    // Extents that are those of the sheet are a page, as this program writes them.
    const Box sheet = SheetOf(header);
    const bool isPage = survey.declared.Holds(sheet) && sheet.Holds(survey.declared);
    if (!isPage && !IsSheetUsed(box, sheet)) header.limitsMin = header.limitsMax = {};
    dxfDrawing.isOnSheet = SheetOf(header).Holds(box);

    // A few entities beyond the extents are strays; when most are, the extents are stale.
    if (!(hasExtents ? shown.outside > shown.inside : NeedsExtents(box))) return;
    header.extentsMin = {shown.inked.left, shown.inked.bottom, 0};
    header.extentsMax = {shown.inked.right, shown.inked.top, 0};
    if (!dxfDrawing.isOnSheet) header.limitsMin = header.limitsMax = {};
}
