// The filter for PDF files, and for PostScript after Ghostscript has made PDF of it.
#include "Platform/GraphicsFilters/Pdf/Contents.h"
#include "Platform/GraphicsFilters/Pdf/Device.h"
#include "Platform/GraphicsFilters/Pdf/Images.h"
#include "Platform/GraphicsFilters/Pdf/PostScript.h"

#include <cstdlib>

namespace filters {
namespace {
Held<fz_page> LoadPage(fz_context* context, fz_document* document, int number) {
    Held<fz_page> page = Hold(context, fz_drop_page, [&] { return fz_load_page(context, document, number); });
    bool isPage = false;
    Guarded(context, [&] { isPage = pdf_is_dict(context, pdf_page_from_fz_page(context, page.get())->obj); });
    if (!isPage) throw PdfError(); // MuPDF would make an empty one of whatever it is
    return page;
}

Point SizeOf(fz_context* context, fz_page* page) {
    fz_rect bounds;
    Guarded(context, [&] { bounds = fz_bound_page(context, page); });
    return {double(bounds.x1) - double(bounds.x0), double(bounds.y1) - double(bounds.y0)};
}

// Whether the drawing of a field shows words. Its ground and border stand before their mark.
bool HasLetters(fz_context* context, fz_buffer* drawing) {
    uint8_t* bytes = nullptr;
    const size_t size = fz_buffer_storage(context, drawing, &bytes);
    const std::string_view text(reinterpret_cast<const char*>(bytes), size);
    size_t at = text.find("/Tx BMC");
    if (at == std::string_view::npos) return true; // a button's, or who knows what
    while ((at = text.find_first_of("(<", at)) != std::string_view::npos)
        if (const std::string_view rest = text.substr(++at); !rest.starts_with(')') && !rest.starts_with('>'))
            return true;
    return false;
}

// Some forms leave it to their reader to draw what is filled in, and hold a drawing without it. MuPDF draws
// only fields that have none. Drawings with letters stay: they may have other fonts, stars for a password, or
// the value as the form writes it.
void DropEmptyDrawingsOfFields(fz_context* context, fz_document* document, int number) try {
    Guarded(context, [&] {
        pdf_document* const pdf = pdf_specifics(context, document);
        pdf_obj* const asks =
            pdf_dict_getp(context, pdf_trailer(context, pdf), "Root/AcroForm/NeedAppearances");
        if (!pdf_to_bool(context, asks)) return;
        pdf_obj* const page = pdf_lookup_page_obj(context, pdf, number);
        pdf_obj* const fields = pdf_dict_get(context, page, PDF_NAME(Annots));
        for (int i = 0; i < pdf_array_len(context, fields); ++i) {
            pdf_obj* const field = pdf_array_get(context, fields, i);
            pdf_obj* const drawn = pdf_dict_getp(context, field, "AP/N");
            if (!pdf_is_stream(context, drawn) || !*pdf_field_value(context, field) ||
                pdf_field_flags(context, field) & PDF_TX_FIELD_IS_PASSWORD)
                continue;
            fz_buffer* const drawing = pdf_load_stream(context, drawn);
            if (!HasLetters(context, drawing)) pdf_dict_del(context, field, PDF_NAME(AP));
            fz_drop_buffer(context, drawing);
        }
    });
} catch (const PdfError&) {
} // the page may be whole all the same

// Up to the last page that can be loaded; those that can't have none.
std::vector<std::optional<Point>> SizesOfPages(Session& session, fz_context* context, fz_document* document,
                                               int count) {
    std::vector<std::optional<Point>> sizes;
    size_t end = 0;
    for (int number = 0; number < count; ++number) {
        session.Progress(0);
        std::optional<Point>& size = sizes.emplace_back();
        try {
            DropEmptyDrawingsOfFields(context, document, number);
            size = SizeOf(context, LoadPage(context, document, number).get());
            end = sizes.size();
        } catch (const PdfError&) {
            session.NoteLoss("damaged pages are empty or left out");
        }
    }
    if (end == 0) throw PdfError();
    sizes.resize(end);
    return sizes;
}

// MuPDF asks for a password, too, when that of the owner is empty, or attachments alone are locked. Where it
// is really missing, a page has errors or shows nothing.
bool IsReadable(Session& session, fz_context* context, fz_document* document) try {
    const Held<fz_page> page = LoadPage(context, document, 0);
    fz_rect drawn = fz_empty_rect;
    const Held<fz_device> device =
        Hold(context, fz_drop_device, [&] { return fz_new_bbox_device(context, &drawn); });
    fz_cookie cookie{};
    RunPage(session, context, pdf_page_from_fz_page(context, page.get()), device.get(), fz_identity, kNoMarks,
            &cookie);
    Guarded(context, [&] { fz_close_device(context, device.get()); });
    return cookie.errors == 0 && !fz_is_empty_rect(drawn);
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

// MuPDF fills up masks that are cut short, and the pictures that they are for.
void NoteWarning(void* session, const char* text) {
    if (std::string_view(text) == "padding truncated image")
        NoteLossWithin(*static_cast<Session*>(session), kCutPictures);
}

PageUse UseOf(const Session& session, int32_t page) {
    if (!session.IsWanted(kOptionPageForPicture)) return PageUse::kDrawing;
    const int32_t wanted = session.Option(kOptionPageForPicture);
    return wanted == kEveryPage || wanted == page ? PageUse::kPicture : PageUse::kNone;
}

void ReadPdf(Session& session, std::string_view bytes, std::vector<std::string> missingFonts = {}) {
    const std::unique_ptr<fz_context, void (*)(fz_context*)> owned(
        fz_new_context(&kMemory, nullptr, FZ_STORE_DEFAULT), fz_drop_context);
    fz_context* const context = owned.get();
    if (!context) throw Failure{kFilterNoMemory};
    fz_set_error_callback(context, nullptr, nullptr);
    fz_set_warning_callback(context, NoteWarning, &session);
    fz_disable_icc(context); // colours keep their numbers

    const Held<fz_stream> stream = Hold(context, fz_drop_stream, [&] {
        return fz_open_memory(context, reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size());
    });
    const Held<fz_document> document = Hold(context, fz_drop_document, [&] {
        return &pdf_open_document_with_stream(context, stream.get())->super;
    });
    pdf_document* const pdf = pdf_specifics(context, document.get());
    bool isLocked = false, wasRepaired = false;
    int count = 0;
    Guarded(context, [&] {
        isLocked = fz_needs_password(context, document.get());
        // The file may tell of more pages than it has objects.
        count = std::min(fz_count_pages(context, document.get()), pdf_xref_len(context, pdf));
        wasRepaired = pdf_was_repaired(context, pdf);
    });
    if (isLocked && !IsReadable(session, context, document.get())) throw Failure{kFilterEncrypted};
    if (count < 1) throw Failure{kFilterDamagedFile};
    Writer::CheckPageCount(count);
    if (wasRepaired) session.NoteLoss("the file is damaged, and parts may be missing");

    // Without its map each page is sought from the first one on. With it the library loses some memory.
    constexpr int kManyPages = 1000;
    Held<pdf_document> map(nullptr, {context, pdf_drop_page_tree});
    if (count > kManyPages && !wasRepaired) try {
            map = Hold(context, pdf_drop_page_tree, [&] { return pdf_load_page_tree(context, pdf), pdf; });
        } catch (const PdfError&) {
        } // a page is damaged

    const auto sizes = SizesOfPages(session, context, document.get(), count);
    Point largest; // all pages of the document will have that size
    for (const std::optional<Point>& size : sizes)
        if (size) largest = {std::max(largest.x, size->x), std::max(largest.y, size->y)};
    Writer writer(session);
    Glyphs glyphs(context, writer, std::move(missingFonts));
    for (size_t number = 0; number < sizes.size(); ++number) {
        const Point size = sizes[number].value_or(largest);
        writer.BeginPage(size.x, size.y);
        // What lies beside a page would show on a larger one.
        if (size != largest) writer.PushClip(Path::Of(Box{0, 0, size.x, size.y}));
        const auto all = double(sizes.size());
        glyphs.BeginPage(UseOf(session, int32_t(number) + 1));
        if (sizes[number])
            DrawPage(context, LoadPage(context, document.get(), int(number)).get(), writer, glyphs,
                     double(number) / all, double(number + 1) / all);
        writer.EndPage();
    }
    writer.Finish();
}
} // namespace

void ReadDrawing(Session& session) try {
    if (!IsPostScript(session.Text())) return ReadPdf(session, session.Text());
    const WrittenPdf pdf = PdfOfPostScript(session);
    ReadPdf(session, pdf.bytes, pdf.missingFonts);
} catch (const PdfError&) {
    throw Failure{kFilterDamagedFile};
}

} // namespace filters
