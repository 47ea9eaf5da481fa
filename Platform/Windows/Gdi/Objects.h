// The things behind the handles: pens, brushes, bitmaps, fonts, regions, palettes, contexts and metafiles.
#pragma once

#include "Platform/Windows/Gdi/Area.h"
#include "Platform/Windows/Gdi/Fonts.h"
#include "Platform/Windows/Gdi/Geometry.h"
#include "Platform/Windows/Gdi/Pixels.h"
#include "Platform/Windows/HandleTable.h"
#include <memory>
#include <string>
#include <utility>

namespace gdi {

struct Object {
    explicit Object(DWORD kind) : kind(kind) {}
    virtual ~Object() = default;
    // Writes the record that GetObject answers, if it has one.
    virtual std::string Describe() const { return {}; }

    DWORD kind;
    uint32_t number = 0;  // the handle
    int uses = 0;         // how often contexts have it selected
    bool deleted = false; // goes when it isn't used any more
    bool stock = false;   // always exists
};

template <class Record> std::string BytesOf(const Record& record) {
    return {reinterpret_cast<const char*>(&record), sizeof record};
}

struct Brush : Object {
    Brush() : Object(OBJ_BRUSH) {}
    std::string Describe() const override { return BytesOf(log); }

    LOGBRUSH log{BS_SOLID, 0, 0};
    std::shared_ptr<struct Bitmap> pattern;
};

struct Pen : Object {
    explicit Pen(DWORD kind = OBJ_PEN) : Object(kind) {}
    std::string Describe() const override;

    DWORD style = PS_SOLID;
    int width = 0;
    Brush brush;
    std::vector<DWORD> dashes;
};

struct Bitmap : Object {
    Bitmap() : Object(OBJ_BITMAP) {}
    std::string Describe() const override;

    Pixels pixels;
    std::vector<uint8_t> storage;
    bool isSection = false; // the program reaches the bits
    // Copies between it and a colour bitmap go by the text and background colours.
    bool IsMonochrome() const { return pixels.depth == 1 && !isSection; }
    HDC selectedInto; // valid while it is used
};

struct Region : Object {
    explicit Region(Area area) : Object(OBJ_REGION), area(std::move(area)) {}
    Area area;
};

struct Palette : Object {
    Palette() : Object(OBJ_PAL) {}
    std::string Describe() const override { return BytesOf(WORD(entries.size())); }

    std::vector<PALETTEENTRY> entries;
};

struct Font : Object {
    Font() : Object(OBJ_FONT) {}
    std::string Describe() const override { return BytesOf(log); }

    LOGFONTA log{};
};

HandleTable<Object>& Objects();
uint32_t AddObject(std::unique_ptr<Object> object);
// From now on the object always exists: DeleteObject leaves it alone.
void KeepForever(HANDLE object);
Object* FindObject(HANDLE handle);
// Deletes it, or lets it go as soon as no context uses it.
void RemoveObject(Object& object);

// Null when the handle is none of that type.
template <class T> T* Find(HANDLE handle) {
    return dynamic_cast<T*>(FindObject(handle));
}

// Makes an object and answers its handle: Add(std::make_unique<Pen>()).
template <class Handle, class T> Handle Add(std::unique_ptr<T> object) {
    return Handle(AddObject(std::move(object)));
}

// An object that a context has selected. It outlives its deletion until the context lets it go.
template <class T> class Selected {
public:
    Selected(T* object = nullptr) : object(object) {
        if (object) object->uses++;
    }
    Selected(const Selected& other) : Selected(other.object) {}
    Selected& operator=(Selected other) {
        std::swap(object, other.object);
        return *this;
    }
    ~Selected() {
        if (object && --object->uses == 0 && object->deleted) RemoveObject(*object);
    }

    T* operator->() const { return object; }
    T& operator*() const { return *object; }
    explicit operator bool() const { return object; }
    template <class Handle> Handle As() const { return Handle(object ? object->number : 0); }

private:
    T* object;
};

std::unique_ptr<Palette> NewDefaultPalette();
// What a memory context has selected at first.
Bitmap* StockBitmap();

// The stock object, which is of that type.
template <class T> T* Stock(int which) {
    return static_cast<T*>(FindObject(GetStockObject(which)));
}

} // namespace gdi
