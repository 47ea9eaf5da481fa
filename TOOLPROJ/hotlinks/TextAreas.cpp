// The host draws the text into a procedure that notes where the linked runs stand.
#include "Core/API/Drawing.h"
#include "TOOLPROJ/hotlinks/Urls.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <algorithm>

namespace {
struct Stretch {
    int32_t linkId, line;
    FixedRect bounds;
};
std::vector<Stretch> stretches; // with those that have no link, which part the others

int32_t NoteRun(int16_t length, const char* text, const TextRunLayout* run, const TextLineLayout* line,
                int32_t) {
    if (line->flags & kRunIsControl) return 0;
    const int32_t linkId = run->style->flags & kTextLinked ? run->style->linkId : 0;
    const Fixed left = hostGlobals->currentView->settings->textPen.h;
    const auto right =
        Fixed(std::min<int64_t>(int64_t(left) + host->MeasureTextRun(text, length, run), line->bounds.right));
    if (!stretches.empty() && stretches.back().linkId == linkId && stretches.back().line == line->line)
        stretches.back().bounds.right = right;
    else
        stretches.push_back({linkId, line->line, {line->bounds.top, left, line->bounds.bottom, right}});
    return 0;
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
    for (const auto& [linkId, line, box] : std::exchange(stretches, {})) {
        if (!linkId) continue;
        ZVFixedPoint corners[] = {
            {box.top, box.left}, {box.top, box.right}, {box.bottom, box.right}, {box.bottom, box.left}};
        if (view.settings->hasMatrix) host->TransformPoints(corners, 4, &view.settings->matrix);
        std::vector<ZVFixedPoint>& path = areas.emplace_back(TextLinkArea{linkId, {}}).path;
        for (int i = 0; i < 4; ++i)
            path.insert(path.end(), {corners[i], corners[i], corners[(i + 1) % 4], corners[(i + 1) % 4]});
    }
    return areas;
}
