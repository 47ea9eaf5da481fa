// The suite for changes of raster documents: undo steps, and merging a new mask with the selection.
#include "Core/API/HostServices.h"
#include "Platform/Host/Desk/Paint/Build.h"
#include "Platform/Host/Desk/Paint/PaintTools.h"
#include "Platform/Host/Desk/Paint/Selection.h"
#include "Platform/Host/Desk/Paint/WholePictures.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Document/Images/PaintObjects.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/PropertyLists.h"
#include "Platform/Host/Ground/Tools/Suites.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Host/Ground/Unbuilt.h"
#include "Platform/Host/Ground/Undo/Undo.h"
#include "Platform/Windows/Modules.h"

#include <algorithm>
#include <map>
#include <utility>

namespace {
struct PaintSteps {
    std::map<void*, PaintUndoHandler> handlers; // by the step's address
    int32_t lastChange = 0;
};

bool UndoSelection(AnyBlock step, PaintUndoMessage message);
bool UndoPixels(AnyBlock step, PaintUndoMessage message);

size_t SizeOf(const SelectionState& state) {
    size_t bytes = 0;
    const auto add = [&](ChannelRef reference) {
        if (const Channel* channel = FindChannel(reference)) bytes += channel->BytesApartFrom(nullptr);
    };
    add(state.channel);
    add(state.floatMask);
    std::ranges::for_each(state.floatChannels, add);
    return bytes;
}

size_t SizeOf(const PixelUndoStep& step) {
    size_t bytes = 0;
    for (int32_t i = 0; i < std::min<int32_t>(step.channelCount, kMostImageChannels); ++i)
        if (const Channel* old = FindChannel(step.old[i]))
            bytes += old->BytesApartFrom(FindChannel(step.live[i]));
    return bytes;
}

// Steps of modules with handlers of their own are small.
size_t SizeOf(AnyBlock step, PaintUndoHandler handler) {
    const void* const data = step;
    if (handler == UndoSelection) return SizeOf(*static_cast<const SelectionState*>(data));
    if (handler == UndoPixels) return SizeOf(*static_cast<const PixelUndoStep*>(data));
    if (handler != UndoFloat) return 0;
    const FloatStep& both = *static_cast<const FloatStep*>(data);
    return SizeOf(both.selection) + SizeOf(both.pixels);
}

struct PaintShortcuts {
    std::multimap<char, ListenerRef> tools;
};

void FreeStep(AnyBlock step) {
    State<PaintSteps>().handlers.erase(step);
    DisposeBlock(step);
}

// A step that was kept. It is the list of changes that frees it.
class KeptStep : public UndoRecord {
public:
    explicit KeptStep(AnyBlock step) : step(step), handler(State<PaintSteps>().handlers[step]) {
        if (const PaintDocument* edited = FindPaintDocument(GetPaintEditDocument())) object = edited->object;
        Redraw();
    }
    ~KeptStep() override {
        handler(step, isUndone ? kPaintDiscardRedo : kPaintDiscardUndo);
        FreeStep(step);
    }
    void Undo() override {
        handler(step, kPaintUndo);
        Redraw();
        isUndone = true;
    }
    void Redo() override {
        handler(step, kPaintRedo);
        Redraw();
        isUndone = false;
    }
    size_t Size() const override { return SizeOf(step, handler); }

private:
    void Redraw() const {
        if (PaintContentsOf(object)) InvalidateObject(object, false);
    }

    ObjectRef object = kNoObject;
    AnyBlock step;
    PaintUndoHandler handler;
    bool isUndone = false;
};

// Selecting what is selected already, or nothing where nothing was, leaves nothing to undo.
void KeepStep(AnyBlock step) {
    if (!step) return;
    const PaintUndoHandler handler = State<PaintSteps>().handlers[step];
    const void* const data = step;
    if (handler != UndoSelection || !IsSameSelection(*static_cast<const SelectionState*>(data)))
        return RecordUndo(std::make_unique<KeptStep>(step));
    handler(step, kPaintDiscardUndo);
    FreeStep(step);
}

Status BeginPaintChange(PaintChangeRef* change) {
    *change = {};
    const Status status = BeginUndoableChange();
    if (status == kNoError) *change = {++State<PaintSteps>().lastChange};
    return status;
}

void CancelPaintChange(PaintChangeRef change) {
    if (change) EndUndoableChange(kUserCanceled);
}

Status CommitPaintChange(PaintChangeRef change, AnyBlock step) {
    KeepStep(step);
    return change ? EndUndoableChange(kNoError) : kBadParameter;
}

void NamePaintChange(PropertyListRangeRef reference) {
    const PropertyList* list = FindPropertyList(reference);
    if (!list) return;
    char undoText[256], redoText[256];
    LoadStringA(ModuleInstance(list->toolIndex), UINT(list->undoText), undoText, sizeof undoText);
    LoadStringA(ModuleInstance(list->toolIndex), UINT(list->redoText), redoText, sizeof redoText);
    SetUndoTexts(undoText, redoText);
}

Status NewPaintUndoStep(PaintUndoHandler handler, int32_t size, AnyBlock* step) {
    *step = AllocateBlock(size, kMovableZeroed);
    if (!*step) return kOutOfMemory;
    State<PaintSteps>().handlers[*step] = handler;
    return kNoError;
}

void DisposePaintUndoStep(AnyBlock step) {
    if (step) FreeStep(step);
}

bool UndoSelection(AnyBlock step, PaintUndoMessage message) {
    SelectionState& state = *static_cast<SelectionState*>(static_cast<void*>(step));
    if (message == kPaintUndo || message == kPaintRedo) {
        ExchangeSelection(state);
    } else {
        DisposeSelection(state);
    }
    return true;
}

bool UndoPixels(AnyBlock block, PaintUndoMessage message) {
    const PixelUndoStep& step = *static_cast<PixelUndoStep*>(static_cast<void*>(block));
    for (int32_t i = 0; i < std::min<int32_t>(step.channelCount, kMostImageChannels); ++i) {
        if (message == kPaintUndo || message == kPaintRedo) {
            ExchangeChannelContents(step.live[i], step.old[i]);
        } else {
            DisposeChannel(step.old[i]);
        }
    }
    return true;
}

uint8_t Combined(SelectionCombination operation, uint8_t selected, uint8_t masked) {
    switch (operation) {
    case kCombineIntersect:
        return std::min(selected, masked);
    case kCombineAdd:
        return std::max(selected, masked);
    default:
        return masked;
    }
}

Status CombineSelectionTile(const SelectionCombineRecord* record, int32_t tile) {
    Channel *mask = FindChannel(record->mask), *selection = FindChannel(record->selection);
    if (!mask || tile < 1 || tile > mask->CountTiles()) return kBadParameter;
    if (selection && (selection->Height() != mask->Height() || selection->Width() != mask->Width()))
        return kBadParameter;
    const uint8_t inversion = record->invertMask ? 255 : 0;
    const int32_t value = mask->TileValue(tile);
    const int32_t selected = selection ? selection->TileValue(tile) : 0;
    if (value != kTileMixed && selected != kTileMixed) {
        // A tile without data counts as 0.
        const uint8_t masked = uint8_t(std::max(value, 0)) ^ inversion;
        mask->SetTileValue(tile, Combined(record->operation, uint8_t(std::max(selected, 0)), masked));
        return kNoError;
    }
    const PixelRect rect = mask->TileRect(tile);
    const int32_t rows = rect.bottom - rect.top, columns = rect.right - rect.left;
    uint8_t masked[kTileSide * kTileSide], old[kTileSide * kTileSide] = {};
    mask->Read(rect, masked, columns, 1);
    if (selection) selection->Read(rect, old, columns, 1);
    for (int32_t i = 0; i < rows * columns; ++i)
        masked[i] = Combined(record->operation, old[i], masked[i] ^ inversion);
    mask->Write(rect, masked, columns, 1);
    return kNoError;
}

void SetPaintToolShortcut(ListenerRef tool, char letter) {
    State<PaintShortcuts>().tools.emplace(letter, tool);
}
} // namespace

bool UndoFloat(AnyBlock block, PaintUndoMessage message) {
    FloatStep& step = *static_cast<FloatStep*>(static_cast<void*>(block));
    UndoSelection(AnyBlock::At(&step.selection), message);
    return UndoPixels(AnyBlock::At(&step.pixels), message);
}

Status ChangePaint(const std::string& name, const std::function<Status(AnyBlock* step)>& work) {
    Status status = BeginUndoableChange();
    if (status != kNoError) return status;
    SetUndoTexts(("Undo " + name).c_str(), ("Redo " + name).c_str());
    AnyBlock step;
    status = work(&step);
    KeepStep(step);
    RedrawPaintDocument(GetPaintEditDocument());
    return EndUndoableChange(status);
}

Status NewSelectionStep(DocumentRef document, AnyBlock* step) {
    const Status status = NewPaintUndoStep(UndoSelection, sizeof(SelectionState), step);
    if (status == kNoError)
        *static_cast<SelectionState*>(static_cast<void*>(*step)) = TakeSelection(document);
    return status;
}

bool SelectPaintToolByKey(char letter) {
    const auto tools = State<PaintShortcuts>().tools.equal_range(letter);
    const auto hasLetter = [&](const ShownTool& shown) {
        return std::any_of(tools.first, tools.second,
                           [&](const auto& own) { return own.second == shown.tool; });
    };
    const std::vector<ShownTool> shown = ShownTools();
    const auto found = std::ranges::find_if(shown, hasLetter);
    if (found == shown.end()) return false;
    SelectTool(found->tool);
    return true;
}

namespace {
PaintUtilsSuite* table = nullptr;
}

const PaintUtilsSuite& PaintUtils() {
    return *table;
}

void BuildPaintUtils() {
    auto& suite = HostSuite<PaintUtilsSuite>("ZV Paint Utils Suite", 1);
    table = &suite;
    suite.BeginPaintChange = BeginPaintChange;
    suite.CancelPaintChange = CancelPaintChange;
    suite.CommitPaintChange = CommitPaintChange;
    suite.NamePaintChange = NamePaintChange;
    suite.PreparePixelChange = PreparePixelChange;
    suite.NewPaintUndoStep = NewPaintUndoStep;
    suite.DisposePaintUndoStep = DisposePaintUndoStep;
    suite.undoSelection = UndoSelection;
    suite.undoPixels = UndoPixels;
    suite.selectionStepSize = sizeof(SelectionState);
    suite.CombineSelectionTile = CombineSelectionTile;
    suite.SetPaintToolShortcut = SetPaintToolShortcut;
    // A drag reads the pointer as it goes.
    DoesNothing(suite.SetPaintTracking);
}
