// Documents, their files and their pages.
#include "Core/API/Connectors.h"
#include "Platform/Host/Desk/Commands/Desk.h"
#include "Platform/Host/Desk/Commands/LayerCommands.h"
#include "Platform/Host/Desk/Commands/Reach.h"
#include "Platform/Host/Desk/Paint/Selection.h"
#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Clips.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Views/Paths.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Undo/Undo.h"
#include "Program/PageFiles.h"
#include "Program/Scenes/Player.h"
#include "TOOLPROJ/kits/drafting/LineScaler.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <set>
#include <vector>

namespace {
void CloseDocuments() {
    while (host->HasActiveDocument()) CloseFrontDocument();
}

// For the dialogs and the format of one file.
class FileSettings {
public:
    FileSettings(const Words& words, size_t first) {
        Settings settings;
        for (size_t i = first; i < words.size(); ++i) {
            const size_t equals = words[i].find('=');
            if (equals == 0 || equals == std::string::npos)
                throw Failure('"' + words[i] + "\" is no setting, such as resolution=300.");
            settings.emplace_back(words[i].substr(0, equals), words[i].substr(equals + 1));
        }
        GiveSettings(ToHostText(settings));
        knownBefore = ExchangeKnownSettings({}); // or what an earlier file asked for would count as taken
    }
    ~FileSettings() {
        GiveSettings(before);
        ExchangeKnownSettings(knownBefore);
    }
    FileSettings(const FileSettings&) = delete;

private:
    const Settings before = GivenSettings();
    std::vector<KnownSetting> knownBefore;
};

// While others are written.
class FrontPageStays {
public:
    FrontPageStays() { BeginQuietChange(); }
    ~FrontPageStays() {
        host->TurnToPage(front);
        host->RefreshAfterPageTurn();
        EndQuietChange();
    }
    FrontPageStays(const FrontPageStays&) = delete;

private:
    const PageRef front = hostGlobals->hostServices->pages->GetCurrentPage();
};

// Before a document opens: either those that are open close, or only what is edited in them ends.
using MakeRoom = void (*)();

void NewDocument(const Words& words, MakeRoom makeRoom) {
    const PathPoint size = words.empty() ? PathPoint{} : PlaceOf(words[0]);
    if (!words.empty() && (size.x < 1 || size.y < 1))
        throw Failure("A page is at least one point wide and high.");
    makeRoom();
    host->NewDocumentOfKind(kDocumentIllustration);
    if (!words.empty())
        hostGlobals->hostServices->documents->SetDocumentSize(ToFixed(size.x), ToFixed(size.y));
}

void OpenDocument(const Player& player, const Words& words, MakeRoom makeRoom) {
    const FileSettings settings(words, 1);
    makeRoom();
    OpenWhole(player.FileToRead(words[0]));
    CheckSettings();
}

void OneOfSeveral(Player& player, const Words& words) {
    const Words more(words.begin() + 1, words.end());
    if (words[0] == "new" && more.size() <= 1) return NewDocument(more, LeaveEditing);
    if (words[0] == "open" && !more.empty()) return OpenDocument(player, more, LeaveEditing);
    if (!more.empty() || words[0] == "open")
        throw Failure("It is: document new [W,H], document open FILE, document NUMBER, or document close.");
    const std::vector<DocumentRef> documents = DocumentsByAge();
    if (documents.empty()) throw Failure("No document is open.");
    if (words[0] == "close") return CloseFrontDocument();
    GoToDocument(documents[size_t(NumberOf(words[0], 1, double(documents.size()))) - 1]);
}

// Those of other lines follow the matrix, which smart lines don't keep.
void ScaleEndsOfSmartLines(ObjectRef object, double factor) {
    if (host->GetObjectKind(object) == kObjKindGroup) {
        const int32_t count = host->CountMembers(object);
        for (int32_t i = 0; i < count; ++i) ScaleEndsOfSmartLines(host->GetMember(object, i), factor);
        return;
    }
    if (OwnerCode(host->GetObjectInfo(object, kInfoOwner)) != kToolCodeConnectors) return;
    const auto scale = [&](const LineEndRecord* end, auto give) {
        if (!end) return;
        const std::vector<uint8_t> scaled = ScaledLineEnd(*end, factor);
        give(object, reinterpret_cast<const LineEndRecord*>(scaled.data()), int32_t(scaled.size()));
    };
    scale(host->GetStartArrowhead(object), host->SetObjectStartArrowhead);
    scale(host->GetEndArrowhead(object), host->SetObjectEndArrowhead);
}

// What clips leave of the frames, if they leave anything. A placed file lies where these do.
std::optional<FixedRect> FramesWithinClips(const std::vector<ObjectRef>& objects) {
    std::optional<FixedRect> all;
    for (const ObjectRef each : objects) {
        const Object& object = *FindObject(each);
        std::vector<ObjectRef> members;
        for (int32_t i = 0; i < host->CountMembers(each); ++i) members.push_back(host->GetMember(each, i));
        std::optional<FixedRect> seen = members.empty() ? PlacedBounds(object) : FramesWithinClips(members);
        if (seen) seen = WithinClip(object, *seen);
        if (seen) all = all ? Union(*all, *seen) : *seen;
    }
    return all;
}

// In the middle of the rectangle, as large as it allows.
void FitSelection(const FixedRect& bounds, PathPoint from, PathPoint to) {
    const double width = ToPoints(bounds.right - bounds.left), height = ToPoints(bounds.bottom - bounds.top);
    const double scale = std::min(std::abs(to.x - from.x) / std::max(width, 1e-3),
                                  std::abs(to.y - from.y) / std::max(height, 1e-3));
    if (ToFixed(scale) <= 0) throw Failure("The rectangle has no room for it.");
    const ZVFixedPoint middle{bounds.top + (bounds.bottom - bounds.top) / 2,
                              bounds.left + (bounds.right - bounds.left) / 2};
    Matrix matrix;
    host->SetIdentityMatrix(&matrix);
    host->ScaleMatrixAbout(&middle, ToFixed(scale), ToFixed(scale), &matrix);
    host->TransformObject(kSelection, &matrix);
    // A part of the placing, also where a module would record it.
    BeginQuietChange();
    drafting::LineScaler(*host, scale).Scale(kSelection);
    ScaleEndsOfSmartLines(kSelection, scale);
    EndQuietChange();
    host->OffsetObject(kSelection, ToFixed((from.x + to.x) / 2) - middle.h,
                       ToFixed((from.y + to.y) / 2) - middle.v);
}

std::vector<ObjectRef> AddedSince(const std::vector<ObjectRef>& before) {
    std::set<int32_t> known;
    for (const ObjectRef object : before) known.insert(object.value);
    std::vector<ObjectRef> added = DocumentObjects();
    std::erase_if(added, [&](ObjectRef object) { return known.contains(object.value); });
    return added;
}

void PlaceInDocument(Player& player, const Words& words) {
    std::vector<PathPoint> places;
    while (places.size() < 2 && places.size() + 1 < words.size() &&
           words[places.size() + 1].find('=') == std::string::npos)
        places.push_back(PlaceOf(words[places.size() + 1]));
    const FileSettings settings(words, places.size() + 1);
    LeaveEditing();
    if (!MayDraw()) return;
    const std::vector<ObjectRef> before = DocumentObjects();
    const DocumentSuite& documents = *hostGlobals->hostServices->documents;
    Fixed width, height;
    documents.GetDocumentSize(&width, &height);
    Place(player.FileToRead(words[0]));
    CheckSettings();
    player.Selects(ColorTarget::kByPlacing);
    if (places.empty()) return;
    // All pages of the file go together, so that letters have one size on them, and what is hidden goes
    // along.
    const std::vector<ObjectRef> shown = SelectedObjects(), placed = AddedSince(before);
    SelectObjects(placed);
    FixedRect bounds;
    host->GetObjectPlacedBounds(kSelection, &bounds);
    bounds = FramesWithinClips(placed).value_or(bounds);
    const ZVFixedPoint corner = ToFixedPoint(places[0]);
    if (places.size() == 2) {
        FitSelection(bounds, places[0], places[1]);
        documents.SetDocumentSize(width, height); // a large drawing has made it grow
    } else {
        host->OffsetObject(kSelection, Subtract(corner.h, bounds.left), Subtract(corner.v, bounds.top));
    }
    host->InvalidateObject(kSelection, true);
    SelectObjects(shown);
}

void SaveDocument(Player& player, const Words& words) {
    const std::string path = player.FileToWrite(words[0]);
    const FileSettings settings(words, 1);
    CheckTarget(path);
    const FloatInPicture finished = FinishForSaving();
    const auto look = [&] { player.CheckSuccess(); };
    if (!IsSettingGiven("page")) return Save(path, player.HasAnswer(), look);
    const FrontPageStays stays;
    SavePages(
        path, [](const PageFile&) {}, look);
}

void OfPages(Player&, const Words& words) {
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    if (words[0] == "name" || words.size() > 1) {
        if (words[0] != "name" || words.size() < 2) throw Failure("It is: page name NAME.");
        return Change("Name Page", [&] { pages.SetPageName({}, ToHostText(words[1]).c_str()); });
    }
    if (words[0] == "delete") {
        DeleteFrontPage();
        host->RefreshAfterPageTurn();
        return;
    }
    const int32_t count = pages.CountPages();
    const bool isNew = words[0] == "new";
    const int32_t number = isNew ? count + 1 : int32_t(NumberOf(words[0], 1, count));
    LeaveEditing();
    if (isNew)
        Change("New Page", [&] { pages.SetCurrentPage(pages.InsertPage(count)); });
    else
        pages.SetCurrentPage(pages.GetNthPage(number));
    host->RefreshAfterPageTurn();
}
} // namespace

Acts DocumentActs() {
    return {
        {"new", "[W,H]", 0, 1, Act::kAtStart,
         [](Player&, const Words& words) { NewDocument(words, CloseDocuments); }},
        {"open", "FILE [NAME=VALUE ...]", 1, kAnyNumber, Act::kAtStart,
         [](Player& player, const Words& words) { OpenDocument(player, words, CloseDocuments); }},
        {"document", "new [W,H], open FILE, NUMBER or close", 1, kAnyNumber, Act::kAtStart, OneOfSeveral},
        {"place", "FILE [X,Y [X,Y]] [NAME=VALUE ...]", 1, kAnyNumber, Act::kAtRest, PlaceInDocument},
        {"save", "FILE [NAME=VALUE ...]", 1, kAnyNumber, Act::kAtRest, SaveDocument},
        {"page", "new, NUMBER, name NAME or delete", 1, 2, Act::kAtRest, OfPages},
    };
}
