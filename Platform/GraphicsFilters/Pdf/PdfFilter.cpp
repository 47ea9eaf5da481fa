// The filter for PDF files, and for PostScript after Ghostscript has made PDF of it.
#include "Platform/GraphicsFilters/Pdf/Device.h"
#include "Platform/GraphicsFilters/Pdf/PostScript.h"

#include <cstdlib>

namespace filters {
namespace {
Held<fz_page> LoadPage(fz_context* context, fz_document* document, int number) {
    return Hold(context, fz_drop_page, [&] { return fz_load_page(context, document, number); });
}

Point SizeOf(fz_context* context, fz_page* page) {
    fz_rect bounds;
    Guarded(context, [&] { bounds = fz_bound_page(context, page); });
    return {double(bounds.x1) - double(bounds.x0), double(bounds.y1) - double(bounds.y0)};
}

// That all pages of the document will have. Those behind the last good one don't count.
Point LargestSize(Session& session, fz_context* context, fz_document* document, int& count) {
    Point largest;
    int good = 0;
    for (int number = 0; number < count; ++number) {
        session.Progress(0);
        try {
            const Point size = SizeOf(context, LoadPage(context, document, number).get());
            largest = {std::max(largest.x, size.x), std::max(largest.y, size.y)};
            good = number + 1;
        } catch (const PdfError&) {
            session.NoteLoss("damaged pages are empty or left out");
        }
    }
    if (good == 0) throw PdfError();
    count = good;
    return largest;
}

// Some files need no password though MuPDF asks for one. Without the right one a page can't be drawn.
bool IsReadable(fz_context* context, fz_document* document) try {
    const Held<fz_page> page = LoadPage(context, document, 0);
    fz_rect bounds = fz_empty_rect;
    fz_cookie cookie{};
    const Held<fz_device> device =
        Hold(context, fz_drop_device, [&] { return fz_new_bbox_device(context, &bounds); });
    Guarded(context, [&] {
        fz_run_page(context, page.get(), device.get(), fz_identity, &cookie);
        fz_close_device(context, device.get());
    });
    return cookie.errors == 0 && !fz_is_empty_rect(bounds);
} catch (const PdfError&) {
    return false;
}

// MuPDF often goes on without what it had no memory for.
template <class Take> void* TakeOrTell(size_t size, Take take) {
    void* const memory = take();
    if (!memory && size > 0) MemoryLimit::Reach();
    return memory;
}
constexpr fz_alloc_context kMemory{
    nullptr, [](void*, size_t size) { return TakeOrTell(size, [=] { return std::malloc(size); }); },
    [](void*, void* old, size_t size) { return TakeOrTell(size, [=] { return std::realloc(old, size); }); },
    [](void*, void* old) { std::free(old); }};

void ReadPdf(Session& session, std::string_view bytes) {
    const std::unique_ptr<fz_context, void (*)(fz_context*)> owned(
        fz_new_context(&kMemory, nullptr, FZ_STORE_DEFAULT), fz_drop_context);
    fz_context* const context = owned.get();
    if (!context) throw Failure{kFilterNoMemory};
    fz_set_error_callback(context, nullptr, nullptr);
    fz_set_warning_callback(
        context,
        [](void* own, const char* text) {
            if (std::string_view(text) == "padding truncated image")
                static_cast<Session*>(own)->NoteLoss("some pictures are damaged");
            if (std::string_view(text) == "ignoring transfer function")
                static_cast<Session*>(own)->NoteLoss("some masks differ");
        },
        &session);
    fz_disable_icc(context); // colours keep their numbers

    const Held<fz_stream> stream = Hold(context, fz_drop_stream, [&] {
        return fz_open_memory(context, reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size());
    });
    const Held<fz_document> document = Hold(context, fz_drop_document, [&] {
        return &pdf_open_document_with_stream(context, stream.get())->super;
    });
    bool isLocked = false, wasRepaired = false;
    int count = 0;
    Guarded(context, [&] {
        isLocked = fz_needs_password(context, document.get());
        count = fz_count_pages(context, document.get());
        wasRepaired = pdf_was_repaired(context, pdf_specifics(context, document.get()));
    });
    if (isLocked && !IsReadable(context, document.get())) throw Failure{kFilterEncrypted};
    if (count < 1) throw Failure{kFilterDamagedFile};
    count = std::min(count, pdf_xref_len(context, pdf_specifics(context, document.get())));
    Writer::CheckPageCount(count);
    if (wasRepaired) session.NoteLoss("the file is damaged, and parts may be missing");

    // Without its map each page is sought from the first one on. With it the library loses some memory.
    constexpr int kManyPages = 1000;
    pdf_document* const pdf = pdf_specifics(context, document.get());
    const auto loadMap = [&] { return pdf_load_page_tree(context, pdf), pdf; };
    Held<pdf_document> map(nullptr, {context, pdf_drop_page_tree});
    if (count > kManyPages && !wasRepaired) map = Hold(context, pdf_drop_page_tree, loadMap);

    const Point largest = LargestSize(session, context, document.get(), count);
    Writer writer(session);
    Glyphs glyphs(context, writer);
    for (int number = 0; number < count; ++number) {
        Held<fz_page> page(nullptr, {context, fz_drop_page});
        Point size;
        try {
            page = LoadPage(context, document.get(), number);
            size = SizeOf(context, page.get());
        } catch (const PdfError&) {
            writer.BeginPage(largest.x, largest.y);
            writer.EndPage();
            continue;
        }
        writer.BeginPage(size.x, size.y);
        // What lies beside a page would show on a larger one.
        if (size != largest) writer.PushClip(Path::Of(Box{0, 0, size.x, size.y}));
        DrawPage(context, page.get(), writer, glyphs, double(number) / count, double(number + 1) / count);
        writer.EndPage();
    }
    writer.Finish();
}
} // namespace

void ReadDrawing(Session& session) try {
    if (IsPostScript(session.Text()))
        ReadPdf(session, PdfOfPostScript(session));
    else
        ReadPdf(session, session.Text());
} catch (const PdfError&) {
    throw Failure{kFilterDamagedFile};
}

} // namespace filters
