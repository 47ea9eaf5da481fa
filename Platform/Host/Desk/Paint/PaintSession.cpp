// The suite for painting in a raster document.
#include "Core/API/Alerts.h"
#include "Core/API/HostServices.h"
#include "Platform/Host/Desk/Paint/Build.h"
#include "Platform/Host/Desk/Paint/ChannelsPalette.h"
#include "Platform/Host/Desk/Paint/PaintMode.h"
#include "Platform/Host/Desk/Paint/PixelChange.h"
#include "Platform/Host/Desk/Paint/Selection.h"
#include "Platform/Host/Desk/Paint/StrokeRun.h"
#include "Platform/Host/Desk/Paint/WholePictures.h"
#include "Platform/Host/Document/Images/Filters/Filters.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/StatusLine.h"
#include "Platform/Host/Ground/Tools/PropertyLists.h"
#include "Platform/Host/Ground/Tools/Suites.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Host/Ground/Unbuilt.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

namespace {
constexpr double kProgressSteps = 100;

// What each filter recorded when it ran the last time.
struct FilterRuns {
    std::map<int32_t, FilterValues> last;
};

struct PaintProgress {
    double shown = 0;
};

void BeginPaintProgress(DocumentRef, const char* title) {
    State<PaintProgress>().shown = 0;
    BeginProgress(title, kProgressSteps);
}

void UpdatePaintProgress(DocumentRef, int32_t done, int32_t total) {
    PaintProgress& progress = State<PaintProgress>();
    const double now = total > 0 ? kProgressSteps * done / total : 0;
    AdvanceProgressBy(std::max(now - progress.shown, 0.0));
    progress.shown = std::max(now, progress.shown);
}

Status CheckPaintContinue(DocumentRef) {
    return IsUserCancel() ? kUserCanceled : kNoError;
}

void EndPaintProgress(DocumentRef) {
    EndProgress();
}

void ReportPaintError(DocumentRef, Status status, const char* action) {
    ReportError(status, action, "");
}

// The brush that the chosen tool paints with.
BrushRef CurrentBrush() {
    PaintToolBrush tool{};
    SendToolMessage(GetCurrentTool(), kMsgPaintGetBrush, &tool);
    BrushRequest request{tool.brush, {}};
    if (tool.brush > 0) TellPaintModule(kMsgGetBrush, &request);
    return request.brush;
}

bool HasSelection(DocumentRef document) {
    const PaintDocument* painted = FindPaintDocument(document);
    return painted && painted->info.selectionKind != kSelectionNone;
}

void NotifyPaintRefused(DocumentRef document, int32_t reason) {
    const bool isInImage = reason != 1 && HasSelection(document);
    ShowHelpText(isInImage ? "The point is outside the selection." : "The point is outside the image.", 1);
}

// A click of the Blend changes nothing either, but isn't refused.
bool IsPointerOutside(DocumentRef document) {
    StrokePoint place;
    const PaintDocument* painted = FindPaintDocument(document);
    if (!painted || !GetPointerPosition(document, &place)) return false;
    const auto row = int32_t(std::floor(place.v)), column = int32_t(std::floor(place.h));
    if (HasSelection(document)) return !IsSelected(*painted, row, column);
    return row < 0 || column < 0 || row >= painted->info.height || column >= painted->info.width;
}

Status RunPaintStroke(DocumentRef document, PropertyListRangeRef tool, void** data) {
    const PropertyList* list = FindPropertyList(tool);
    const FilterEntry entry = list ? reinterpret_cast<FilterEntry>(GetPluginEntry(*list)) : nullptr;
    if (!entry || !FindPaintDocument(document)) return kBadParameter;
    PaintChangeRef change;
    Status status = PaintUtils().BeginPaintChange(&change);
    if (status != kNoError) return status;
    PaintUtils().NamePaintChange(tool);
    PreparePixelChange(document);
    ReplacedPixels replaced;
    status = StrokeRun(document, entry, data ? *data : nullptr, CurrentBrush()).Run(replaced);
    const bool isInVain = status == kNoError && !RecordPixelChange(document, std::move(replaced));
    status = EndUndoableChange(status);
    if (isInVain && IsPointerOutside(document)) NotifyPaintRefused(document, 2); // as on another picture
    return status;
}

bool GetPaintMousePosition(DocumentRef document, ZVFixedPoint* point, int32_t*) {
    StrokePoint place;
    if (!GetPointerPosition(document, &place)) return false;
    *point = {Fixed(std::lround(place.v * kFixedOne)), Fixed(std::lround(place.h * kFixedOne))};
    return true;
}

POINT SessionPointToWindow(DocumentRef document, ShortPoint point) {
    const PaintDocument* painted = FindPaintDocument(document);
    if (!painted) return {point.h, point.v};
    const double* matrix = painted->info.documentToView;
    return {LONG(std::floor(point.h * matrix[0] + point.v * matrix[3] + matrix[6])),
            LONG(std::floor(point.h * matrix[1] + point.v * matrix[4] + matrix[7]))};
}

bool IsSelectionFloating(DocumentRef document) {
    const PaintDocument* painted = FindPaintDocument(document);
    return painted && painted->info.selectionKind == kSelectionFloating;
}

Status CommitSelectionMask(DocumentRef document, AnyBlock step, ChannelRef mask) {
    PaintDocument* painted = FindPaintDocument(document);
    const Channel* channel = FindChannel(mask);
    if (!painted || !step || !channel) return kBadParameter;
    if (channel->Height() != painted->info.height || channel->Width() != painted->info.width)
        return kBadParameter;
    PutDownFloat(document);
    *static_cast<SelectionState*>(static_cast<void*>(step)) = TakeSelection(document);
    SelectPixels(*painted, mask);
    return kNoError;
}

// Makes the step, lets the work change the selection, and keeps in the step what it was before.
template <class Work> Status ChangeSelection(DocumentRef document, AnyBlock* step, Work work) {
    *step = nullptr;
    PaintDocument* painted = FindPaintDocument(document);
    if (!painted) return kBadParameter;
    PutDownFloat(document);
    const Status status = NewSelectionStep(document, step);
    if (status == kNoError) work(*painted);
    return status;
}

Status CommitRectSelection(DocumentRef document, const ShortRect* rect, AnyBlock* step) {
    return ChangeSelection(document, step, [rect](PaintDocument& painted) {
        auto mask = std::make_unique<Channel>(painted.info.height, painted.info.width, 8);
        mask->Fill(0);
        mask->FillRect({rect->top, rect->left, rect->bottom, rect->right}, 255);
        SelectPixels(painted, AddChannel(std::move(mask)));
        painted.info.selectionIsRect = true;
    });
}

Status CommitEmptySelection(DocumentRef document, AnyBlock* step) {
    return ChangeSelection(document, step, SelectNothing);
}

Status SelectAllPixels(DocumentRef document, AnyBlock* step) {
    const PaintDocument* painted = FindPaintDocument(document);
    return painted ? CommitRectSelection(document, &painted->info.imageRect, step) : kBadParameter;
}

Status InvertPixelSelection(DocumentRef document, AnyBlock* step) {
    return ChangeSelection(document, step, [](PaintDocument& painted) {
        const Channel* selection = FindChannel(painted.info.selectionChannel);
        auto mask = std::make_unique<Channel>(painted.info.height, painted.info.width, 8);
        mask->Fill(0);
        const ChannelRef inverted = AddChannel(std::move(mask));
        const SelectionCombineRecord record = {kCombineReplace, true, inverted, {}};
        for (int32_t tile = 1; tile <= FindChannel(inverted)->CountTiles(); ++tile) {
            if (selection) FindChannel(inverted)->ShareTile(*selection, tile, tile);
            PaintUtils().CombineSelectionTile(&record, tile);
        }
        SelectPixels(painted, inverted);
    });
}

Status FinishFreeformFloat(DocumentRef document) {
    return ChangePaint("Freeform", [&](AnyBlock* step) { return DefloatSelection(document, step); });
}

void InvalidatePaintRect(DocumentRef document, const ShortRect* rect) {
    if (!rect || IsSelectionFloating(document)) return RedrawPaintDocument(document);
    RedrawPaintArea(document, {rect->top, rect->left, rect->bottom, rect->right});
}

void Redraw(DocumentRef document) {
    RedrawPaintDocument(document);
    UpdateChannelsPalette();
}

void ShowEdges(DocumentRef document, bool on) {
    if (PaintDocument* painted = FindPaintDocument(document)) painted->info.edgesShown = on;
    Redraw(document);
}

Status DrawSessionPixels(DocumentRef, const PSPixelMap* source, const PixelRect* part, int32_t row,
                         int32_t column, HDC context) {
    return DisplayPixels(source, part, row, column, context);
}
} // namespace

static Status RunAsChange(DocumentRef document, PluginRef filter, const FilterOptions& options) {
    const PropertyList* list = FindPropertyList(filter);
    if (!list) return kBadParameter;
    const std::string name = list->PlainName();
    Status status = BeginUndoableChange();
    if (status != kNoError) return status;
    SetUndoTexts(("Undo " + name).c_str(), ("Redo " + name).c_str());
    FilterValues recorded;
    status = RunFilter(filter, document, options, &recorded);
    if (status == kNoError) State<FilterRuns>().last[filter.value] = std::move(recorded);
    return EndUndoableChange(status);
}

Status RunPaintFilter(DocumentRef document, PluginRef filter) {
    const ImageDocInfo* info = GetImageDocInfo(document);
    if (!info) return kBadParameter;
    MeasurePaintView();
    FilterOptions options;
    options.withDialog = true;
    options.viewer = {PixelsInSight(*info),
                      [document](const ShortRect& pixels) { InvalidatePaintRect(document, &pixels); }};
    return RunAsChange(document, filter, options);
}

Status RepeatPaintFilter(DocumentRef document, PluginRef filter) {
    const auto& runs = State<FilterRuns>().last;
    const auto last = runs.find(filter.value);
    if (last == runs.end()) return RunPaintFilter(document, filter); // which was cancelled
    FilterOptions options;
    options.recorded = last->second;
    return RunAsChange(document, filter, options);
}

void BuildPaintSession() {
    auto& suite = HostSuite<PaintSessionSuite>("KTR ZV PESession Suite", 1);
    suite.BeginPaintProgress = BeginPaintProgress;
    suite.UpdatePaintProgress = UpdatePaintProgress;
    suite.CheckPaintContinue = CheckPaintContinue;
    suite.EndPaintProgress = EndPaintProgress;
    suite.ReportPaintError = ReportPaintError;
    suite.NotifyPaintRefused = NotifyPaintRefused;
    suite.RunPaintStroke = RunPaintStroke;
    suite.RunPaintFilter = RunPaintFilter;
    suite.GetPaintMousePosition = GetPaintMousePosition;
    DoesNothing(suite.AutoScrollPaintView); // the view shows the whole page
    suite.SessionPointToWindow = SessionPointToWindow;
    suite.MarkPaintChannelChanged = [](DocumentRef document, int32_t) { Redraw(document); };
    suite.UpdateSessionChannels = Redraw;
    suite.HasSelection = HasSelection;
    suite.IsSelectionFloating = IsSelectionFloating;
    suite.CommitSelectionMask = CommitSelectionMask;
    suite.CommitRectSelection = CommitRectSelection;
    suite.CommitEmptySelection = CommitEmptySelection;
    suite.SelectAllPixels = SelectAllPixels;
    suite.InvertPixelSelection = InvertPixelSelection;
    suite.FloatSelection = FloatSelection;
    suite.DefloatSelection = DefloatSelection;
    suite.FinishFreeformFloat = FinishFreeformFloat;
    suite.CopyFloatingForImage = DefloatSelection;
    suite.UpdatePaintFloat = InvalidatePaintRect;
    suite.GetPaintImage = GetPaintImage;
    DoesNothing(suite.NoteBackgroundOmitted); // the mask says all
    suite.ToggleSelectionEdges = [](DocumentRef document) {
        const PaintDocument* painted = FindPaintDocument(document);
        ShowEdges(document, painted && !painted->info.edgesShown);
    };
    suite.EraseSelectionEdges = [](DocumentRef document) { ShowEdges(document, false); };
    suite.StopSelectionEdges = [](DocumentRef document) { ShowEdges(document, false); };
    suite.RefreshSelectionEdges = Redraw;
    suite.InvalidatePaintRect = InvalidatePaintRect;
    suite.DrawSessionPixels = DrawSessionPixels;
}
