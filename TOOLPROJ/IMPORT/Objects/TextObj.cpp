#include "TOOLPROJ/IMPORT/Objects/TextObj.h"

#include "Core/API/Drawing.h"
#include "TOOLPROJ/IMPORT/Suites.h"
#include "TOOLPROJ/kits/handles/Exceptions.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

namespace obj {
namespace {
constexpr int16_t kRelayoutByModule = 3;

TextRecord* EditedText() {
    return hostGlobals->currentView->text;
}

void* AsParameter(int32_t value) {
    return reinterpret_cast<void*>(intptr_t(value));
}
} // namespace

void CTextObj::Create() {
    NewHostObject(kObjKindText);
    host->SetObjectInfo(hostObject, 1, kInfoFirst);
    SetHostObjectBounds({0, 0, 1, 1});
}

void CTextObj::CreateFramedTextObject(const FixedRect& bounds) {
    constexpr int32_t kFlowMode = 7;
    NewHostObject(kObjKindText);
    host->SetObjectInfo(hostObject, 0, kInfoFirst);
    SetHostObjectBounds(bounds);
    InsertHostObject();
    const ObjectDrawProcs& view = *hostGlobals->currentView->objectProcs;
    view.BeginViewDrawing();
    const OnExit endDrawing(view.EndViewDrawing);
    CToolGate::CallToolByCodeAux(kToolCodeTextFlow, AsParameter(kFlowMode), kMsgFlowTextObjectQuiet,
                                 AsParameter(hostObject.value));
    RelayoutTextObject();
    FinishHostObject();
}

void CTextObj::PlaceTextFrame() {
    const DoubleRect box = FixedRectToDouble(frameBox);
    CreateFramedTextObject(DoubleRectToFixed({box.left - margins.left, box.top - margins.top,
                                              box.right - margins.right, box.bottom - margins.bottom}));
    RecalculateHostObject(false);
}

TextRecord& CTextObj::InsertHostObject() const {
    host->InsertObject(hostObject);
    if (hostGlobals->currentView->editedObject != hostObject || !EditedText())
        throw zv::ZvBadAllocException();
    if (!FitsItsText()) hostGlobals->buildingText = 1;
    host->BeginTextEdit(EditedText());
    return *EditedText();
}

void CTextObj::AddTextRun(int32_t start, std::string_view characters, const TextStyle& style, uint32_t mask,
                          int32_t spacing) {
    constexpr uint32_t kDesiredSpacings = kParaWordSpacing << 1 | kParaLetterSpacing << 1;
    constexpr double kPercentInUnit = 3.8;
    TextRecord* const text = EditedText();
    const int32_t end = start + int32_t(characters.size());
    const ReplacedValue caret(text->caretState, 0);
    host->SetTextSelection(start, end, text);
    host->SetTextStyle(mask, &style, 0, text);
    host->InsertText(characters.data(), int32_t(characters.size()), text);
    host->SetTextSelection(start, end, text);

    ParagraphFormat format{};
    format.wordSpacing[1] = host->ConvertDoubleToFixed(spacing * kPercentInUnit) / 100;
    host->ApplyParagraphFormat(text, kDesiredSpacings, &format);
}

void CTextObj::RelayoutTextObject() const {
    if (!FitsItsText()) hostGlobals->buildingText = 0;
    const ReplacedValue mode(hostGlobals->relayoutMode, kRelayoutByModule);
    if (EditedText()) host->RelayoutText(EditedText());
}

void CTextObj::FinishHostObject() const {
    if (!FitsItsText()) hostGlobals->buildingText = 0;
    const ReplacedValue mode(hostGlobals->textDrawMode, kTextDrawShown);
    host->DrawActiveText();
}

} // namespace obj
