#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Objects/Followers.h"
#include "Platform/Host/Document/Views/Additions.h"
#include "Platform/Host/Document/Views/Procs.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/Modules.h"

#include <algorithm>
#include <map>

namespace {

std::vector<ViewAddition*> additions;

struct Views {
    std::map<int32_t, std::unique_ptr<View>> byDocument;
    View* current = nullptr;
};

ViewDrawProcs theDrawProcs;
ObjectDrawProcs theObjectProcs;

} // namespace

const ViewDrawProcs& standardDrawProcs = theDrawProcs;
const ObjectDrawProcs& standardObjectProcs = theObjectProcs;

View::View(DocumentRef document) {
    record.document = document;
    record.settings = &settings;
    record.drawProcs = &drawProcs;
    record.objectProcs = &objectProcs;
    record.editedObject = kNoObject;
    settings.scaleH = settings.scaleV = kFixedOne;
}

View::~View() {
    for (ViewAddition* const addition : additions) addition->ForgetText(record);
    if (record.fontList) DisposeArray(record.fontList);
}

void View::DrawFor(Purpose next) {
    purpose = next;
    // The modules look at these.
    record.drawsIntoWindow = purpose.IsForWindow();
    record.drawsForMask = purpose.IsForMask();
    record.outlineView = purpose.ShownSketch() == Sketch::kOutlines;
    hostGlobals->draftDrawing = purpose.ShownSketch() == Sketch::kDraft;
    hostGlobals->quickDrawing = purpose.ShownSketch() == Sketch::kQuick;
}

void ShowView(DocumentRef document) {
    Views& views = State<Views>();
    std::unique_ptr<View>& view = views.byDocument[document.value];
    const bool isNew = !view;
    if (isNew) view = std::make_unique<View>(document);
    views.current = view.get();
    hostGlobals->currentView = &view->record;
    if (isNew) view->drawProcs.ResetViewDrawing();
}

void CloseView(DocumentRef document) {
    Views& views = State<Views>();
    const auto found = views.byDocument.find(document.value);
    if (found == views.byDocument.end()) return;
    const bool wasCurrent = found->second.get() == views.current;
    if (wasCurrent) ShowView({0});
    views.byDocument.erase(document.value);
}

void AddToViews(ViewAddition& addition) {
    if (std::ranges::count(additions, &addition) == 0) additions.push_back(&addition);
}

const std::vector<ViewAddition*>& ViewAdditions() {
    return additions;
}

View& CurrentView() {
    Views& views = State<Views>();
    if (!views.current) ShowView({0});
    return *views.current;
}

// Puts the host's own procedures into the tables of all views, whoever had taken them over.
static void RestoreViews() {
    for (const auto& [document, view] : State<Views>().byDocument) {
        view->outer.clear();
        static_cast<DrawingUnderWay&>(*view) = {};
        view->DrawFor({});
    }
}

static struct ShownView : Follower {
    void DocumentShown(DocumentRef document) override { ShowView(document); }
    void PagesResized(Document& document) override {
        if (document.window) FitWindowToPage(document);
    }
} shownView;

void BuildViews(HostProcs& procs) {
    FillUnbuilt(theDrawProcs);
    FillUnbuilt(theObjectProcs);
    BuildInks(theDrawProcs);
    BuildShapes(theDrawProcs);
    BuildPixelShapes(theDrawProcs);
    BuildPixelImages(theDrawProcs);
    BuildPixelText(theDrawProcs);
    BuildObjectProcs(theObjectProcs);
    BuildCoordinates(procs);
    BuildHandles(procs);
    BuildUnderPointer(procs);
    BuildImageDrawing(procs);
    BuildMasks(procs);
    BuildDocumentImages(procs);
    BuildMouse(procs);
    BuildObjectDrawing(procs);
    BuildOffscreens(procs);
    BuildPathConversion(procs);
    BuildPen(procs);
    BuildPorts(procs);
    BuildPreviewFiles(procs);
    BuildRecording(procs);
    BuildMetafiles(procs);
    BuildRendering(procs);
    BuildRequests(procs);
    BuildTracking(procs);
    BuildWindows(procs);
    hostGlobals->standardDrawProcs = &theDrawProcs;
    ShowView({0});
    Follow(shownView);
    DropAtUnload([](int16_t) { RestoreViews(); });
}
