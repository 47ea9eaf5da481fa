// The reader's texts.
#include "TOOLPROJ/IMPORT/Records/Gdsf.h"

#include "TOOLPROJ/IMPORT/Suites.h"

namespace import {

void CGdsf::BeginText(DoublePoint position, double width, double height) {
    EndOpenText();
    CPicture& current = Picture();
    const obj::CObjBase& path = current.textPathFigure.result;
    const FixedPoints points = current.textDef.IsAlongPath() && path ? path.GetPoints() : FixedPoints();
    current.textOrigin = points.size() > 1 ? InitDoublePointFromFixed(points[1]) : position;
    current.characterPosition = 0;
    current.textBoxWidth = width;
    current.textBoxHeight = height;
    current.textObject.Create();
}

void CGdsf::SelectFirstTextFrame() {
    CPicture& current = Picture();
    current.characterPosition = 0;
    if (current.textObject && !current.textObject.FitsItsText()) return; // it is that already
    EndOpenText();
    current.textOrigin = {}; // a frame lies in its place
    if (!current.textFrames.empty()) current.textObject.hostObject = current.textFrames.front().hostObject;
}

void CGdsf::AddTextChars(std::string characters) {
    CPicture& current = Picture();
    if (!current.textObject) return;
    std::ranges::replace(characters, '\n', '\r');
    current.textObject.InsertHostObject();
    const OwnedTextStyle built = current.BuildTextStyle();
    if (current.textObject.FitsItsText()) {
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
    current.textObject.FinishHostObject();
}

// The module for text on a path works on the selection, and as a change that the user is not to see.
bool CGdsf::BindTextToPath() {
    obj::CObjBase& path = picture->textPathFigure.result;
    if (!path || !CToolGate::IsLoaded(kToolCodeTextOnPath) || host->BeginUndoableChange() != kNoError)
        return false;
    BindTextParams params{picture->textObject.hostObject, path.hostObject, kNoObject.value};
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
    CPicture& current = Picture();
    if (!current.textObject) return;
    const bool isFrame = !current.textObject.FitsItsText();
    if (!current.textDef.IsAlongPath() || !BindTextToPath())
        AddObject(current.textObject, AttributeKind::kText);
    current.textObject.Take();
    if (isFrame && !current.textFrames.empty()) current.textFrames.front().Take(); // it has gone its way
}

void CGdsf::EndOpenText() {
    if (picture) EndText();
}

} // namespace import
