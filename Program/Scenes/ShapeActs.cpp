// The host's own shapes, and the selection.
#include "Core/API/LinkSuite.h"
#include "Platform/Host/Desk/Commands/Commands.h"
#include "Platform/Host/Desk/Commands/Drawing.h"
#include "Platform/Host/Desk/Commands/Reach.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Ground/Tables.h"
#include "Program/Scenes/Player.h"

#include <algorithm>

namespace {
void Draw(Player& player, int16_t kind, const std::vector<PathPoint>& places) {
    std::vector<ZVFixedPoint> points;
    std::ranges::transform(places, std::back_inserter(points), ToFixedPoint);
    DrawShape(kind, points);
    player.Selects(ColorTarget::kByDrawing);
}

template <int16_t kKind> void DrawThrough(Player& player, const Words& words) {
    Draw(player, kKind, PlacesOf(words));
}

// Smooth through all places, and all the way round when the last is the first: at each the curve runs as the
// line between its neighbours does.
void Curve(Player& player, const Words& words) {
    const std::vector<PathPoint> places = PlacesOf(words);
    const size_t last = places.size() - 1;
    const bool isClosed = last > 2 && places[0].x == places[last].x && places[0].y == places[last].y;
    const auto control = [&](size_t i, double side) {
        const PathPoint before = places[i > 0 ? i - 1 : isClosed ? last - 1 : 0];
        const PathPoint after = places[i < last ? i + 1 : isClosed ? 1 : last];
        return PathPoint{places[i].x + side * (after.x - before.x) / 6,
                         places[i].y + side * (after.y - before.y) / 6};
    };
    std::vector<PathPoint> points;
    for (size_t i = 0; i < last; ++i)
        points.insert(points.end(), {places[i], control(i, 1), control(i + 1, -1), places[i + 1]});
    Draw(player, kObjKindBezier, points);
}

void Text(Player& player, const Words& words) {
    std::u16string text = LettersOf(words[1]);
    if (text.empty()) throw Failure("The text is empty.");
    std::ranges::replace(text, u'\n', u'\r');
    DrawText(ToFixedPoint(PlaceOf(words[0])), text);
    player.Selects(ColorTarget::kByDrawing);
}

void Link(Player&, const Words& words) {
    const int16_t links = host->FindToolIndex(kToolCodeLinks);
    if (links < 0) throw Failure("No module keeps links.");
    const std::string url = ToHostText(words[0]);
    AttachUrlParams request{url.c_str()};
    int32_t status = kNoError;
    Change("Link", [&] { status = host->CallTool(links, nullptr, kMsgAttachUrl, &request); });
    if (status != kNoError) throw Failure("No object or letter is selected that takes the link.");
    host->NoteDocumentChange();
}

void Select(Player& player, const Words& words) {
    player.Selects(ColorTarget::kOnPurpose);
    if (words == Words{"all"} || words == Words{"none"}) {
        ChooseHostCommand(words[0] == "all" ? "Edit > Select All" : "Edit > Select None");
        return;
    }
    std::vector<ObjectRef> objects;
    for (const std::string& word : words) {
        objects.push_back(host->FindObjectAtPoint(host->DocumentToViewPoint(ToFixedPoint(PlaceOf(word)))));
        if (objects.back() == kNoObject) throw Failure("There is no object at " + word + ".");
        if (!IsWithinReach(objects.back())) throw Failure("The layer is locked.");
    }
    host->LeaveTextEditing();
    SelectObjects(objects);
}
} // namespace

Acts ShapeActs() {
    return {
        {"rectangle", "X,Y X,Y", 2, 2, Act::kAtRest, DrawThrough<kObjKindRect>},
        {"oval", "X,Y X,Y", 2, 2, Act::kAtRest, DrawThrough<kObjKindOval>},
        {"line", "X,Y X,Y", 2, 2, Act::kAtRest, DrawThrough<kObjKindLine>},
        {"polygon", "X,Y X,Y ...", 2, kAnyNumber, Act::kAtRest, DrawThrough<kObjKindPolygon>},
        {"curve", "X,Y X,Y ...", 2, kAnyNumber, Act::kAtRest, Curve},
        {"text", "X,Y \"TEXT\"", 2, 2, Act::kAtRest, Text},
        {"link", "URL", 1, 1, Act::kAtRest, Link},
        {"select", "all, none or X,Y ...", 1, kAnyNumber, Act::kAtRest, Select},
    };
}
