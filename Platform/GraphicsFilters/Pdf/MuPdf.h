// MuPDF for C++: its failures as exceptions, and owners for what it hands out.
#pragma once

#include "Platform/GraphicsFilters/Support/Writer.h"

#include <memory>
#include <mupdf/fitz.h>
#include <mupdf/pdf.h>
#include <new>

namespace filters {

// The calls are written for MuPDF 1.25. Debian 12 has 1.21, where some are others.
#if FZ_VERSION_MINOR < 25
constexpr int FZ_ERROR_SYSTEM = FZ_ERROR_MEMORY;

inline pdf_processor* pdf_new_run_processor(fz_context* context, pdf_document*, fz_device* device,
                                            fz_matrix matrix, int, const char* usage, pdf_gstate* state,
                                            fz_default_colorspaces* colours, fz_cookie* cookie) {
    return ::pdf_new_run_processor(context, device, matrix, usage, state, colours, cookie);
}
inline void pdf_process_contents(fz_context* context, pdf_processor* processor, pdf_document* document,
                                 pdf_obj* resources, pdf_obj* contents, fz_cookie* cookie, pdf_obj**) {
    ::pdf_process_contents(context, processor, document, resources, contents, cookie);
}
inline void fz_end_mask_tr(fz_context* context, fz_device* device) {
    fz_end_mask(context, device);
}

// What a shading's function gives at one of 256 places; none without a function.
inline const float* SampleOf(const fz_shade& shade, int place) {
    return shade.use_function ? shade.function[place] : nullptr;
}
#else
inline const float* SampleOf(const fz_shade& shade, int place) {
    return shade.function_stride ? shade.function + place * shade.function_stride : nullptr;
}
#endif

struct PdfError {};

// MuPDF leaves a call that fails with a long jump, so `call` must hold nothing that has a destructor.
template <class Call> [[gnu::noinline]] void Guarded(fz_context* context, Call call) {
    fz_try(context) {
        call();
    }
    fz_catch(context) {
        if (fz_caught(context) == FZ_ERROR_SYSTEM) throw std::bad_alloc();
        throw PdfError();
    }
}

template <class T> struct Dropper {
    fz_context* context;
    void (*drop)(fz_context*, T*);

    void operator()(T* thing) const { drop(context, thing); }
};
template <class T> using Held = std::unique_ptr<T, Dropper<T>>;

template <class T, class Make> Held<T> Hold(fz_context* context, void (*drop)(fz_context*, T*), Make make) {
    T* made = nullptr;
    Guarded(context, [&] { made = make(); });
    return Held<T>(made, {context, drop});
}

inline Point Mapped(double x, double y, const fz_matrix& m) {
    return {x * m.a + y * m.c + m.e, x * m.b + y * m.d + m.f};
}

// The corners of a rectangle.
inline Path Mapped(const fz_rect& rect, const fz_matrix& m) {
    return Path::Through({Mapped(rect.x0, rect.y0, m), Mapped(rect.x1, rect.y0, m),
                          Mapped(rect.x1, rect.y1, m), Mapped(rect.x0, rect.y1, m)},
                         true);
}

// MuPDF gives the group that is a soft mask the opacity of what it masks, which would count twice.
inline float OpacityOfGroup(const fz_device* device, float opacity) {
    const int around = device->container_len - 2; // the last one is the group
    return around >= 0 && device->container[around].type == fz_device_container_stack_is_mask ? 1 : opacity;
}

// Clips, groups, masks and tiles.
void EndAllThatIsOpen(fz_context* context, fz_device* device);

// For what MuPDF calls, through which nothing may be thrown. Want of memory ends the reading anyway.
inline void NoteLossWithin(Session& session, const char* what) try {
    session.NoteLoss(what);
} catch (const std::bad_alloc&) {
}

// A colour of the plate "None" is on no paper, and MuPDF draws the one that stands for it.
bool IsOnNoPlate(fz_context* context, fz_colorspace* space);
inline bool IsOnNoPlate(fz_context* context, fz_image* image) {
    return IsOnNoPlate(context, image->colorspace);
}
template <class Other> bool IsOnNoPlate(fz_context*, const Other&) {
    return false;
}

Path PathOf(fz_context* context, const fz_path* path, const fz_matrix& matrix);

StreamColour ColourOf(fz_context* context, fz_colorspace* space, const float* components);

} // namespace filters
