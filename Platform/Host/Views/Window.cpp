#include "Platform/Host/Views/Window.h"
#include "Platform/Host/Views/Device.h"
#include "Platform/Host/Views/Pages.h"
#include "Platform/Host/Views/Procs.h"
#include "Platform/Host/Views/View.h"
#include "Platform/Windows/User.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int kViewItem = 1;
constexpr int kMostWidth = 1000, kMostHeight = 700;
constexpr const char* kDocumentClass = "OrvaneDocument";
constexpr const char* kViewClass = "OrvaneView";

Document* DocumentOf(HWND view) {
    const HWND window = GetParent(view);
    for (const auto& document : OpenDocuments())
        if (document->window == window) return document.get();
    return nullptr;
}

// The document that is worked on stays the same while another one's window is drawn.
class Switched {
public:
    explicit Switched(const Document& document)
        : documents(*hostGlobals->hostServices->documents), former(documents.GetCurrentDocument()) {
        documents.SetCurrentDocument(document.reference);
    }
    ~Switched() { documents.SetCurrentDocument(former); }
    Switched(const Switched&) = delete;

private:
    const DocumentSuite& documents;
    const DocumentRef former;
};

void Paint(HWND window) {
    PAINTSTRUCT paint;
    const HDC context = BeginPaint(window, &paint);
    if (const Document* document = DocumentOf(window)) {
        const Switched switched(*document);
        const HBRUSH paper = CreateSolidBrush(ColorOf(document->paperColor));
        FillRect(context, &paint.rcPaint, paper);
        DeleteObject(paper);
        SetAntialiasing(context, true);
        host->PushDrawingPort(context, 1, 1);
        DrawPage(*document->currentPage);
        if (hostGlobals->currentView->showsMarks)
            for (const Object& object : document->selection) host->DrawStandardHandles(object.reference);
        host->PopDrawingPort(0);
    }
    EndPaint(window, &paint);
}

LRESULT ViewProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_PAINT) return DefWindowProcA(window, message, wParam, lParam);
    Paint(window);
    return 0;
}

void RegisterClasses() {
    WNDCLASSA known{};
    if (GetClassInfoA(nullptr, kViewClass, &known)) return;
    for (const char* name : {kDocumentClass, kViewClass}) {
        WNDCLASSA windowClass{};
        windowClass.lpfnWndProc = name == kViewClass ? ViewProcedure : DefWindowProcA;
        windowClass.hbrBackground = HBRUSH(DWORD(COLOR_APPWORKSPACE + 1));
        windowClass.lpszClassName = name;
        RegisterClassA(&windowClass);
    }
}

HWND GetMainWindow() {
    return hostGlobals->mainWindow;
}
HWND GetFrontWindow() {
    Document* document = FindDocument(host->GetFrontDocument());
    return document ? DocumentWindow(*document) : HWND();
}
HWND GetDocumentWindow() {
    return CurrentDocument() ? DocumentWindow(*CurrentDocument()) : HWND();
}
HWND GetActiveHostWindow() {
    const HWND front = GetFrontWindow();
    return front ? front : hostGlobals->mainWindow;
}

void RefreshDocumentWindow() {
    if (CurrentDocument()) UpdateDocumentWindow(*CurrentDocument());
}
void RefreshDocumentViews(int32_t) {
    for (const auto& document : OpenDocuments()) UpdateDocumentWindow(*document);
}
void RefreshAfterEdit() {
    RefreshDocumentViews(1);
}
void RedrawObjectNow(ObjectRef object) {
    host->InvalidateObject(object, 1);
    RefreshDocumentWindow();
}
void InvalidatePageRect(const FixedRect* rect, int32_t, PageRef page) {
    if (const Page* found = FindPage(page)) MarkForRedraw(*found->document, *rect);
}
void InvalidateViewRect(const ShortRect* pixels) {
    FixedRect area;
    host->PixelToDocumentRect(pixels, &area);
    host->InvalidateDocRect(&area);
}

void UpdateHostDisplay() {
    hostGlobals->hostServices->selection->ShowSelectionMarks();
    RefreshDocumentViews(1);
}
void ToggleSelectionHighlight() {
    const SelectionSuite& selection = *hostGlobals->hostServices->selection;
    hostGlobals->currentView->showsMarks ? selection.HideSelectionMarks() : selection.ShowSelectionMarks();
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
    origin.v += host->PixelsToDocumentHeight(down);
    origin.h += host->PixelsToDocumentWidth(right);
    if (Document* document = CurrentDocument()) InvalidateRect(DrawingView(*document), nullptr, false);
    if (redraws) RefreshDocumentWindow();
}

void ShowDocumentRulers(int32_t shown) {
    uint8_t isShown = shown != 0;
    if (CurrentDocument()) CurrentDocument()->record.rulersVisible = isShown;
    host->SendNotification(kNotifyDocumentRulersShown, &isShown);
}

// Eight handles round the object's bounds, which turn with it.
void DrawStandardHandles(ObjectRef reference) {
    const Object* object = FindObject(reference);
    if (!object) return;
    const FixedRect bounds = LocalBounds(*object);
    const std::optional<Matrix> matrix = PlacedMatrix(*object);
    const Fixed rows[] = {bounds.top, bounds.top / 2 + bounds.bottom / 2, bounds.bottom};
    const Fixed columns[] = {bounds.left, bounds.left / 2 + bounds.right / 2, bounds.right};
    for (int i = 0; i < 9; i++) {
        ZVFixedPoint point{rows[i / 3], columns[i % 3]};
        if (i == 4) continue;
        if (matrix) host->TransformPoint(&point, &*matrix);
        CurrentView().drawProcs.DrawHandle(point);
    }
}

} // namespace

HWND DocumentWindow(Document& document) {
    if (document.window) return document.window;
    RegisterClasses();
    const int width = std::min<int>(document.width >> 16, kMostWidth),
              height = std::min<int>(document.height >> 16, kMostHeight);
    document.window = CreateWindowExA(0, kDocumentClass, "", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0, width,
                                      height, hostGlobals->mainWindow, nullptr, nullptr, nullptr);
    RECT client;
    GetClientRect(document.window, &client);
    CreateWindowExA(0, kViewClass, "", WS_CHILD | WS_VISIBLE, 0, 0, client.right, client.bottom,
                    document.window, HMENU(DWORD(kViewItem)), nullptr, nullptr);
    return document.window;
}

HWND DrawingView(Document& document) {
    return GetDlgItem(DocumentWindow(document), kViewItem);
}

void CloseDocumentWindow(Document& document) {
    if (document.window) DestroyWindow(document.window);
    document.window = nullptr;
}

void UpdateDocumentWindow(Document& document) {
    if (!document.updates) return;
    const std::optional<FixedRect> area = std::exchange(document.dirtyArea, std::nullopt);
    if (!document.window) return;
    if (area) {
        const Switched switched(document);
        ShortRect pixels;
        host->DocumentToPixelRect(&*area, &pixels);
        const RECT dirty{pixels.left - 1, pixels.top - 1, pixels.right + 1, pixels.bottom + 1};
        InvalidateRect(DrawingView(document), &dirty, false);
    }
    UpdateWindow(DrawingView(document));
}

void BuildWindows(ViewProcs& procs) {
    procs.GetMainWindow = GetMainWindow;
    procs.GetFrontWindow = GetFrontWindow;
    procs.GetDocumentWindow = GetDocumentWindow;
    procs.GetActiveHostWindow = GetActiveHostWindow;
    procs.RefreshDocumentWindow = RefreshDocumentWindow;
    procs.RefreshDocumentViews = RefreshDocumentViews;
    procs.RefreshAfterEdit = RefreshAfterEdit;
    procs.RedrawObjectNow = RedrawObjectNow;
    procs.InvalidatePageRect = InvalidatePageRect;
    procs.InvalidateViewRect = InvalidateViewRect;
    procs.UpdateHostDisplay = UpdateHostDisplay;
    procs.ToggleSelectionHighlight = ToggleSelectionHighlight;
    procs.GetViewRect = GetViewRect;
    procs.ScrollToPoint = ScrollToPoint;
    procs.ShowDocumentRulers = ShowDocumentRulers;
}

void BuildHandles(ObjectDrawingProcs& procs) {
    procs.DrawStandardHandles = DrawStandardHandles;
}
