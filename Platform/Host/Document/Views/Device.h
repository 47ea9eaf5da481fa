// From document points to the pixels of a view's device context.
#pragma once

#include "Core/API/Drawing.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Windows/Gdi.h"

#include <vector>

// Matrix, axes, scale and origin of the drawing state.
Affine ToDevice(const ViewSettings& settings);

// Where a point of the page lies in the current view: no object's matrix applies.
Affine PageToView();

COLORREF ColorOf(const ColorSpec& color);

// While it stands, coordinates of the context are 1/32 of a pixel, so that shapes lie where they should
// between the pixels. What was selected and set before comes back with its end.
class FineContext {
public:
    static constexpr int kUnits = 32;

    explicit FineContext(HDC context);
    ~FineContext();
    FineContext(const FineContext&) = delete;

    // Objects that are deleted once the context has let them go.
    void Select(HGDIOBJ object);

private:
    HDC context;
    int saved;
    std::vector<HGDIOBJ> owned;
};

POINT FinePoint(PathPoint devicePoint);
