// What the Data page does when the user types or the selection changes.
#include "TOOLPROJ/kits/drafting/Points.h"
#include "TOOLPROJ/kits/drafting/Rulers.h"
#include "TOOLPROJ/objectpanel/Data/Data.h"
#include "TOOLPROJ/objectpanel/Styles/Styles.h"

#include <span>
#include <utility>

namespace objectspecs {

ObjectSpecsRecord specs;

namespace {
ObjectSpecsRecord specsAsRead; // from the object, before anything was typed
bool isTypeChosen = false;     // for a new object, whatever is selected
EditStamp shownStamp{};
DocumentRef shownDocument;

ListenerRef listener;
constexpr uint32_t kNotifications[] = {kNotifyDocumentSetupChanged, kNotifySelectionChanged,
                                       kNotifyDocumentStateChanged, kNotifyActiveDocumentChanged,
                                       kNotifyDocumentOpened};

// A column of types to choose from.
struct TypePicker {
    int32_t dialog, grid, height, firstBitmap;
    std::span<const int16_t> types;
};
constexpr int16_t kShapeTypes[] = {kTypeOval, kTypeRect, kTypeRoundRect};
constexpr int16_t kNewTypes[] = {kTypeOval, kTypeRect, kTypeLine, kTypeArc, kTypePolygon};
constexpr TypePicker kShapePicker{9900, 9901, 78, 1050, kShapeTypes},
    kCreationPicker{9229, 933, 134, 950, kNewTypes};

uint8_t PickerProcedure(HWND dialog, int32_t, uint32_t message, void* data) {
    constexpr int32_t kCellSize = 25;
    const auto& picker = *static_cast<const TypePicker*>(host->GetDialogUserData(dialog));
    if (message == kMsgDialogInit)
        return host->AddGridItem(dialog, picker.grid, nullptr, kCellSize, kCellSize,
                                 int32_t(picker.types.size()));
    if (message != kMsgDialogDrawCell) return 0;
    const auto& [dc, bounds, cell] = *static_cast<const DialogDrawing*>(data);
    host->FillRectangle(dc, &bounds, nullptr, kColorGround);
    host->DrawResourceBitmapInRect(dc, &bounds, moduleInstance, picker.firstBitmap + cell - 1, SRCCOPY);
    return 1;
}

void ChooseType() {
    EndPolygonEntry();
    const int16_t kind = host->GetObjectKind(SingleSelected());
    const bool isShape = kind >= kObjKindRect && kind <= kObjKindOval;
    TypePicker picker = isShape ? kShapePicker : kCreationPicker;
    ShortRect place;
    host->GetWindowBounds(dataPage, &place);
    const int32_t cell = host->RunPopupPicker(moduleInstance, picker.dialog, 30, picker.height,
                                              PickerProcedure, place.left + 16, place.top + 11, &picker);
    if (cell < 1 || size_t(cell) > picker.types.size()) return;
    specs.objectType = picker.types[size_t(cell - 1)];
    isTypeChosen = !isShape;
    if (specs.objectType == kTypePolygon)
        StartPolygonEntry();
    else
        RefreshFields();
    for (const int32_t item : {kArea, kPerimeter}) host->SetDialogItemText(dataPage, item, "");
}

void SetField(int32_t item, Fixed value) {
    host->SetDialogItemValue(dataPage, item, InPoints(value));
}

void UpdateDependentValues(int32_t source) {
    if (IsEntryActive()) return;
    if (source != kTop && source != kLeft) specs.sizeEdited = true;
    if (source == kHeight || source == kWidth) KeepProportions(source);
    if (specs.mode == kModeEdges) {
        SetField(kHeight, Difference(specs.bottom, specs.top));
        SetField(kWidth, Difference(specs.right, specs.left));
    } else {
        SetField(kBottom, Sum(specs.top, specs.height));
        SetField(kRight, Sum(specs.left, specs.width));
    }
    SetLimits();
}

void ChooseMode(int32_t popup) {
    const double mode = host->GetDialogItemValue(dataPage, popup);
    host->SetDialogItemValue(dataPage, kLineModePopup, mode);
    host->SetDialogItemValue(dataPage, kModePopup, std::min<double>(mode, kModeSize));
    RefreshFields();
}

void Apply() {
    if (IsEntryActive()) return ReplyToEntry(kEntryFirstButton);
    if (specs.objectId != kNoObject && specs.objectId == SingleSelected())
        ModifyObjectFromValues(specsAsRead, specs);
}

void TakeHit(int32_t item) {
    const double value = host->GetDialogItemValue(dataPage, item);
    switch (item) {
    case kTop:
    case kLeft:
    case kBottom:
    case kRight:
    case kHeight:
    case kWidth:
        return UpdateDependentValues(item);
    case kModePopup:
    case kLineModePopup:
        return ChooseMode(item);
    case kCaption:
        specs.captionFlag = value != 0;
        return;
    case kInsetVertical:
        specs.insetTop = specs.insetBottom = InFixed(value);
        return;
    case kInsetHorizontal:
        specs.insetLeft = specs.insetRight = InFixed(value);
        return;
    case kShapePopup:
        specs.textShape = int16_t(value);
        return;
    case kName:
        specs.name = TextOfItem(dataPage, item, 39);
        return;
    case kApply:
        return Apply();
    }
}

void FollowDocument() {
    if (hostGlobals->currentView) hostGlobals->currentView->needsRedraw = 1;
    const DocumentRef front = host->GetFrontDocument();
    if (std::exchange(shownDocument, front) == front) return;
    EndPolygonEntry();
    HideEntry();
    ForgetStyles();
    LoadStyles();
    FollowSelection();
}

// Without a single object the values stay for a new one.
void ReadSelection() {
    const ObjectRef object = SingleSelected();
    if (object == kNoObject) {
        specs.objectId = kNoObject;
        specs.objectType = kTypeNone;
        specs.origin = RulerOrigin(host->HasActiveDocument() && IsOnRightPage(0));
    } else if (std::optional<ObjectSpecsRecord> read = ReadObject(object)) {
        read->mode = specs.mode;
        specs = specsAsRead = *read;
    }
}

// Enter in a field presses what the strip offers. An alert that Enter closes leaves the release to the field
// behind it, which must not do so again.
bool isEnterHeld = false;

bool TakeRelease(int32_t item, DialogKey& key) {
    const bool isList = item == kModePopup || item == kLineModePopup || item == kShapePopup;
    if (key.code != kCodeReturn || !std::exchange(isEnterHeld, false) || isList) return false;
    const bool creates = host->IsDialogItemShown(palette.stripWindow, kCreate);
    PressStripButton(creates ? kCreate : kApply);
    key.handled = 1;
    return true;
}

void Build() {
    ReadSelection();
    DeclareDataItems(dataPage);
    listener = host->NewWindowListener(dataPage);
    for (const uint32_t notification : kNotifications) host->SubscribeListener(notification, listener);
    shownDocument = host->GetFrontDocument();
    PostMessageA(dataPage, kPaletteNotification, kNotifySelectionChanged, 0);
    IsEntryActive() ? ShowEntry() : RefreshFields();
}
} // namespace

bool IsDataUpToDate() {
    return shownStamp == host->GetEditStamp();
}

bool IsObjectNew() {
    return isTypeChosen || host->CountMembers(kSelection) == 0;
}

bool HasObjectType() {
    return specs.objectType != kTypeNone;
}

bool HasSizeFields() {
    return specs.mode == kModeSize;
}

void KeepProportions(int32_t source) {
    if (!IsChecked(palette.stripWindow, kKeepProportions) || IsEntryActive() || specsAsRead.width == 0 ||
        specsAsRead.height == 0)
        return;
    if (source == 0)
        source = specs.height != specsAsRead.height ? kHeight : specs.width != specsAsRead.width ? kWidth : 0;
    if (source == 0) return;
    const double typed = host->GetDialogItemValue(dataPage, source);
    const double derived = source == kHeight ? typed / specsAsRead.height * specsAsRead.width
                                             : typed / specsAsRead.width * specsAsRead.height;
    if (derived > 0 || specs.objectType == kTypeLine)
        host->SetDialogItemValue(dataPage, source == kHeight ? kWidth : kHeight, derived);
}

void FollowSelection() {
    if (!dataPage) return;
    shownStamp = host->GetEditStamp();
    if (IsEntryActive() && palette.currentPage == kTrapPage) return;
    isTypeChosen = false;
    ReadSelection();
    if (palette.currentPage == kTrapPage) ShowTrapping();
    if (!IsEntryActive()) ShowValues();
    RefreshFields();
    ShowMeasures();
}

uint8_t DataPageProc(HWND, int32_t item, uint32_t message, void* data) {
    switch (message) {
    case kMsgDialogInit:
        Build();
        return 1;
    case kMsgDialogItemHit:
        TakeHit(item);
        return 1;
    case kMsgDialogItemChanged: // Enter may come while the name is still being typed
        if (item == kName) TakeHit(item);
        return 0;
    case kItemTypeClicked:
        ChooseType();
        return 1;
    case kMsgDialogKeyDown:
        isEnterHeld = static_cast<DialogKey*>(data)->code == kCodeReturn;
        return 0;
    case kMsgDialogKeyUp: // when the field has taken what was typed
        return TakeRelease(item, *static_cast<DialogKey*>(data));
    case kNotifySelectionChanged:
        EndPolygonEntry();
        LoadStyles(); // what was pasted may have brought some
        FollowSelection();
        return 1;
    case kNotifyDocumentSetupChanged:
        if (!IsEntryActive()) ShowValues();
        IsEntryActive() ? ShowEntry() : ShowMeasures();
        return 1;
    case kNotifyActiveDocumentChanged:
    case kNotifyDocumentStateChanged:
        FollowDocument();
        return 1;
    case kNotifyDocumentOpened: // it was empty when it became the front one
        LoadStyles();
        return 1;
    case kMsgDialogClose:
        EndPolygonEntry();
        host->DisposeListener(std::exchange(listener, {}));
        return 0;
    default:
        return 0;
    }
}

} // namespace objectspecs
