#pragma once

#include "Platform/GraphicsFilters/Records.h"
#include "TOOLPROJ/IMPORT/Objects/ObjBase.h"

namespace import {

// Joins the pieces of a figure to curves, one for each region, and those to one object.
class CFigure {
public:
    // With `mergePens` a curve takes the pen that all its pieces have; with `closesPaths` it is closed.
    CFigure(bool mergePens, bool closesPaths) : mergePens(mergePens), closesPaths(closesPaths) {}
    CFigure(const CFigure&) = delete;
    CFigure& operator=(const CFigure&) = delete;

    // What nobody has taken goes from the document.
    ~CFigure() { ResetFigure(); }
    void ResetFigure();

    void EnsureFigureOpen();

    // These do nothing while the figure isn't open. A piece belongs to the figure in any case.
    void AddToFigure(obj::CObjBase& piece);
    void FinishFigurePath();
    void CloseFigure();

    obj::CObjBase result;
    obj::CObjBase penHolder;        // pieces whose pens differ
    uint8_t indicator = kRegionOff; // of a protection region

private:
    const bool mergePens, closesPaths;
    bool isOpen = false;
    FixedPoints path;
};

} // namespace import
