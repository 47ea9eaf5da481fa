#include "Platform/Host/Document/Views/Window.h"
#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Views/Additions.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/DragMarks.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Document/Views/Procs.h"
#include "Platform/Host/Document/Views/Rulers.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Mathematics/Mathematics.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Windows/Kernel/Paths.h"
#include "Platform/Windows/User.h"

#include <algorithm>
#include <utility>

namespace {
constexpr int kLongestViewSide = 4096;
constexpr int kHandleReach = 6; // pixels around an object
constexpr const char* kDocumentClass = "OrvaneDocument";
constexpr const char* kViewClass = "OrvaneView";

Document* DocumentIn(HWND window) {
    for (const auto& document : OpenDocuments())
        if (document->window == window) return document.get();
    return nullptr;
}
Document* DocumentOf(HWND view) {
    return DocumentIn(GetParent(view));
}

// The document that is worked on stays the same while another one's window is drawn.
class Switched {
public:
    explicit Switched(const Document& document)
        : former(CurrentDocument() ? CurrentDocument()->reference : DocumentRef{}) {
        MakeCurrent(FindDocument(document.reference));
    }
    ~Switched() {
        if (Document* document = FindDocument(former)) MakeCurrent(document);
    }
    Switched(const Switched&) = delete;

private:
    const DocumentRef former;
};

struct Painting {
    bool isOn = false;
    int standardHandles = 0; // how often they were drawn
};

// An owner draws handles of its own in place of the host's, or adds the host's itself.
void DrawHandlesOf(ObjectRef object) {
    const int before = State<Painting>().standardHandles;
    HandleParams params{object, {}, -1};
    const bool isDone = SendObjectMessage(object, kMsgDrawObjectHandles, &params) == 1;
    if (!isDone && State<Painting>().standardHandles == before) DrawStandardHandles(object);
}

void DrawHandlesOfSelection(const Document& document) {
    View& view = CurrentView();
    view.handles.emplace();
    for (const Object& object : document.selection) DrawHandlesOf(object.reference);
    view.handles.reset();
}

// Objects that lie far from what is painted are passed over.
void DrawPageNear(const Page& page, RECT pixels) {
    constexpr int kNear = 64; // pixels; the marks of owners reach beyond their bounds
    if (page.document->axes) return DrawPage(page);
    InflateRect(&pixels, kNear, kNear);
    ShortRect around;
    WindowsRectToRect(&pixels, &around);
    FixedRect area;
    PixelToDocumentRect(&around, &area);
    CurrentView().settings.updateArea = &area;
    DrawPage(page, [&](ObjectRef object) {
        if (MayReach(object, area)) DrawObject(object);
    });
    CurrentView().settings.updateArea = nullptr;
}

void Paint(HWND window) {
    const bool wasOn = std::exchange(State<Painting>().isOn, true);
    for (ViewAddition* const addition : ViewAdditions()) addition->BeforePainting();
    PAINTSTRUCT paint;
    const HDC context = BeginPaint(window, &paint);
    if (const Document* document = DocumentOf(window)) {
        const Switched switched(*document);
        const HBRUSH paper = CreateSolidBrush(ColorOf(document->paperColor));
        FillRect(context, &paint.rcPaint, paper);
        DeleteObject(paper);
        SetAntialiasing(context, true);
        PushDrawingPort(context, 1, 1);
        {
            const OwnDrawing page(Purpose::Window(ChosenSketch())); // owners may add marks that no export has
            DrawPageNear(*document->currentPage, paint.rcPaint);
        }
        ShortRect painted;
        WindowsRectToRect(&paint.rcPaint, &painted);
        FixedRect area;
        PixelToDocumentRect(&painted, &area);
        for (ViewAddition* const addition : ViewAdditions())
            addition->DrawBelowHandles(*document->currentPage, area);
        if (hostGlobals->currentView->showsMarks) DrawHandlesOfSelection(*document);
        for (ViewAddition* const addition : ViewAdditions())
            addition->DrawAboveHandles(context, paint.rcPaint);
        SetAntialiasing(context, false);
        // What trackers have drawn over the page is drawn again, pixel for pixel as they drew it.
        TellTrackers(kMsgTrackerRedraw, &area);
        DrawDragMarks();
        PopDrawingPort(0);
    }
    EndPaint(window, &paint);
    State<Painting>().isOn = wasOn;
    for (ViewAddition* const addition : ViewAdditions()) addition->AfterPainting();
}

bool IsInputTaken(const Document* document, UINT message, WPARAM wParam) {
    const auto takes = [&](ViewAddition* addition) { return addition->TakeInput(message, wParam); };
    return document == CurrentDocument() && std::ranges::any_of(ViewAdditions(), takes);
}

LRESULT ViewProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_PAINT) {
        Paint(window);
        return 0;
    }
    if (message == WM_SETCURSOR) return TRUE; // the chosen tool sets it as the pointer moves
    return IsInputTaken(DocumentOf(window), message, wParam)
               ? 0
               : DefWindowProcA(window, message, wParam, lParam);
}

void (*closeDocument)(DocumentRef) = [](DocumentRef) {};

LRESULT DocumentProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    const Document* const document = message == WM_CLOSE ? DocumentIn(window) : nullptr;
    if (!document) return DefWindowProcA(window, message, wParam, lParam);
    if (!IsInputTaken(document, message, wParam)) closeDocument(document->reference);
    return 0;
}

SIZE PageInPixels(const Document& document) {
    const Switched switched(document);
    return {std::clamp(DocumentUnitsToPixels(document.width), 1, kLongestViewSide),
            std::clamp(DocumentHeightToPixels(document.height), 1, kLongestViewSide)};
}

void LayOut(Document& document) {
    const RECT margins = ViewMargins(document);
    RECT client;
    GetClientRect(document.window, &client);
    ViewSizeParams size{std::max<int32_t>(client.right - margins.left - margins.right, 1),
                        std::max<int32_t>(client.bottom - margins.top - margins.bottom, 1)};
    MoveWindow(DrawingView(document), margins.left, margins.top, size.width, size.height, true);
    PlaceRulers(document, margins);
    for (const int16_t module : LoadedModules()) CallTool(module, nullptr, kMsgDocumentViewResized, &size);
}

void SizeView(Document& document, SIZE view) {
    const RECT margins = ViewMargins(document);
    SizeDocumentWindow(document, margins.left + view.cx + margins.right,
                       margins.top + view.cy + margins.bottom);
}

void RegisterClasses() {
    WNDCLASSA known{};
    if (GetClassInfoA(nullptr, kViewClass, &known)) return;
    for (const char* name : {kDocumentClass, kViewClass}) {
        WNDCLASSA windowClass{};
        windowClass.lpfnWndProc = name == kViewClass ? ViewProcedure : DocumentProcedure;
        windowClass.hbrBackground = HBRUSH(DWORD(COLOR_BTNFACE + 1));
        windowClass.style = CS_DBLCLKS;
        windowClass.lpszClassName = name;
        RegisterClassA(&windowClass);
    }
}

HWND GetMainWindow() {
    return hostGlobals->mainWindow;
}
HWND GetFrontWindow() {
    Document* document = FindDocument(GetFrontDocument());
    return document ? DocumentWindow(*document) : HWND();
}
} // namespace

HWND GetDocumentWindow() {
    return CurrentDocument() ? DocumentWindow(*CurrentDocument()) : HWND();
}

static HWND GetActiveHostWindow() {
    const HWND front = GetFrontWindow();
    return front ? front : hostGlobals->mainWindow;
}

void SetWindowSize(HWND window, int32_t width, int32_t height) {
    RECT frame{0, 0, width, height};
    AdjustWindowRectEx(&frame, DWORD(GetWindowLongA(window, GWL_STYLE)), bool(GetMenu(window)),
                       DWORD(GetWindowLongA(window, GWL_EXSTYLE)));
    SetWindowPos(window, {}, 0, 0, frame.right - frame.left, frame.bottom - frame.top,
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void RefreshDocumentWindow() {
    if (CurrentDocument()) UpdateDocumentWindow(*CurrentDocument());
}
void RefreshDocumentViews(int32_t) {
    for (const auto& document : OpenDocuments()) UpdateDocumentWindow(*document);
}

static void RefreshAfterEdit() {
    RefreshDocumentViews(1);
}
static void RedrawObjectNow(ObjectRef object) {
    InvalidateObject(object, 1);
    RefreshDocumentWindow();
}

void InvalidateViewRect(const ShortRect* pixels) {
    FixedRect area;
    PixelToDocumentRect(pixels, &area);
    InvalidateDocRect(&area);
}

static void ToggleSelectionHighlight() {
    hostGlobals->currentView->showsMarks ? HideSelectionMarks() : ShowSelectionMarks();
}

void GetViewRect(ShortRect* rect) {
    RECT client{};
    if (Document* document = CurrentDocument()) GetClientRect(DrawingView(*document), &client);
    *rect = {int16_t(client.top), int16_t(client.left), int16_t(client.bottom), int16_t(client.right)};
}

// Moves the document in its window just so far that the point is seen.
void ScrollToPoint(ShortPoint point, int32_t redraws) {
    ShortRect seen;
    GetViewRect(&seen);
    const auto outside = [](int value, int low, int high) {
        return value < low ? value - low : value >= high ? value - high + 1 : 0;
    };
    const int32_t down = outside(point.v, seen.top, seen.bottom),
                  right = outside(point.h, seen.left, seen.right);
    if (!down && !right) return;
    ZVFixedPoint& origin = hostGlobals->currentView->settings->origin;
    origin.v += PixelsToDocumentHeight(down);
    origin.h += PixelsToDocumentWidth(right);
    if (Document* document = CurrentDocument()) InvalidateRect(DrawingView(*document), nullptr, false);
    if (redraws) RefreshDocumentWindow();
}

void ShowDocumentRulers(int32_t shown) {
    uint8_t isShown = shown != 0;
    Document* document = CurrentDocument();
    if (!document) return;
    RECT view;
    GetClientRect(DrawingView(*document), &view);
    document->record.rulersVisible = isShown;
    SendNotification(kNotifyDocumentRulersShown, &isShown);
    SizeView(*document, {view.right, view.bottom});
}

// Eight handles round the object's bounds, which turn with it.
void DrawStandardHandles(ObjectRef reference) {
    const Object* object = FindObject(reference);
    if (!object) return;
    ++State<Painting>().standardHandles;
    const FixedRect bounds = LocalBounds(*object);
    const std::optional<Matrix> matrix = PlacedMatrix(*object);
    const Fixed rows[] = {bounds.top, bounds.top / 2 + bounds.bottom / 2, bounds.bottom};
    const Fixed columns[] = {bounds.left, bounds.left / 2 + bounds.right / 2, bounds.right};
    for (int i = 0; i < 9; i++) {
        ZVFixedPoint point{rows[i / 3], columns[i % 3]};
        if (i == 4) continue;
        if (matrix) TransformPoint(&point, &*matrix);
        CurrentView().drawProcs.DrawHandle(point);
    }
}

HWND DocumentWindow(Document& document) {
    if (document.window) return document.window;
    RegisterClasses();
    const SIZE page = PageInPixels(document);
    document.window = CreateWindowExA(0, kDocumentClass, TitleOf(document).c_str(),
                                      WS_OVERLAPPEDWINDOW | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, page.cx,
                                      page.cy, hostGlobals->mainWindow, nullptr, nullptr, nullptr);
    SetWindowSize(document.window, page.cx, page.cy);
    RECT client;
    GetClientRect(document.window, &client);
    CreateWindowExA(0, kViewClass, "", WS_CHILD | WS_VISIBLE, 0, 0, client.right, client.bottom,
                    document.window, HMENU(DWORD(kViewItem)), nullptr, nullptr);
    MakeRulers(document.window);
    return document.window;
}

HWND DrawingView(Document& document) {
    return GetDlgItem(DocumentWindow(document), kViewItem);
}

void FitWindowToPage(Document& document) {
    SizeView(document, PageInPixels(document));
    InvalidateRect(DrawingView(document), nullptr, false);
}

void SizeDocumentWindow(Document& document, int width, int height) {
    SetWindowSize(DocumentWindow(document), width, height);
    LayOut(document);
}

std::string TitleOf(const Document& document) {
    return document.name.empty() ? "Untitled" : document.name;
}

void NameDocument(Document& document, const std::string& path) {
    document.name = ModuleText(path.substr(path.rfind('/') + 1));
    if (document.window) SetWindowTextA(document.window, document.name.c_str());
}

void CloseDocumentsBy(void (*close)(DocumentRef document)) {
    closeDocument = close;
}

void CloseDocumentWindow(Document& document) {
    if (document.window) DestroyWindow(document.window);
    document.window = nullptr;
}

void UpdateDocumentWindow(Document& document) {
    if (!document.updates || State<Painting>().isOn) return;
    const std::vector<FixedRect> areas = std::exchange(document.dirtyAreas, {});
    if (!document.window) return;
    for (const FixedRect& area : areas) {
        ShortRect pixels;
        {
            const Switched switched(document);
            DocumentToPixelRect(&area, &pixels);
        }
        const RECT dirty{pixels.left - kHandleReach, pixels.top - kHandleReach, pixels.right + kHandleReach,
                         pixels.bottom + kHandleReach};
        InvalidateRect(DrawingView(document), &dirty, false);
        UpdateWindow(DrawingView(document));
    }
    UpdateWindow(DrawingView(document)); // what else needs it
}

void BuildWindows(HostProcs& procs) {
    procs.GetMainWindow = GetMainWindow;
    procs.SetWindowSize = SetWindowSize;
    procs.GetFrontWindow = GetFrontWindow;
    procs.GetDocumentWindow = GetDocumentWindow;
    procs.GetActiveHostWindow = GetActiveHostWindow;
    procs.RefreshDocumentWindow = RefreshDocumentWindow;
    procs.RefreshDocumentViews = RefreshDocumentViews;
    procs.RefreshAfterEdit = RefreshAfterEdit;
    procs.RedrawObjectNow = RedrawObjectNow;
    procs.InvalidateViewRect = InvalidateViewRect;
    procs.ToggleSelectionHighlight = ToggleSelectionHighlight;
    procs.GetViewRect = GetViewRect;
    procs.ScrollToPoint = ScrollToPoint;
    procs.ShowDocumentRulers = ShowDocumentRulers;
}

void BuildHandles(ObjectDrawingProcs& procs) {
    procs.DrawStandardHandles = DrawStandardHandles;
}
