// MuPDF tells a device of layers by their names alone, of tags alike, and of pictures on layers not at all.
// So its interpreter's operators for these are wrapped here. They are left by long jumps, and hold nothing
// that has a destructor.
#include "Platform/GraphicsFilters/Pdf/Contents.h"

#include "Platform/GraphicsFilters/Pdf/ContentStream.h"
#include "Platform/GraphicsFilters/Pdf/Images.h"
#include "Platform/GraphicsFilters/Pdf/MaskFunctions.h"

#include <cstring>

namespace filters {
namespace {
constexpr const char *kUsage = "View", *kUnreadablePictures = "pictures that can't be decoded are left out";

// The contents that the page's processor will run. What letters draw, and comments, has others.
struct Next {
    pdf_obj* form = nullptr; // or the page's own
    pdf_obj *mask = nullptr, *fill = nullptr, *stroke = nullptr;

    bool Has(const pdf_obj* contents) const {
        return contents == form || contents == mask || contents == fill || contents == stroke;
    }
};

struct Contents {
    Session& session;
    pdf_document* document;
    fz_device* device;
    MarkCalls marks;
    fz_cookie* cookie;
    pdf_processor* processor;
    pdf_processor plain;
    pdf_obj* resources = nullptr; // of what is being run
    int marksInLayer = 0;         // open ones, with that of the layer
    int depth = 0;                // of contents within others
    int openStates = 0;           // of the contents that are being run
    int statesToPass = 0;         // that are open already

    Next next{};
    fz_stream* opened = nullptr; // of contents that are run here

    static Contents& Of(fz_context* context) { return *static_cast<Contents*>(fz_user_context(context)); }

    // A group of layers has the name of its first one.
    void Begin(fz_context* context, pdf_obj* layer) const {
        if (!layer) return marks.begin(context, device, nullptr, true);
        pdf_obj* named = layer;
        if (pdf_obj* const group = pdf_dict_get(context, layer, PDF_NAME(OCGs)))
            named = pdf_is_array(context, group) ? pdf_array_get(context, group, 0) : group;
        const char* const name = pdf_dict_get_text_string(context, named, PDF_NAME(Name));
        const bool isVisible = !pdf_is_ocg_hidden(context, document, nullptr, kUsage, layer);
        marks.begin(context, device, *name || !isVisible ? name : nullptr, isVisible);
    }

    void Spend(double work) const {
        if (!session.Affords(work)) cookie->abort = 1;
    }
};

// Each takes memory until it ends.
void SaveState(fz_context* context, pdf_processor* processor) {
    constexpr double kWorkForState = 5000;
    Contents& own = Contents::Of(context);
    if (own.statesToPass > 0) return void(--own.statesToPass);
    ++own.openStates;
    own.Spend(kWorkForState);
    own.plain.op_q(context, processor);
}
void RestoreState(fz_context* context, pdf_processor* processor) {
    Contents& own = Contents::Of(context);
    --own.openStates;
    own.plain.op_Q(context, processor);
}

void BeginSettings(fz_context* context, pdf_processor* processor, const char* name, pdf_obj* settings) {
    const Contents& own = Contents::Of(context);
    ReplaceMaskFunction(own.session, context, own.document, settings);
    own.plain.op_gs_begin(context, processor, name, settings);
}
void SetMask(fz_context* context, pdf_processor* processor, pdf_obj* mask, auto... settings) {
    Contents& own = Contents::Of(context);
    own.next.mask = mask;
    own.plain.op_gs_SMask(context, processor, mask, settings...);
}
template <auto kNext, auto kOperator>
void SetPattern(fz_context* context, pdf_processor* processor, const char* name, pdf_pattern* pattern,
                int count, float* colour) {
    Contents& own = Contents::Of(context);
    own.next.*kNext = pattern->contents;
    (own.plain.*kOperator)(context, processor, name, pattern, count, colour);
}

void BeginTag(fz_context* context, pdf_processor*, const char*) {
    Contents& own = Contents::Of(context);
    if (own.marksInLayer > 0) ++own.marksInLayer;
    own.Begin(context, nullptr);
}

// Text waits in the interpreter until its block ends.
void BeginMark(fz_context* context, pdf_processor* processor, const char* tag, pdf_obj*,
               pdf_obj* properties) {
    const bool isLayer = tag && std::strcmp(tag, "OC") == 0;
    Contents& own = Contents::Of(context);
    if (isLayer) processor->op_ET(context, processor);
    if (isLayer || own.marksInLayer > 0) ++own.marksInLayer;
    own.Begin(context, isLayer ? properties : nullptr);
}

void EndMark(fz_context* context, pdf_processor* processor) {
    Contents& own = Contents::Of(context);
    if (own.marksInLayer > 0) {
        processor->op_ET(context, processor);
        --own.marksInLayer;
    }
    own.marks.end(context, own.device);
}

// Few embedded fonts tell of serifs themselves, and MuPDF takes the others for such with them.
void SetFont(fz_context* context, pdf_processor* processor, const char* name, pdf_font_desc* font,
             float size) {
    if (font && font->font && (font->flags & PDF_FD_NONSYMBOLIC))
        fz_font_flags(font->font)->is_serif = (font->flags & PDF_FD_SERIF) != 0;
    Contents::Of(context).plain.op_Tf(context, processor, name, font, size);
}

void DrawForm(fz_context* context, pdf_processor* processor, const char* name, pdf_obj* form,
              auto... resources) {
    Contents& own = Contents::Of(context);
    pdf_obj *const around = own.next.form, *const resourcesAround = own.resources;
    own.next.form = form;
    own.Begin(context, pdf_dict_get(context, form, PDF_NAME(OC)));
    fz_try(context) {
        if (pdf_obj* const ofForm = pdf_xobject_resources(context, form)) own.resources = ofForm;
        own.plain.op_Do_form(context, processor, name, form, resources...);
    }
    fz_always(context) {
        own.next.form = around;
        own.resources = resourcesAround;
        own.marks.end(context, own.device);
    }
    fz_catch(context) {
        fz_rethrow(context);
    }
}

// Of a picture that is cut short the rows that are there, in their place.
template <class Draw>
void DrawRows(fz_context* context, pdf_processor* processor, fz_image* image, Draw draw) {
    constexpr double kWorkForBit = 0.01;
    const Contents& own = Contents::Of(context);
    own.Spend(kWorkForBit * image->w * image->h * image->n * image->bpc);
    if (own.cookie->abort) return;
    const int count = CountRows(context, image);
    if (count == 0) return NoteLossWithin(own.session, kUnreadablePictures);
    if (count == image->h || image->mask) return draw(image);
    NoteLossWithin(own.session, kCutPictures);
    fz_image* const rows = FirstRows(context, image, count);
    const float part = float(rows->h) / float(image->h);
    own.plain.op_cm(context, processor, 1, 0, 0, part, 0, 1 - part);
    fz_try(context) {
        draw(rows);
    }
    fz_always(context) {
        own.plain.op_cm(context, processor, 1, 0, 0, 1 / part, 0, 1 - 1 / part);
        fz_drop_image(context, rows);
    }
    fz_catch(context) {
        fz_rethrow(context);
    }
}

void DrawImage(fz_context* context, pdf_processor* processor, const char* name, fz_image* image) {
    const Contents& own = Contents::Of(context);
    pdf_obj* const objects = pdf_dict_get(context, own.resources, PDF_NAME(XObject));
    own.Begin(context, pdf_dict_get(context, pdf_dict_gets(context, objects, name), PDF_NAME(OC)));
    fz_try(context) {
        DrawRows(context, processor, image,
                 [&](fz_image* rows) { own.plain.op_Do_image(context, processor, name, rows); });
    }
    fz_always(context) {
        own.marks.end(context, own.device);
    }
    fz_catch(context) {
        fz_rethrow(context);
    }
}
void DrawInlineImage(fz_context* context, pdf_processor* processor, fz_image* image, const char* space) {
    DrawRows(context, processor, image,
             [&](fz_image* rows) { Contents::Of(context).plain.op_BI(context, processor, rows, space); });
}

// False when an error ended it that is behind the contents now.
bool RunSome(fz_context* context, pdf_obj* contents, fz_stream* stream) {
    constexpr double kWorkForError = 100'000;
    Contents& own = Contents::Of(context);
    bool isDone = false;
    fz_var(isDone);
    fz_try(context) {
        own.opened = fz_keep_stream(context, stream);
        pdf_process_contents(context, own.processor, own.document, own.resources, contents, own.cookie,
                             nullptr);
        isDone = true;
    }
    fz_catch(context) {
        own.processor->close_processor = own.plain.close_processor; // MuPDF has taken it away
        if (own.cookie->abort || fz_caught(context) == FZ_ERROR_SYSTEM) fz_rethrow(context);
        ++own.cookie->errors;
        own.Spend(kWorkForError * (1 + own.openStates));
    }
    return isDone;
}

// MuPDF gives up contents, and all that lies around them, at the first picture or colour that makes no sense.
void RunToTheEnd(fz_context* context, pdf_obj* contents, pdf_obj* resources, fz_stream* stream) {
    Contents& own = Contents::Of(context);
    const Next next = own.next;
    pdf_obj* const around = own.resources;
    const int openStates = own.openStates;
    own.next = {};
    own.resources = resources;
    own.openStates = 0;
    ++own.depth;
    fz_try(context) {
        while (!RunSome(context, contents, stream)) {
            own.statesToPass = own.openStates;
            ReadOn(stream, own.openStates);
        }
    }
    fz_always(context) {
        own.next = next;
        own.resources = around;
        own.openStates = openStates;
        --own.depth;
    }
    fz_catch(context) {
        fz_rethrow(context);
    }
}

// What comes back is at its end when the page's processor was to run it. Deep down MuPDF does so itself: it
// can guard only so many calls within each other.
[[gnu::noinline]] fz_stream* OpenOrRun(fz_context* context, pdf_obj* contents) {
    constexpr int kDeepest = 4;
    const Contents& own = Contents::Of(context);
    fz_stream* const stream = OpenContents(own.session, context, contents, own.cookie);
    if (!own.next.Has(contents) || own.depth > kDeepest) return stream;
    pdf_obj* const resources = pdf_dict_get(context, contents, PDF_NAME(Resources));
    fz_try(context) {
        RunToTheEnd(context, contents, resources ? resources : own.resources, stream);
    }
    fz_catch(context) {
        fz_drop_stream(context, stream);
        fz_rethrow(context);
    }
    return stream;
}
} // namespace

// MuPDF opens all contents by this function: those of pages, forms and patterns. It offers no other way to
// come between, and some kilobytes can unpack to gigabytes. So this one takes the place of MuPDF's own.
extern "C" [[gnu::visibility("default")]] fz_stream*
pdf_open_contents_stream(fz_context* context, pdf_document*, pdf_obj* contents) {
    if (!fz_user_context(context)) return JoinedContents(context, contents); // for letters behind the page
    if (fz_stream*& opened = Contents::Of(context).opened) return std::exchange(opened, nullptr);
    return OpenOrRun(context, contents);
}

void RunPage(Session& session, fz_context* context, pdf_page* page, fz_device* device,
             const fz_matrix& matrix, const MarkCalls& marks, fz_cookie* cookie) {
    fz_rect bounds;
    fz_matrix ofPage;
    Guarded(context, [&] { pdf_page_transform(context, page, &bounds, &ofPage); });
    const Held<fz_default_colorspaces> colours = Hold(context, fz_drop_default_colorspaces, [&] {
        return pdf_load_default_colorspaces(context, page->doc, page);
    });
    const Held<pdf_processor> processor = Hold(context, pdf_drop_processor, [&] {
        return pdf_new_run_processor(context, page->doc, device, fz_concat(ofPage, matrix), -1, nullptr,
                                     nullptr, colours.get(), cookie);
    });
    Contents contents{session, page->doc, device, marks, cookie, processor.get(), *processor};
    processor->op_q = SaveState;
    processor->op_Q = RestoreState;
    processor->op_gs_begin = BeginSettings;
    processor->op_gs_SMask = SetMask;
    processor->op_sc_pattern = SetPattern<&Next::fill, &pdf_processor::op_sc_pattern>;
    processor->op_SC_pattern = SetPattern<&Next::stroke, &pdf_processor::op_SC_pattern>;
    processor->op_BMC = BeginTag;
    processor->op_BDC = BeginMark;
    processor->op_EMC = EndMark;
    processor->op_Tf = SetFont;
    processor->op_Do_form = DrawForm;
    processor->op_Do_image = DrawImage;
    processor->op_BI = DrawInlineImage;
    // A page may be drawn once more while it is being drawn.
    void* const around = fz_user_context(context);
    const auto putBack = [around](fz_context* own) { fz_set_user_context(own, around); };
    const std::unique_ptr<fz_context, decltype(putBack)> puttingBack(context, putBack);
    fz_set_user_context(context, &contents);

    const auto attempt = [&](auto call) {
        try {
            Guarded(context, call);
        } catch (const PdfError&) {
            ++cookie->errors;
        }
    };
    // What fails takes nothing else along, and leaves nothing open.
    const auto run = [&](auto part) {
        if (cookie->abort) return;
        attempt(part);
        attempt([&] { EndAllThatIsOpen(context, device); });
    };
    if (pdf_obj* const ofPage = pdf_page_contents(context, page)) {
        const Held<fz_stream> stream =
            Hold(context, fz_drop_stream, [&] { return OpenContents(session, context, ofPage, cookie); });
        run([&] {
            RunToTheEnd(context, ofPage, pdf_page_resources(context, page), stream.get());
            pdf_close_processor(context, processor.get());
        });
    }
    for (pdf_annot* each = pdf_first_annot(context, page); each; each = pdf_next_annot(context, each))
        run([&] { pdf_run_annot(context, each, device, matrix, cookie); });
    for (pdf_annot* each = pdf_first_widget(context, page); each; each = pdf_next_widget(context, each))
        run([&] { pdf_run_annot(context, each, device, matrix, cookie); });
    session.Spend(0);
}

} // namespace filters
