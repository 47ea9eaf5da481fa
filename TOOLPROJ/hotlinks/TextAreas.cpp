// The host draws the text into a procedure that notes where the linked runs stand. Letters on a path tell it
// themselves.
#include "Core/API/CurveText.h"
#include "Core/API/Drawing.h"
#include "TOOLPROJ/hotlinks/Urls.h"
#include "TOOLPROJ/kits/drafting/Points.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <algorithm>
#include <array>
#include <numbers>

using drafting::operator+;

namespace {
struct Stretch {
    int32_t linkId, line;
    FixedRect bounds;
    bool isUpright; // a letter of a vertical text, in a place of its own
    uint8_t hasMatrix;
    Matrix matrix;
};
std::vector<Stretch> stretches; // with those that have no link, which part the others

int32_t NoteRun(int16_t length, const char* text, const TextRunLayout* run, const TextLineLayout* line,
                int32_t) {
    if (line->flags & kRunIsControl) return 0;
    const int32_t linkId = run->style->flags & kTextLinked ? run->style->linkId : 0;
    constexpr int16_t kVerticalText = 4;
    const ViewSettings& settings = *hostGlobals->currentView->settings;
    const auto [base, left] = settings.textPen;
    if (settings.textFlags & kVerticalText) {
        const FixedRect square{base - settings.textSize, left, base, left + settings.textSize};
        stretches.push_back({linkId, line->line, square, true, settings.hasMatrix, settings.matrix});
        return 0;
    }
    const auto right =
        Fixed(std::min<int64_t>(int64_t(left) + host->MeasureTextRun(text, length, run), line->bounds.right));
    if (!stretches.empty() && stretches.back().linkId == linkId && stretches.back().line == line->line &&
        !stretches.back().isUpright)
        stretches.back().bounds.right = right;
    else
        stretches.push_back({linkId,
                             line->line,
                             {line->bounds.top, left, line->bounds.bottom, right},
                             false,
                             settings.hasMatrix,
                             settings.matrix});
    return 0;
}

// Four points for each side.
std::vector<ZVFixedPoint> ClosedPath(const std::vector<ZVFixedPoint>& corners) {
    std::vector<ZVFixedPoint> path;
    for (size_t i = 0; i < corners.size(); ++i) {
        const ZVFixedPoint from = corners[i], to = corners[(i + 1) % corners.size()];
        path.insert(path.end(), {from, from, to, to});
    }
    return path;
}

// Top left, top right, bottom right and bottom left, as the letter lies on the page.
std::array<ZVFixedPoint, 4> CornersOf(ObjectRef object, const CurveTextData& record,
                                      const CurveCharacter& letter) {
    const auto& [top, left, bottom, right] = letter.encBox;
    std::array<ZVFixedPoint, 4> corners{{{top, left}, {top, right}, {bottom, right}, {bottom, left}}};
    Matrix matrix;
    if (!(record.curveFlags & kCurveVertical)) {
        host->SetIdentityMatrix(&matrix);
        host->MakeRotationMatrix(&matrix, Fixed(letter.angle * std::numbers::pi / 180), &letter.center);
        host->TransformPoints(corners.data(), 4, &matrix);
    }
    for (ZVFixedPoint& corner : corners) corner = corner + record.refOrigin;
    if (host->GetObjectMatrix(object, &matrix)) host->TransformPoints(corners.data(), 4, &matrix);
    return corners;
}
} // namespace

std::vector<TextLinkArea> FindTextLinkAreas(ObjectRef text) {
    const ViewRecord& view = *hostGlobals->currentView;
    host->BeginOffscreenDrawing();
    const OnExit giveProcsBack([] { host->EndOffscreenDrawing(0); });
    view.drawProcs->DrawTextRun = NoteRun;
    ObjectDrawState state;
    view.objectProcs->BeginObjectDrawing(text, &state);
    const OnExit end([&] { view.objectProcs->EndObjectDrawing(kDrawFrameAndFill, text, &state); });
    host->DrawTextCharacters(&state, text, kDrawFrameAndFill);

    std::vector<TextLinkArea> areas;
    for (const auto& [linkId, line, box, isUpright, hasMatrix, matrix] : std::exchange(stretches, {})) {
        if (!linkId) continue;
        std::vector<ZVFixedPoint> corners{
            {box.top, box.left}, {box.top, box.right}, {box.bottom, box.right}, {box.bottom, box.left}};
        if (hasMatrix) host->TransformPoints(corners.data(), 4, &matrix);
        areas.push_back({linkId, ClosedPath(corners)});
    }
    return areas;
}

bool IsPathText(ObjectRef object) {
    return host->GetObjectKind(object) == kObjKindTool &&
           OwnerCode(host->GetObjectInfo(object, kInfoOwner)) == kToolCodePathtext &&
           WholeCurveText(host->GetObjectData(object), host->GetObjectInfo(object, kInfoDataSize));
}

// Along the upper ends of the letters and back along their feet.
std::vector<TextLinkArea> FindPathTextAreas(ObjectRef pathText) {
    const ObjectLock<> lock(pathText);
    const auto& record = *static_cast<const CurveTextData*>(host->GetObjectData(pathText));
    std::vector<TextLinkArea> areas;
    std::vector<ZVFixedPoint> above, below;
    const auto finish = [&] {
        above.insert(above.end(), below.rbegin(), below.rend());
        if (!above.empty()) areas.back().path = ClosedPath(above);
        above.clear();
        below.clear();
    };
    for (int32_t i = 0; i < record.numOfCharacters; ++i) {
        const CurveCharacter& letter = record.Characters()[i];
        if (letter.angle == kNotPlaced || letter.txt == '\r') {
            finish();
            continue;
        }
        const TextStyle* const style = FindStyleOf(record, letter);
        const int32_t linkId = style && style->flags & kTextLinked ? style->linkId : 0;
        if (!above.empty() && areas.back().linkId != linkId) finish();
        if (above.empty()) areas.push_back({linkId, {}});
        const auto [topLeft, topRight, bottomRight, bottomLeft] = CornersOf(pathText, record, letter);
        above.insert(above.end(), {topLeft, topRight});
        below.insert(below.end(), {bottomLeft, bottomRight});
    }
    finish();
    return areas;
}
