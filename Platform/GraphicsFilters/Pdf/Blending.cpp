#include "Platform/GraphicsFilters/Pdf/Blending.h"

#include "Platform/GraphicsFilters/Pdf/Ground.h"
#include "Platform/GraphicsFilters/Pdf/Knockouts.h"

namespace filters {

void Blending::BeginGroup(const Transparency& transparency, bool isIsolated) {
    openGroups.push_back(run.CallsBefore());
    surroundings.push_back(surroundings.back());
    Surroundings& own = surroundings.back();
    const bool hasMode = transparency.blend != Blend::kNormal, seesNothing = isIsolated || !isPainted;
    if (hasMode && !seesNothing)
        own.hostSees = HostSees::kLess;
    else if (hasMode || (seesNothing && isPainted)) // else the page is as empty
        own = {.hostSees = hasMode ? HostSees::kGroup : HostSees::kPage, .firstSeen = run.calls};
    own.isWritten = !transparency.IsNone();
    if (own.isWritten) canvas.Add(Canvas::Group{transparency});
}

void Blending::EndGroup() {
    if (openGroups.empty()) return;
    if (surroundings.back().isWritten) canvas.Add(Canvas::End());
    surroundings.pop_back();
    openGroups.pop_back();
}

bool Blending::IsVisibleKnockout() {
    if (run.isReplaying) return false;
    if (!knockouts) knockouts = VisibleKnockouts(session, context, run.page, run.matrix);
    return knockouts->contains(run.CallsBefore());
}

// On white paper most modes leave white, where in the file nothing lies below and they change nothing.
bool Blending::MindsGround(Blend mode) const {
    const Surroundings& around = surroundings.back();
    return mode != Blend::kNormal && !run.isReplaying && around.hostSees != HostSees::kGroup &&
           !(around.firstSeen == 0 && around.hostSees == HostSees::kPage &&
             (mode == Blend::kMultiply || mode == Blend::kDarken));
}

std::optional<Transparency> Blending::InHost(const Part& part, const Transparency& inFile,
                                             size_t callsBefore) {
    if (part.blendsApart) return {}; // in the host its modes would see more
    const std::optional<double> ground = OpacityBelow(part, callsBefore);
    const bool isOnPage = surroundings.back().hostSees == HostSees::kPage;
    if (ground == (isOnPage ? 1 : 0)) return inFile;
    if (ground != 0 || part.blends) return {}; // what is in it would blend with the paper
    return Transparency{inFile.opacity};
}

// Of what the calls before have drawn there; none when it isn't the same all over.
std::optional<double> Blending::OpacityBelow(const Part& part, size_t callsBefore) {
    const Box covered =
        BoundsOf(context, canvas.VisibleArea(), [&](fz_device* onto) { part.content.Play(onto); });
    Surroundings& around = surroundings.back();
    if (around.paintedArea.Holds(covered)) return 1;
    constexpr size_t kMostCalls = 100'000; // beyond, the host's way must do
    if (!MayRepeat(callsBefore, kMostCalls)) {
        session.NoteLoss("some blend modes show on white");
        return 1;
    }
    const Recording ground(context);
    RecordBelow(
        callsBefore, [](fz_device*) {}, ground);
    for (const Box& area : {canvas.VisibleArea(), covered}) {
        const std::optional<double> opacity =
            EvenOpacityOf(session, context, area, [&](fz_device* onto) { ground.Play(onto); });
        if (opacity == 1) around.paintedArea = area;
        if (opacity) return opacity;
    }
    return {};
}

bool Blending::MayRepeat(size_t callCount, size_t most) {
    if (repeatedCalls + callCount > most) return false;
    repeatedCalls += callCount;
    return true;
}

void Blending::RecordBelow(size_t callsBefore, const std::function<void(fz_device*)>& draw,
                           const Recording& to) const {
    RecordGround(session, context, run.page, run.matrix,
                 {surroundings.back().firstSeen, callsBefore, openGroups}, draw, to);
}

void Blending::Draw(const Part& part, size_t callsBefore, bool blends) {
    constexpr size_t kMostCalls = 5'000'000; // that are made again, on the whole page
    if (!blends) return parts.Draw(part);
    const auto draw = [&](fz_device* onto) { part.Play(context, onto); };
    if (run.isReplaying || !MayRepeat(callsBefore, kMostCalls)) {
        session.NoteLoss("some blend modes are left out");
        return parts.AddPicture(draw);
    }
    const Recording whole(context);
    RecordBelow(callsBefore, draw, whole);
    const bool isOnPaper = surroundings.back().firstSeen == 0;
    parts.AddPicture(draw, [&](fz_device* onto) {
        if (isOnPaper)
            DrawOnPaper(context, onto, whole);
        else
            whole.Play(onto);
    });
}

} // namespace filters
