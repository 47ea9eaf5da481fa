// A white surface to draw on in tests, which shows its pixels as text.
#pragma once

#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/Surface.h"
#include <string>

class Canvas {
public:
    Canvas(int width, int height)
        : surface(std::make_shared<Surface>(width, height)), dc(NewSurfaceDC(surface)) {}
    ~Canvas() { DeleteDC(dc); }
    Canvas(const Canvas&) = delete;
    Canvas& operator=(const Canvas&) = delete;

    // Selects an object and deletes it with the canvas.
    template <class Object> void Use(Object object) {
        SelectObject(dc, object);
        DeleteObject(object);
    }

    // A line for each row: '.' white, '#' black, 'r', 'g' and 'b' for red, green and blue, '?' for other
    // colours.
    std::string Text() const {
        std::string text = "\n";
        for (int y = 0; y < surface->Height(); y++) {
            for (int x = 0; x < surface->Width(); x++) text += Letter(surface->Pixel(x, y));
            text += '\n';
        }
        return text;
    }

    int Count(COLORREF color) const {
        int count = 0;
        for (int y = 0; y < surface->Height(); y++) {
            for (int x = 0; x < surface->Width(); x++) count += surface->Pixel(x, y) == color;
        }
        return count;
    }

    const std::shared_ptr<Surface> surface;
    const HDC dc;

private:
    static char Letter(COLORREF color) {
        switch (color) {
        case RGB(255, 255, 255):
            return '.';
        case RGB(0, 0, 0):
            return '#';
        case RGB(255, 0, 0):
            return 'r';
        case RGB(0, 255, 0):
            return 'g';
        case RGB(0, 0, 255):
            return 'b';
        }
        return '?';
    }
};
