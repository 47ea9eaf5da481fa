#include "Platform/Host/Ground/StatusLine.h"

#include "Platform/Host/Ground/HelpMode.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Unbuilt.h"
#include "Platform/Host/Ground/Units.h"
#include "Platform/Windows/User/Person.h"

#include <algorithm>
#include <cstring>

namespace {
struct StatusLine {
    std::string areas[kStatusLineAreas];
    int earlierBeeps = person::CountBeeps();
    bool isHelpMode = false;
};

// False and an empty text when it doesn't fit.
bool Copy(const std::string& text, char* out, int32_t size) {
    if (size <= 0) return false;
    const bool fits = text.size() < size_t(size);
    std::strcpy(out, fits ? text.c_str() : "");
    return fits;
}
} // namespace

void ShowHelpText(const char* text, int32_t area) {
    if (area >= 1 && area <= kStatusLineAreas) State<StatusLine>().areas[area - 1] = text;
}

bool HandleHelpMode(const char* text) {
    if (IsHelpMode()) ShowHelpText(text, 1);
    return IsHelpMode();
}

static bool FormatStatusDistance(Fixed distance, char* text, int32_t size) {
    return Copy(FormatLength(double(distance) / kFixedOne), text, size);
}

// From where the rulers begin.
bool FormatStatusPoint(const ZVFixedPoint* point, char* text, int32_t size) {
    const DocumentRecord* const document = hostGlobals->currentDocument;
    const ShortPoint zero = document ? document->rulerZeroPoint : ShortPoint{};
    const std::string h = FormatLength(double(point->h) / kFixedOne - zero.h);
    return Copy(h + ", " + FormatLength(double(point->v) / kFixedOne - zero.v), text, size);
}

namespace {
struct Label {
    int32_t number;
    const char* text;
};
constexpr Label kLabels[] = {{17, "Angle"}, {30, "Radius"}, {31, "Center"}};
constexpr Label kSeparators[] = {{12, ": "}, {30, "  "}};

template <size_t n> bool CopyLabel(const Label (&labels)[n], int32_t number, char* text, int32_t size) {
    const auto found =
        std::find_if(labels, labels + n, [number](const Label& label) { return label.number == number; });
    return found != labels + n && Copy(found->text, text, size);
}
} // namespace

std::string StatusLineText(int32_t area) {
    return area >= 1 && area <= kStatusLineAreas ? State<StatusLine>().areas[area - 1] : std::string();
}

StatusLineStays::StatusLineStays() {
    std::ranges::copy(State<StatusLine>().areas, areas);
}

StatusLineStays::~StatusLineStays() {
    std::ranges::copy(areas, State<StatusLine>().areas);
}

int HeardBeeps() {
    return person::CountBeeps() - State<StatusLine>().earlierBeeps;
}

bool IsHelpMode() {
    return State<StatusLine>().isHelpMode;
}

void SetHelpMode(bool isOn) {
    State<StatusLine>().isHelpMode = isOn;
}

void BuildStatusLine(AlertProcs& procs) {
    State<StatusLine>(); // the beeps count from now on
    procs.ShowHelpText = ShowHelpText;
    procs.HandleHelpMode = HandleHelpMode;
    procs.FormatStatusDistance = FormatStatusDistance;
    procs.FormatStatusPoint = FormatStatusPoint;
    procs.GetStatusLabelText = [](int32_t label, char* text, int32_t size) {
        return CopyLabel(kLabels, label, text, size);
    };
    procs.GetStatusSeparator = [](int32_t separator, char* text, int32_t size) {
        return CopyLabel(kSeparators, separator, text, size);
    };
    DoesNothing(procs.ShowPointerPosition); // who looks at the status line finds the pointer where it is
}
