// Views as the host's own code uses them.
#pragma once

#include "Core/API/Drawing.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Views/Sketch.h"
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

// A view's record with all that it points to.
struct View {
    ViewRecord record{};
    ViewSettings settings{};
    ViewDrawProcs drawProcs{};
    ObjectDrawProcs objectProcs{};
    bool isTakenOver = false;
    int32_t outputKind = 0;
    int32_t drawingDepth = 0;
    HDC windowContext;            // of the document's window, inside of the outermost drawing bracket
    bool capturesLetters = false; // texts reach the procedures as shapes
    ObjectRef drawnObject = kNoObject;
    std::vector<ObjectRef> writtenByOwner; // as PostScript: see PlacedLooks.h
    double inkStrength = 1;                // of the drawn object's colours: see InkStrength

    // While it is there, it gets each path that would be painted, with the inks in the settings.
    std::function<void(int32_t kind, const struct ViewPath& path)> takesPath;

    Sketch sketch = Sketch::kNone;
    bool isSketched = false; // now, as the window is painted

    ClipStack clips;

    // The pixels where handles stand already, while those of the selection are drawn. They invert, so a
    // second one in the same place would take the first away.
    std::optional<std::unordered_set<uint64_t>> handles;

    std::vector<std::unique_ptr<ViewSettings>> ports; // the states before each PushDrawingPort

    struct Tables {
        ViewDrawProcs drawProcs;
        ObjectDrawProcs objectProcs;
    };
    std::vector<Tables> hidden; // see BeginOffscreenDrawing

    explicit View(DocumentRef document);
    View(const View&) = delete;
    ~View();
};

// Makes a document's view the current one; it is made when there is none yet. A document of 0 has a view too:
// the one that modules find while no document is open.
void ShowView(DocumentRef document);
void CloseView(DocumentRef document);
View& CurrentView();

constexpr int16_t kVerticalText = 4; // ViewSettings.textFlags: a letter that stands upright in a column

// The lines under and through letters that the settings' face asks for, from a place on their base line.
void DrawLinesOfFace(ZVFixedPoint start, Fixed width);

// The host's own procedures, as new views get them.
extern const ViewDrawProcs& standardDrawProcs;
extern const ObjectDrawProcs& standardObjectProcs;

constexpr int32_t kPostScriptLanguage = 5; // of ViewPrinterLanguage

// Whether images go to somebody else than the device, such as an exporter, who may want their inks.
inline bool HandsImagesOn(const View& view) {
    return view.drawProcs.DrawViewImage != standardDrawProcs.DrawViewImage;
}
