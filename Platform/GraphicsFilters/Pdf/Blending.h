// The groups of a page and their blend modes. In the file a mode sees what lies below it on the page, or in
// the innermost isolated group. In the host it sees all below it, down to the white paper, or to the bottom
// of the innermost group that has a mode of its own.
#pragma once

#include "Platform/GraphicsFilters/Pdf/Parts.h"

#include <set>

namespace filters {

// A page as MuPDF draws it, which can be drawn anew up to any of its calls.
struct RunningPage {
    pdf_page* page = nullptr;
    fz_matrix matrix{};
    size_t calls = 0;         // that MuPDF has made for the page itself
    bool isReplaying = false; // others, which are made again or for the glyph of a font

    size_t CallsBefore() const { return calls - 1; } // the one that is made now
};

class Blending {
public:
    Blending(fz_context* context, Canvas& canvas, const Parts& parts, const RunningPage& run)
        : context(context), session(canvas.writer.session), canvas(canvas), parts(parts), run(run) {}

    void NotePaint() { isPainted = true; }

    void BeginGroup(const Transparency& transparency, bool isIsolated);
    void EndGroup();

    // Of a group that is about to begin. Where a mode minds what lies below, the group must be a part until
    // that is known.
    bool IsVisibleKnockout();
    bool MindsGround(Blend mode) const;

    // What makes such a part look in the host as it does in the file; none when it has to be a picture. It
    // lies on what so many calls have drawn before.
    std::optional<Transparency> InHost(const Part& part, const Transparency& inFile, size_t callsBefore);

    // As a picture. One that blends with what lies below has the colours that come of that.
    void Draw(const Part& part, size_t callsBefore, bool blends);
    void Draw(const Part& part, size_t callsBefore) { Draw(part, callsBefore, part.blends); }

private:
    // What modes see in the host.
    enum class HostSees {
        kPage,
        kGroup, // that is isolated in the file, too
        kLess,  // than in the file
    };
    // Of what is drawn now: the page, or the innermost group that is open.
    struct Surroundings {
        bool isWritten = false;
        HostSees hostSees = HostSees::kPage;
        size_t firstSeen = 0; // of the calls whose colours modes see in the file
        Box paintedArea = {}; // in which something lies below all that follows
    };

    std::optional<double> OpacityBelow(const Part& part, size_t callsBefore);
    bool MayRepeat(size_t callCount, size_t most);
    void RecordBelow(size_t callsBefore, const std::function<void(fz_device*)>& draw,
                     const Recording& to) const;

    fz_context* const context;
    Session& session;
    Canvas& canvas;
    const Parts& parts;
    const RunningPage& run;
    bool isPainted = false; // by anything so far
    std::vector<Surroundings> surroundings{{}};
    std::vector<size_t> openGroups; // by how many calls the page makes before each
    std::optional<std::set<size_t>> knockouts;
    size_t repeatedCalls = 0;
};

} // namespace filters
