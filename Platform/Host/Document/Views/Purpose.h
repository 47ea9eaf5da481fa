// What a drawing is for: one value that the view holds, and of which all is asked that depends on it. Whoever
// draws something of its own meanwhile, such as a picture or a mask, says so with an OwnDrawing (View.h).
#pragma once

#include "Platform/Host/Document/Views/DrawnInks.h"
#include "Platform/Host/Document/Views/Sketch.h"

class Purpose {
public:
    // What the drawing goes to. Without any of these it is whatever the drawing state's context shows.
    static Purpose Window(Sketch sketch) { return {Target::kWindow, sketch}; } // the document's
    static Purpose Shapes() { return Target::kShapes; } // somebody who has taken the view over
    static Purpose Exporter() { return Target::kExporter; }
    static Purpose OpaqueExporter() { return Target::kOpaqueExporter; } // for which nothing is transparent
    static Purpose Mask() { return Target::kMask; }                     // of what an object covers
    Purpose() = default;

    // Pixels on the way there, which nobody sees who has taken the view over. What they are part of may be
    // drawn by its inks.
    Purpose Picture() const {
        Purpose picture = *this;
        picture.isPicture = true, picture.isOnNothing = false, picture.sketch = Sketch::kNone;
        return picture;
    }
    Purpose PictureIn(DrawnInks drawn) const {
        Purpose picture = Picture();
        picture.inks = drawn;
        return picture;
    }
    // It is to look on white as the page does. So where nothing was drawn, what has a mode acts on white, and
    // gets no more opacity than it takes to show that.
    Purpose PictureOnNothing() const {
        Purpose picture = Picture();
        picture.isOnNothing = true;
        return picture;
    }

    bool IsPicture() const { return isPicture; }
    bool IsOnNothing() const { return isOnNothing; }
    DrawnInks Inks() const { return inks; }
    Sketch ShownSketch() const { return sketch; }

    // With pictures on the way there.
    bool IsForWindow() const { return target == Target::kWindow; }
    bool IsForMask() const { return target == Target::kMask; }
    bool IsForExporter() const { return target == Target::kExporter || IsForOpaqueExporter(); }
    bool IsForOpaqueExporter() const { return target == Target::kOpaqueExporter; }

    // Without them.
    bool GoesToExporter() const { return IsForExporter() && !isPicture; }
    bool GoesOutAsShapes() const { return target == Target::kShapes && !isPicture; }
    bool IsTakenOver() const { return target == Target::kShapes || IsForExporter(); }

    // Whether objects are faded, masked and mixed by their modes.
    bool HasTransparency() const {
        return sketch == Sketch::kNone && !IsForMask() && !IsForOpaqueExporter() && !GoesOutAsShapes();
    }

private:
    enum class Target : uint8_t { kContext, kWindow, kShapes, kExporter, kOpaqueExporter, kMask };

    Purpose(Target target, Sketch sketch = Sketch::kNone) : target(target), sketch(sketch) {}

    Target target = Target::kContext;
    Sketch sketch = Sketch::kNone;
    DrawnInks inks = DrawnInks::None;
    bool isPicture = false, isOnNothing = false;
};
