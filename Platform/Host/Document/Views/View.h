// Views as the host's own code uses them.
#pragma once

#include "Core/API/Drawing.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Views/Purpose.h"
#include "Platform/Host/Ground/Tables.h"

#include <functional>
#include <memory>
#include <optional>
#include <unordered_set>
#include <vector>

// The clips of a device context, one inside the other.
class ClipStack {
public:
    void Begin(HDC context);
    void Add(HDC context, HRGN region); // which goes; the shapes of one clip lie beside each other
    void Set(HDC context);
    void End(HDC context);

private:
    struct Level {
        int saved;
        HRGN region;
    };
    std::vector<Level> levels;
};

// The host's own procedures.
extern const ViewDrawProcs& standardDrawProcs;
extern const ObjectDrawProcs& standardObjectProcs;

// What holds for one drawing.
struct DrawingUnderWay {
    ViewDrawProcs drawProcs = standardDrawProcs;
    ObjectDrawProcs objectProcs = standardObjectProcs;
    Purpose purpose;
    bool capturesLetters = false; // texts reach the procedures as shapes

    // While it is there, it gets each path that would be painted, with the inks in the settings.
    std::function<void(int32_t kind, const struct ViewPath& path)> takesPath;
};

// A view's record with all that it points to.
struct View : DrawingUnderWay {
    ViewRecord record{};
    ViewSettings settings{};
    int32_t drawingDepth = 0;
    HDC windowContext; // of the document's window, inside of the outermost drawing bracket
    ObjectRef drawnObject = kNoObject;
    Sketch sketch = Sketch::kNone; // chosen for the window

    ClipStack clips;

    // The pixels where handles stand already, while those of the selection are drawn. They invert, so a
    // second one in the same place would take the first away.
    std::optional<std::unordered_set<uint64_t>> handles;

    std::vector<std::unique_ptr<ViewSettings>> ports; // the states before each PushDrawingPort

    std::vector<DrawingUnderWay> outer; // those around the present drawing

    explicit View(DocumentRef document);
    View(const View&) = delete;
    ~View();

    void DrawFor(Purpose purpose); // from now on
};

// Makes a document's view the current one; it is made when there is none yet. A document of 0 has a view too:
// the one that modules find while no document is open.
void ShowView(DocumentRef document);
void CloseView(DocumentRef document);
View& CurrentView();

// While it stands, the current view draws something of its own, with the host's procedures: nobody sees it
// who has taken the view over.
class OwnDrawing {
public:
    explicit OwnDrawing(Purpose purpose);
    ~OwnDrawing();
    OwnDrawing(const OwnDrawing&) = delete;
};

// Who takes shapes alone gets those of transparent objects in the colours that they have on white paper.
// Images bring their own opacity along.
double InkStrength(const View& view);

constexpr int16_t kVerticalText = 4; // ViewSettings.textFlags: a letter that stands upright in a column

// The lines under and through letters that the settings' face asks for, from a place on their base line.
void DrawLinesOfFace(ZVFixedPoint start, Fixed width);

constexpr int32_t kPostScriptLanguage = 5; // of ViewPrinterLanguage

// Whether images go to somebody else than the device, such as an exporter, who may want their inks.
inline bool HandsImagesOn(const View& view) {
    return view.drawProcs.DrawViewImage != standardDrawProcs.DrawViewImage;
}
