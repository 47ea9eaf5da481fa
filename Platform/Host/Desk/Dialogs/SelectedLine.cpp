#include "Platform/Host/Desk/Dialogs/SelectedLine.h"

#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"

#include <algorithm>
#include <cstring>

namespace {
bool HaveSameStroke(const Attribute& a, const Attribute& b) {
    return a.kind == b.kind && a.data == b.data;
}

bool HaveSameDash(const Attribute& a, const Attribute& b) {
    return a.dash && b.dash ? std::memcmp(&*a.dash, &*b.dash, sizeof *a.dash) == 0 : !a.dash && !b.dash;
}

bool HaveSameArrows(const Attribute& a, const Attribute& b) {
    return a.startArrow == b.startArrow && a.endArrow == b.endArrow;
}

int32_t AddLine(ObjectRef object, void* lines) {
    static_cast<std::vector<const Attribute*>*>(lines)->push_back(FindAttribute(GetObjectLineStyle(object)));
    return 0;
}
} // namespace

AttributeRef CommonLineStyle(int16_t part) {
    std::vector<const Attribute*> lines;
    if (CountMembers(kSelection) == 1) ForEachNestedObject(kSelection, AddLine, &lines);
    const auto isNone = [](const Attribute* line) { return !line || line->kind == kFillNone; };
    if (lines.empty() || std::ranges::any_of(lines, isNone)) return {};

    Attribute common = CopyLineStyle(*lines.front());
    const auto haveAll = [&](bool (*areSame)(const Attribute&, const Attribute&)) {
        return std::ranges::all_of(lines, [&](const Attribute* line) { return areSame(*line, common); });
    };
    const bool haveStroke = haveAll(HaveSameStroke), haveDash = haveAll(HaveSameDash),
               haveArrows = haveAll(HaveSameArrows);
    if (!(part == kLineStyleDash ? haveDash : part == kLineStyleArrows ? haveArrows : haveStroke)) return {};
    if (!haveStroke) {
        constexpr PenRecord kPlainPen{kFixedOne, kFixedOne, 0, 0, 5 * kFixedOne, 0, 0, 0};
        common.kind = kFillColor;
        common.data.resize(sizeof kPlainPen);
        std::memcpy(common.data.data(), &kPlainPen, sizeof kPlainPen);
    }
    if (!haveDash) common.dash.reset();
    if (!haveArrows) {
        common.startArrow.clear();
        common.endArrow.clear();
    }
    return AddAttribute(std::move(common));
}
