// The reader's texts.
#include "TOOLPROJ/IMPORT/Records/Gdsf.h"

#include "TOOLPROJ/IMPORT/Suites.h"

namespace import {

void CGdsf::BeginText(DoublePoint position, double width, double height) {
    EndOpenText();
    OpenText& text = Picture().openText;
    const obj::CObjBase& path = text.path.result;
    const FixedPoints points = picture->textDef.IsAlongPath() && path ? path.GetPoints() : FixedPoints();
    text.origin = points.size() > 1 ? InitDoublePointFromFixed(points[1]) : position;
    text.runPosition = 0;
    text.boxWidth = width;
    text.boxHeight = height;
    text.object.Create();
}

void CGdsf::SelectFirstTextFrame() {
    OpenText& text = Picture().openText;
    text.runPosition = 0;
    if (text.object && !text.object.FitsItsText()) return; // it is that already
    EndOpenText();
    text.origin = {}; // a frame lies in its place
    if (!text.frames.empty()) text.object.hostObject = text.frames.front().hostObject;
}

void CGdsf::AddTextChars(std::string characters) {
    CPicture& current = Picture();
    if (!current.openText.object) return;
    std::ranges::replace(characters, '\n', '\r');
    current.openText.object.InsertHostObject();
    const OwnedTextStyle built = current.BuildTextStyle();
    if (current.openText.object.FitsItsText()) {
        if (current.textDef.textPath == kPathLeft || current.textDef.textPath == kPathUp)
            std::ranges::reverse(characters);
        current.AddTextRun(characters, built.style);
    } else {
        for (std::string_view rest = characters; !rest.empty();) {
            const std::string_view line = rest.substr(0, std::min(rest.find('\r'), rest.size() - 1) + 1);
            if (line.ends_with('\r')) current.ApplyTextAttributes();
            current.AddTextRun(line, built.style);
            current.BuildTextLayout();
            rest.remove_prefix(line.size());
        }
    }
    current.openText.object.FinishHostObject();
}

// The module for text on a path works on the selection, and as a change that the user is not to see.
bool CGdsf::BindTextToPath() {
    obj::CObjBase& path = picture->openText.path.result;
    if (!path || !CToolGate::IsLoaded(kToolCodeTextOnPath) || host->BeginUndoableChange() != kNoError)
        return false;
    BindTextParams params{picture->openText.object.hostObject, path.hostObject, kNoObject.value};
    host->DeselectAll();
    host->AddToSelection(params.text);
    host->AddToSelection(params.path);
    const bool isBound = CToolGate::CallToolByCode(kToolCodeTextOnPath, kMsgBindTextToPath, &params) != -1 &&
                         params.result != kNoObject.value;
    if (isBound) {
        obj::CObjBase bound(ObjectRef{params.result});
        bound.AddToGroup(path.Take());
        AddObject(bound, AttributeKind::kNone);
    }
    host->DeselectAll();
    host->EndUndoableChange(isBound ? kNoError : Status(1));
    if (isBound) host->ForgetLastChange();
    return isBound;
}

void CGdsf::EndText() {
    OpenText& text = Picture().openText;
    if (!text.object) return;
    const bool isFrame = !text.object.FitsItsText();
    if (!picture->textDef.IsAlongPath() || !BindTextToPath()) AddObject(text.object, AttributeKind::kText);
    text.object.Take();
    if (isFrame && !text.frames.empty()) text.frames.front().Take(); // it has gone its way
}

void CGdsf::EndOpenText() {
    if (picture) EndText();
}

} // namespace import
