// Documents: which one is worked on, their settings, stored records and properties.
//
// Calls act on the current document. A module that works on another one makes it current and puts the former
// one back.
#pragma once

#include "Core/API/Colors.h"
#include "Core/API/Types.h"
#include "Platform/Windows/Types.h"

// A ruler unit with its grid; stored in documents.
struct GridRecord {
    int16_t settings[4];
    Fixed spacing;
    Fixed unit;               // points
    Fixed scaleFrom, scaleTo; // a drawing scale, as scaleTo / scaleFrom
    uint8_t unitName[20];     // length first
};
static_assert(sizeof(GridRecord) == 44);

// The settings of the document that is worked on, read and written in place. The host keeps the fields that
// describe its contents up to date itself.
struct DocumentRecord {
    DocumentRef document;
    int32_t objectLimit; // an object reference that isn't below it is no object
    int16_t layerCount;
    LayerRef currentLayer;
    int32_t selectionState; // 1 while objects are selected, -1 while none are; -1 written here lets the host
                            // recount

    Fixed measuringUnit; // points
    int16_t unitCount;   // a length shows as points x unitCount / measuringUnit
    int16_t unitCode;    // 1 inches, 2 points, 3 centimetres, 4 picas, 0 another unit
    GridRecord grid;     // the one in use, with the unit's name and the drawing scale
    int16_t gridSetting;
    int16_t gridIndex;
    GridRecord grids[6];
    char unitLabel[20];
    uint8_t unitName[20]; // length first
    Fixed guides[2][32];  // horizontal, then vertical ones

    double gridSpacing;
    double gridFraction;
    double gridSecondSpacing;
    uint8_t gridVisible;
    uint8_t axisVisible;
    uint8_t rulersVisible;
    uint8_t gridSwitches[4];
    int16_t axisDivisions;
    int16_t snapFlags;         // 0x1 horizontally, 0x10 vertically
    ShortPoint rulerZeroPoint; // whole points
    int16_t rulerSetting;
    int16_t precision;              // decimals as a power of ten; 0 means four
    int16_t anglesCounterClockwise; // from the right; otherwise clockwise from the top
    int16_t guideSetting, guideSettingCopy;
    PageRef rulerPage; // positions are shown from its edge

    int16_t pageWidthPoints, pageHeightPoints;
    int16_t drawingFlag;    // 0 while a preview is drawn
    int16_t connectorCheck; // 0 lets the host look for connectors anew
    uint8_t showsSpellingMarks;
    bool wasImported; // 1 during UpdateDocumentAfterImport
    ShortRect windowRect;
    uint8_t textSettings[40]; // copied unread into kMsgApplyTextStyle
    int16_t textFont, textStyle, textSize;
};

// A scale that the user can draw in.
struct DrawingScale {
    char name[128];
    Fixed horizontal, vertical;
    Fixed originH, originV;
};

// The kinds of document.
constexpr int16_t kDocumentIllustration = 1;
constexpr int16_t kDocumentPresentation = 3; // slides, or frames with delays of their own

// A record that a module keeps in a document, named by its type and number.
using DocResourceRef = Reference<struct DocResourceKind>; // 0 for none

struct DocumentProcs {
    // Whether a document window is in front; without one there is nothing to work on.
    bool (*HasActiveDocument)();

    int32_t (*CountDocuments)();

    // The document whose window is in front, which needn't be the current one.
    DocumentRef (*GetFrontDocument)();
    void (*SetFrontDocument)(DocumentRef document);
    HWND (*GetWindowOfDocument)(DocumentRef document);

    // Makes a document with one page and one layer, and makes it current. 0 without memory.
    DocumentRef (*NewDocumentOfKind)(int32_t kind);

    // Whether the document can't be edited at all.
    bool (*IsEditingBlocked)();
    void (*NoteDocumentChange)();

    // How deep edit modes are nested; above 2 no more can be opened.
    int16_t (*GetEditSessionLevel)();

    // Records that modules store in the document. The data may move when any record is made or resized.
    DocResourceRef (*GetDocResource)(OwnerCode type, int32_t number);
    DocResourceRef (*NewDocResource)(OwnerCode type, int32_t number);
    void (*RemoveDocResource)(DocResourceRef resource);
    void* (*GetDocResourcePtr)(DocResourceRef resource);
    int32_t (*GetDocResourceSize)(DocResourceRef resource);

    // Keeps the old bytes; new ones are zero. 0 when there is no memory.
    bool (*SetDocResourceSize)(DocResourceRef resource, int32_t size);

    // Applies a grid record to the document.
    void (*SetDocumentGrid)(const GridRecord* grid);

    // Adds a scale; DrawingScalesChanged follows once after the last one.
    void (*AddDrawingScale)(const DrawingScale* scale);
    void (*DrawingScalesChanged)();

    // Redraws.
    void (*InvalidateDocRect)(const FixedRect* area);
    void (*RefreshDocumentDisplay)();
    void (*UpdateDocumentWindows)();

    // Suspends (0) or resumes the redraws of the document; answers the former state.
    int32_t (*SwapDocumentUpdateState)(int32_t state);

    // Called after a file was read into the document: everything is measured and drawn anew.
    void (*UpdateDocumentAfterImport)();

    // Turning the page as an undoable change: ask, turn, redraw.
    Status (*PreparePageTurn)();
    Status (*TurnToPage)(PageRef page);
    Status (*RefreshAfterPageTurn)();
};

// The "KTR ZV Document Suite", version 1.
struct DocumentSuite {
    // 0 when no document is open. Pages, layers and objects are those of this document.
    DocumentRef (*GetCurrentDocument)();
    Status (*SetCurrentDocument)(DocumentRef document);

    // kDocumentIllustration, kDocumentPresentation or another kind with ordinary pages.
    int16_t (*GetDocumentKind)();

    // The size of the pages.
    void (*GetDocumentSize)(Fixed* width, Fixed* height);
    Status (*SetDocumentSize)(Fixed width, Fixed height);
    void (*GetPaperColor)(ColorSpec* color);
    bool (*HasFacingPages)();

    // Whether the document is shown rotated, and by which matrix.
    bool (*GetDocumentRotation)(Matrix* matrix);

    // Bracket for work that draws a great deal or reads a file: windows aren't updated in between. The value
    // that came back at the begin is given at the end.
    int32_t (*SaveDocumentState)();
    void (*RestoreDocumentState)(int32_t state);

    // Whether objects that are made or drawn are noted as changes (1, usual) or not; answers the former
    // value.
    int32_t (*ExchangeDocumentFlag)(int32_t value);

    // Tells the document that a new object was placed, or that a placed one was moved and selected.
    Status (*NotifyObjectPlaced)(ObjectRef object);
    Status (*NotifyObjectArranged)(ObjectRef object);

    // Marks an area of the page for redraw, or all of it.
    void (*InvalidateDocumentRect)(const FixedRect* area, bool withMargin, LayerRef layer);
    void (*RedrawActiveDocument)();
};

// The "KTR ZV Document Properties Suite", version 1: title, author and the like.
using PropertySetRef = Reference<struct PropertySetKind>;
struct DocumentPropertiesSuite {
    // Set 1 is the summary, 2 the document summary. It needn't be closed.
    Status (*OpenDocumentPropertySet)(int32_t set, PropertySetRef* result);

    // Type 30 is a text; a property that isn't set gives an error.
    Status (*GetDocumentPropertyInfo)(PropertySetRef set, int32_t property, int32_t* type, int32_t* size);

    // Copies a text property, cut to size - 1 bytes, with a zero at its end.
    Status (*ReadDocumentPropertyString)(PropertySetRef set, int32_t property, char* text, int32_t size);
};

// Properties of the summary set.
constexpr int32_t kPropertyTitle = 2;
constexpr int32_t kPropertySubject = 3;
constexpr int32_t kPropertyAuthor = 4;
constexpr int32_t kPropertyKeywords = 5;
constexpr int32_t kPropertyComments = 6;
constexpr int32_t kPropertyLastAuthor = 8;
constexpr int32_t kPropertyRevision = 9;
// Of the document summary set.
constexpr int32_t kPropertyCompany = 15;

struct DocumentGlobals {
    DocumentRecord* currentDocument; // follows SetCurrentDocument; null when no document is open
    GridRecord unitRecords[6];       // the units a document can take; 2 is centimetres
    uint8_t suppressModuleUpdates;   // non-zero while modules ignore messages about document data
};

// A module's own data in a document. `answered` says that the module took the message, `succeeded` that it
// worked.
constexpr uint32_t kMsgGetDocumentDataSize = 0x28000001;
constexpr uint32_t kMsgWriteDocumentData = 0x28000002; // in the machine's byte order
constexpr uint32_t kMsgReadDocumentData = 0x28000003;  // before the document's window shows
constexpr uint32_t kMsgSwapDocumentData = 0x28000007;  // the file had the other byte order
struct DocumentDataParams {
    int32_t recordId;
    int32_t size; // out for kMsgGetDocumentDataSize
    StreamRef stream;
    DocResourceRef resource; // to be swapped in place
    int32_t answered;
    int32_t succeeded;
};

// Asks the document checker to look for missing fonts, in an open document or one just read.
constexpr uint32_t kMsgCheckDocument = 0x29000007;
constexpr uint32_t kMsgCheckImportedDocument = 0x29000009;
struct CheckDocumentParams {
    bool wasCancelled;
};

// Asks it to look for objects and attributes of modules that aren't loaded; without parameters.
constexpr uint32_t kMsgCheckTools = 0x29000008;
// The same for a list of owners that a reader found missing; the sender frees it.
constexpr uint32_t kMsgCheckObjectList = 0x2900000a;
struct CheckObjectListParams {
    const OwnerCode* codes;
    int32_t count;
};

// To the module of the page palette ('PAGP'): another page became current.
constexpr uint32_t kMsgPageChanged = 0xb00002b;

// Notifications.
constexpr uint32_t kNotifyDocumentReadBegin = 0x1d00000d;
constexpr uint32_t kNotifyDocumentReadEnd = 0x1d00000e; // all objects and links are there
constexpr uint32_t kNotifyActiveDocumentChanged = 0x2c000007;
constexpr uint32_t kNotifyDocumentStateChanged = 0x2c000008;
constexpr uint32_t kNotifyDocumentOpened = 0x2c000010;  // its window may not exist yet
constexpr uint32_t kNotifyDocumentClosing = 0x2c000011; // it is still current
constexpr uint32_t kNotifyDocumentChecked = 0x2c000015;
constexpr uint32_t kNotifyDocumentSetupChanged = 0x2c000016; // units or page setup
struct ActiveDocumentParams {
    DocumentRef previous;
    DocumentRef active;
};
