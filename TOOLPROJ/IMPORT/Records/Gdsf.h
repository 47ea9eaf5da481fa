// The drawing side of the interpreter: handlers decode a record and tell the reader what it says.
#pragma once

#include "TOOLPROJ/IMPORT/Picture/Picture.h"
#include "TOOLPROJ/IMPORT/Records/Record.h"
#include "TOOLPROJ/IMPORT/Records/RecordState.h"

namespace import {

struct CMetaFileDesc {
    int32_t descriptorOption252 = -1;
    int32_t maxColorIndex = 0;
};

class CGdsf {
public:
    virtual ~CGdsf() = default;

    // Between pictures there is none, and a record that needs one is passed over.
    CPicture& Picture() const;
    bool HasPicture() const { return bool(picture); }

    DoublePoint MapImportPoint(DoublePoint point) const { return Picture().mapping.MapPoint(point); }
    DoubleRect MapImportRect(const DoubleRect& corners) const;
    DoublePoint ScalePoint(DoublePoint vector) const { return Picture().mapping.ScaleVector(vector); }
    double ScaleImportLength(double length) const { return Picture().mapping.ScaleLength(length); }

    // A finished object goes to the figure, region, text path, segment or picture that is open, or else from
    // the document.
    void AddObject(obj::CObjBase object, AttributeKind kind);
    void AddPolygonSet(obj::CObjBase areas, obj::CObjBase edges);

    // The first picture takes the current page, each later one a new page.
    virtual void BeginPicture(const std::string& name);
    virtual void EndPicture();

    // The first definition of an id holds.
    void BeginSegment(int32_t id, const std::string& name, const DoubleRect& bounds);
    void EndSegment();

    void BeginFigure() const { Picture().pendingFigure.EnsureFigureOpen(); }
    void EndFigure();
    void NewRegion() const;

    // GdsfText.cpp. A text that was never ended is ended by the next one, or with its picture.
    void BeginText(DoublePoint position, double width, double height);
    void SelectFirstTextFrame();
    virtual void AddTextChars(std::string characters);
    void EndText();

    CMetaFileDesc metafileDesc;
    CImportState state;

protected:
    bool HasInsertedPages() const { return pageCount > 1; }
    void ReplacePicture();

    // The objects of all pictures are noted for undo, or taken out of the document again.
    void RecordCreatedObjects();
    void ReleaseCreatedObjects();
    void ForgetCreatedObjects() { createdObjects.clear(); }

private:
    void AddObjectToSegment(obj::CObjBase& object);
    void KeepCreatedObjects();
    void EndOpenText();
    bool BindTextToPath();

    SegmentTable segments;
    std::unique_ptr<CPicture> picture;
    std::unique_ptr<CPicture> savedPicture; // the one around the segment that is being defined
    bool isInSegment = false;
    CSegmentDef* currentSegment = nullptr; // null too while an id is defined again
    int32_t pageCount = 0;
    std::vector<obj::CObjBase> createdObjects; // of earlier pictures
};

} // namespace import
