// MuPDF tells a device of layers by their names alone, of tags alike, and of pictures on layers not at all.
// So its interpreter's operators for these are wrapped here. They are left by long jumps, and hold nothing
// that has a destructor.
#include "Platform/GraphicsFilters/Pdf/Contents.h"

#include <cstdio>
#include <cstring>

namespace filters {
namespace {
constexpr const char* kUsage = "View";

struct Contents {
    Session& session;
    pdf_document* document;
    fz_device* device;
    MarkCalls marks;
    fz_cookie* cookie;
    pdf_obj* resources; // of what is being run
    pdf_processor plain;
    pdf_obj* ofPage = nullptr;
    int openStates = 0, statesToTell = 0;
    bool isTurned = false; // the mask that is being set
    pdf_obj* mask = nullptr;
    fz_stream* rest = nullptr; // of the page, behind what has failed
    int marksInLayer = 0; // open ones, with that of the layer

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
};

// Each takes memory until it ends.
void SaveState(fz_context* context, pdf_processor* processor) {
    constexpr double kWorkForState = 5000;
    Contents& own = Contents::Of(context);
    if (own.statesToTell > 0) {
        --own.statesToTell;
        return;
    }
    ++own.openStates;
    if (!own.session.Affords(kWorkForState)) own.cookie->abort = 1;
    own.plain.op_q(context, processor);
}

void RestoreState(fz_context* context, pdf_processor* processor) {
    Contents& own = Contents::Of(context);
    --own.openStates;
    own.plain.op_Q(context, processor);
}

// 1.21 ignores the function that turns a mask round, as office programs write it.
void BeginSettings(fz_context* context, pdf_processor* processor, const char* name, pdf_obj* settings) {
    Contents& own = Contents::Of(context);
    pdf_obj* const function = pdf_dict_getp(context, settings, "SMask/TR");
    own.isTurned = false;
    own.mask = pdf_dict_get(context, settings, PDF_NAME(SMask));
    if (pdf_is_dict(context, function)) {
        pdf_function* const loaded = pdf_load_function(context, function, 1, 1);
        float from = 0, to = 1, first = 0, last = 0;
        pdf_eval_function(context, loaded, &from, 1, &first, 1);
        pdf_eval_function(context, loaded, &to, 1, &last, 1);
        pdf_drop_function(context, loaded);
        own.isTurned = first > 0.99F && last < 0.01F;
    }
    own.plain.op_gs_begin(context, processor, name, settings);
}
// White, with black drawn through the mask.
void SetMask(fz_context* context, pdf_processor* processor, pdf_obj* mask, pdf_obj* around, float* ground, int isLuminosity) {
    Contents& own = Contents::Of(context);
    if (!own.isTurned || !mask) return own.plain.op_gs_SMask(context, processor, mask, around, ground, isLuminosity);
    pdf_document* const document = own.document;
    pdf_obj* const plain = pdf_copy_dict(context, own.mask);
    pdf_dict_del(context, plain, PDF_NAME(TR));
    pdf_obj* const resources = pdf_new_dict(context, document, 1);
    pdf_obj* const setting = pdf_dict_put_dict(context, pdf_dict_put_dict(context, resources, PDF_NAME(ExtGState), 1), PDF_NAME(S), 1);
    pdf_dict_put_drop(context, setting, PDF_NAME(SMask), plain);
    fz_buffer* const buffer = fz_new_buffer(context, 64);
    fz_append_string(context, buffer, "1 g -32000 -32000 64000 64000 re f /S gs 0 g -32000 -32000 64000 64000 re f");
    pdf_obj* const turned = pdf_new_xobject(context, document, {-32000, -32000, 32000, 32000}, fz_identity, resources, buffer);
    pdf_obj* const group = pdf_dict_put_dict(context, turned, PDF_NAME(Group), 3);
    pdf_dict_put(context, group, PDF_NAME(S), PDF_NAME(Transparency));
    pdf_dict_put(context, group, PDF_NAME(CS), PDF_NAME(DeviceGray));
    own.plain.op_gs_SMask(context, processor, turned, around, ground, 1);
    pdf_drop_obj(context, turned);
    pdf_drop_obj(context, resources);
    fz_drop_buffer(context, buffer);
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

// MuPDF 1.21 also tells the resources around the form.
void DrawForm(fz_context* context, pdf_processor* processor, const char* name, pdf_obj* form,
              auto... resources) {
    Contents& own = Contents::Of(context);
    pdf_obj* const around = own.resources;
    const int openStates = own.openStates;
    own.Begin(context, pdf_dict_get(context, form, PDF_NAME(OC)));
    fz_try(context) {
        pdf_obj* const ofForm = pdf_xobject_resources(context, form);
        if (ofForm) own.resources = ofForm;
        own.plain.op_Do_form(context, processor, name, form, resources...);
    }
    fz_always(context) {
        own.resources = around;
        own.openStates = openStates;
        own.marks.end(context, own.device);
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
        own.plain.op_Do_image(context, processor, name, image);
    }
    fz_always(context) {
        own.marks.end(context, own.device);
    }
    fz_catch(context) {
        fz_rethrow(context);
    }
}

// Hands on what another stream reads, as long as the session affords it.
int ReadNext(fz_context* context, fz_stream* stream, size_t most) {
    constexpr double kWorkForByte = 16;
    const Contents& own = Contents::Of(context);
    fz_stream* const from = static_cast<fz_stream*>(stream->state);
    const size_t count = fz_available(context, from, most);
    if (!own.session.Affords(kWorkForByte * double(count))) own.cookie->abort = 1;
    if (count == 0 || own.cookie->abort) return EOF;
    stream->rp = std::exchange(from->rp, from->wp);
    stream->wp = from->wp;
    stream->pos += int64_t(count);
    return *stream->rp++;
}
} // namespace

// MuPDF opens all contents by this function: those of pages, forms and patterns. It offers no other way to
// come between, and some kilobytes can unpack to gigabytes. So this one takes the place of MuPDF's own.
extern "C" [[gnu::visibility("default")]] fz_stream*
pdf_open_contents_stream(fz_context* context, pdf_document*, pdf_obj* contents) {
    constexpr double kWorkForStream = 10'000;
    if (fz_user_context(context)) {
        Contents& own = Contents::Of(context);
        if (own.rest && contents == own.ofPage) {
            own.statesToTell = own.openStates;
            fz_buffer* const states = fz_new_buffer(context, 16);
            for (int i = 0; i < own.openStates; ++i) fz_append_string(context, states, "q ");
            fz_stream* const both = fz_open_concat(context, 2, true);
            fz_concat_push_drop(context, both, fz_open_buffer(context, states));
            fz_concat_push_drop(context, both, fz_keep_stream(context, own.rest));
            fz_drop_buffer(context, states);
            return both;
        }
    }
    const bool isInParts = pdf_is_array(context, contents);
    const int count = isInParts ? pdf_array_len(context, contents) : 1;
    fz_stream* const whole = fz_open_concat(context, count, true);
    for (int i = 0; i < count; ++i) {
        fz_try(context) {
            pdf_obj* const part = isInParts ? pdf_array_get(context, contents, i) : contents;
            fz_concat_push_drop(context, whole, pdf_open_stream(context, part));
        }
        fz_catch(context) {} // a damaged part is left out
    }
    if (!fz_user_context(context)) return whole;
    Contents::Of(context).session.Affords(kWorkForStream);
    fz_stream* const made = fz_new_stream(context, whole, ReadNext, [](fz_context* own, void* state) {
        fz_drop_stream(own, static_cast<fz_stream*>(state));
    });
    Contents& own = Contents::Of(context);
    if (!own.rest && contents == own.ofPage) own.rest = fz_keep_stream(context, made);
    return made;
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
    Contents contents{session, page->doc, device, marks, cookie, nullptr, *processor};
    processor->op_q = SaveState;
    processor->op_Q = RestoreState;
    processor->op_gs_begin = BeginSettings;
    processor->op_gs_SMask = SetMask;
    processor->op_BMC = BeginTag;
    processor->op_BDC = BeginMark;
    processor->op_EMC = EndMark;
    processor->op_Tf = SetFont;
    processor->op_Do_form = DrawForm;
    processor->op_Do_image = DrawImage;
    // A page may be drawn once more while it is being drawn.
    void* const around = fz_user_context(context);
    const auto putBack = [around](fz_context* own) { fz_set_user_context(own, around); };
    const std::unique_ptr<fz_context, decltype(putBack)> puttingBack(context, putBack);
    fz_set_user_context(context, &contents);
    const auto tryOut = [&](auto call) {
        try {
            Guarded(context, call);
            return true;
        } catch (const PdfError&) {
            ++cookie->errors;
            return cookie->abort != 0;
        }
    };
    for (int faults = 0; faults < 100; ++faults)
        if (tryOut([&] {
                contents.resources = pdf_page_resources(context, page);
                contents.ofPage = pdf_page_contents(context, page);
                pdf_process_contents(context, processor.get(), page->doc, contents.resources, contents.ofPage, cookie, nullptr);
            }))
            break;
    contents.ofPage = nullptr;
    fz_drop_stream(context, contents.rest);
    tryOut([&] { pdf_close_processor(context, processor.get()); });
    tryOut([&] { pdf_run_page_annots_with_usage(context, page, device, matrix, kUsage, cookie); });
    tryOut([&] { pdf_run_page_widgets_with_usage(context, page, device, matrix, kUsage, cookie); });
    session.Spend(0);
}

} // namespace filters
