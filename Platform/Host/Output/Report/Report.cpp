#include "Platform/Host/Output/Report/Report.h"

#include "Core/API/CurveText.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Outlines.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Ground/HostText.h"
#include "Platform/Host/Ground/StatusLine.h"
#include "Platform/Host/Ground/Undo/Undo.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "Platform/Windows/User.h"

#include <algorithm>
#include <cstdio>

namespace {
constexpr struct {
    int16_t kind;
    const char* name;
} kKindNames[] = {
    {kObjKindText, "text"},           {kObjKindLine, "line"},
    {kObjKindRect, "rectangle"},      {kObjKindRoundRect, "rounded rectangle"},
    {kObjKindOval, "oval"},           {kObjKindArc, "arc"},
    {kObjKindPolygon, "polygon"},     {kObjKindBezier, "curve"},
    {kObjKindPicture, "picture"},     {kObjKindMetafile, "metafile"},
    {kObjKindComposite, "composite"}, {kObjKindTool, "tool"},
    {kObjKindGroup, "group"},
};

std::string KindName(const Object& object) {
    if (IsRasterObject(object.reference)) return "image";
    for (const auto& [kind, name] : kKindNames)
        if (kind == object.header.kind) return name;
    return "unknown";
}

std::string AsUTF8(std::string_view text) {
    return ToUTF8(ToUnicode(text, TextCodePage()));
}

std::string CodeText(OwnerCode code) {
    return AsUTF8(std::string{char(code >> 24), char(code >> 16), char(code >> 8), char(code)});
}

std::string PlainText(std::u16string_view letters) {
    std::string text = ToUTF8(letters);
    std::ranges::replace(text, '\r', '\n');
    std::ranges::replace(text, '\3', '\v');
    return text;
}

// Each letter in its own font; none when the data can't hold what it claims.
std::u16string LettersOnPath(const Object& object) {
    int32_t size = 0;
    GetObjectDataSize(object.reference, &size);
    const CurveTextData* const record = WholeCurveText(GetObjectData(object.reference), size);
    std::u16string letters;
    for (int16_t i = 0; record && i < record->numOfCharacters; i++) {
        const CurveCharacter& character = record->Characters()[i];
        const TextStyle* const style = FindStyleOf(*record, character);
        if (!style) return u"";
        const int16_t font = style->font;
        const char bytes[] = {char(character.txt), char(character.trailByte)};
        letters += character.count == 2 ? LettersOf({bytes, 2}, PickDoubleByteFont(font))
                                        : LettersOf({bytes, 1}, font);
    }
    return letters;
}

std::optional<std::string> OwnersText(const Object& object) {
    ObjectTextParams params{};
    params.object = object.reference;
    SendObjectMessage(object.reference, kMsgObjectText, &params);
    if (params.status != kObjectTextAnswered) return std::nullopt;
    std::u16string letters = object.owner == kToolCodePathtext ? LettersOnPath(object) : u"";
    if (letters.empty() && params.text)
        letters = ToUnicode({params.text, size_t(params.length)}, TextCodePage());
    DisposeBlock(params.text);
    return PlainText(letters);
}

bool IsSamePoint(PathPoint first, PathPoint second) {
    return first.x == second.x && first.y == second.y;
}

std::string PathData(const Object& object) {
    const std::optional<Matrix> matrix = PlacedMatrix(object);
    const Affine toPage = matrix ? ToAffine(*matrix) : Affine();
    const auto place = [&](PathPoint point) {
        point = toPage(point);
        return ReportedNumber(point.x) + ',' + ReportedNumber(point.y);
    };
    std::string data;
    for (const Contour& contour : OutlineOf(object)) {
        if (contour.points.empty()) continue;
        data += (data.empty() ? "M" : " M") + place(contour.points[0]);
        for (size_t i = 0; i + 3 < contour.points.size(); i += 4) {
            const PathPoint* segment = &contour.points[i];
            if (IsSamePoint(segment[0], segment[1]) && IsSamePoint(segment[2], segment[3]))
                data += " L" + place(segment[3]);
            else
                data += " C" + place(segment[1]) + ' ' + place(segment[2]) + ' ' + place(segment[3]);
        }
        if (contour.isClosed) data += " Z";
    }
    return data;
}

void AddObjects(const ObjectOrder& objects, int layer, std::vector<ReportedObject>& list);

ReportedObject Describe(const Object& object, int layer) {
    const FixedRect bounds = PlacedBounds(object);
    ReportedObject reported{};
    reported.kind = KindName(object);
    reported.layer = layer;
    reported.bounds = {ToPoints(bounds.left), ToPoints(bounds.top), ToPoints(bounds.right),
                       ToPoints(bounds.bottom)};
    if (reported.kind == "tool") {
        reported.owner = CodeText(object.owner);
        reported.text = OwnersText(object);
    }
    if (object.members) AddObjects(*object.members, layer, reported.members);
    if (object.header.kind == kObjKindText) {
        if (const CurrentText text(object.reference); text) reported.text = PlainText(LettersOf(*text));
    } else if (reported.kind != "group" && reported.kind != "image") {
        reported.outline = PathData(object);
    }
    return reported;
}

// Of the tool tip that is open; empty when there is none.
std::string ShownTip() {
    for (HWND window = GetWindow(GetDesktopWindow(), GW_CHILD); window;
         window = GetWindow(window, GW_HWNDNEXT)) {
        char name[256] = {}, text[256] = {};
        GetClassNameA(window, name, sizeof name);
        if (!IsWindowVisible(window) || std::string_view(name) != "tooltips_class32") continue;
        GetWindowTextA(window, text, sizeof text);
        return text;
    }
    return "";
}

void AddObjects(const ObjectOrder& objects, int layer, std::vector<ReportedObject>& list) {
    for (const Object& object : objects)
        if (object.header.kind < kObjKindHidden) list.push_back(Describe(object, layer));
}
} // namespace

Report MakeReport() {
    Report report;
    for (const Alert& alert : ShownAlerts())
        report.alerts.push_back(IsUTF8(alert.message) ? alert.message : AsUTF8(alert.message));
    report.undo = AsUTF8(UndoText());
    report.redo = AsUTF8(RedoText());
    for (int32_t area = 1; area <= kStatusLineAreas; ++area)
        report.status[size_t(area - 1)] = AsUTF8(StatusLineText(area));
    report.tip = AsUTF8(ShownTip());
    report.beeps = HeardBeeps();
    if (!CurrentDocument()) return report;
    for (const auto& page : CurrentDocument()->pages) {
        if (page->isShared) continue;
        ReportedPage& reported = report.pages.emplace_back();
        reported.name = page->name;
        for (const PageLayer& shown : page->layers) {
            const Layer& layer = *shown.layer;
            if (!layer.isGuides && !layer.isGrid)
                reported.layers.push_back({layer.number.value, layer.name, layer.isLocked, shown.isVisible});
            AddObjects(layer.objects, layer.number.value, reported.objects);
        }
    }
    return report;
}

std::string ReportedNumber(double value) {
    char digits[40];
    std::snprintf(digits, sizeof digits, "%.3f", value);
    std::string text = digits;
    text.erase(text.find_last_not_of('0') + 1);
    if (text.back() == '.') text.pop_back();
    return text == "-0" ? "0" : text;
}
