// What those above add to views: texts, marks over the page, and what a person does in the document's window.
// Each of them adds itself as the tables are built.
#pragma once

#include "Core/API/Views.h"
#include "Platform/Host/Document/Objects/Outlines.h"
#include "Platform/Host/Document/Views/Images.h"
#include "Platform/Windows/Types.h"

class ViewAddition {
public:
    virtual void BeforeDrawing() {} // into any view: what still waits to be drawn comes first
    virtual void DrawTextObject(ObjectRef) {}

    // Before its matrix, of a text that lies in a shape or runs round objects.
    virtual std::optional<Outline> RoomOfLines(ObjectRef /*text*/) { return {}; }
    virtual void AddToImage(ImageRef, RgbImage&) {} // that is about to be drawn

    // The document's window alone has these marks.
    virtual void BeforePainting() {}
    virtual void DrawBelowHandles(const Page&, const FixedRect& /*area*/) {}
    virtual void DrawAboveHandles(HDC, const RECT&) {}
    virtual void AfterPainting() {}

    virtual bool TakeInput(UINT /*message*/, WPARAM) { return false; }
    virtual void ForgetText(ViewRecord&) {} // the view goes with the text that is edited there

protected:
    ~ViewAddition() = default;
};

void AddToViews(ViewAddition& addition);
const std::vector<ViewAddition*>& ViewAdditions();
