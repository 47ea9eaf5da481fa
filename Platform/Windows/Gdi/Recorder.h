// What a metafile's context does with the calls that it gets: it keeps them as records.
#pragma once

#include "Platform/Windows/Gdi/Area.h"
#include "Platform/Windows/Gdi/EnhancedRecords.h"
#include "Platform/Windows/Gdi/Geometry.h"
#include <initializer_list>
#include <span>
#include <string_view>

namespace gdi {

struct Brush;
struct Object;
struct Palette;
struct Pixels;

class Recorder {
public:
    virtual ~Recorder() = default;

    // A call is named by its enhanced record's type, and its arguments stand in the function's own order.
    // Calls that the metafile's kind doesn't know are left out.
    virtual void Call(DWORD type, std::initializer_list<int> arguments) = 0;
    virtual void Points(DWORD type, std::span<const POINT> points) = 0;
    virtual void Figures(DWORD type, std::span<const POINT> points, std::span<const DWORD> counts) = 0;
    virtual void Select(const Object& object) = 0;
    virtual void Text(POINT at, UINT options, const RECT* rectangle, std::string_view text,
                      std::span<const int> distances) = 0;
    // A logical rectangle, filled with the brush by an operation that needs no source.
    virtual void Fill(const RECT& box, DWORD operation) = 0;
    // A part of the pixels goes into the logical rectangle, whose sizes may be negative.
    virtual void Picture(const RECT& to, const Pixels& pixels, const RECT& from, DWORD operation) = 0;
    virtual void PaintRegion(DWORD type, const Area& area, const Brush* brush, SIZE frame) = 0;
    virtual void ClipRegion(const Area* area, int mode) = 0;
    // Answers the finished metafile; 0 when its file can't be written.
    virtual HANDLE Close() = 0;

    // The context's coordinates have changed. Those of a metafile that is played into this one can't be told
    // by mapping modes: then there is a matrix that leads straight to device coordinates.
    void MappingChanged(bool isAdvanced, const Matrix* toDevice);

    // Device coordinates that something was drawn in.
    void Cover(const RECT& box);

protected:
    RECT bounds{};
    bool isAdvanced = false; // shapes have their right and bottom edges
};

} // namespace gdi
