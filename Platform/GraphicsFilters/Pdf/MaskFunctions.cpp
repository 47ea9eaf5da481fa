#include "Platform/GraphicsFilters/Pdf/MaskFunctions.h"

#if FZ_VERSION_MINOR < 25
#include <cstring>

namespace filters {
namespace {
enum class Effect { kNone, kTurnsRound, kOther };

Effect EffectOf(fz_context* context, pdf_obj* object) {
    constexpr float kSame = 0.01F;
    pdf_function* const function = pdf_load_function(context, object, 1, 1);
    bool isPlain = true, isTurned = true;
    fz_try(context) {
        for (const float from : {0.0F, 0.25F, 0.5F, 0.75F, 1.0F}) {
            float to = 0;
            pdf_eval_function(context, function, &from, 1, &to, 1);
            isPlain = isPlain && std::abs(to - from) < kSame;
            isTurned = isTurned && std::abs(to - (1 - from)) < kSame;
        }
    }
    fz_always(context) {
        pdf_drop_function(context, function);
    }
    fz_catch(context) {
        fz_rethrow(context);
    }
    return isPlain ? Effect::kNone : isTurned ? Effect::kTurnsRound : Effect::kOther;
}

// White, with black drawn through the mask.
pdf_obj* Turned(fz_context* context, pdf_document* document, pdf_obj* mask) {
    constexpr float kFar = 99999;
    constexpr const char* kContent =
        "1 g -99999 -99999 199998 199998 re f /Mask gs 0 g -99999 -99999 199998 199998 re f";
    pdf_obj *resources = nullptr, *form = nullptr, *turned = nullptr;
    fz_buffer* content = nullptr;
    fz_var(resources);
    fz_var(form);
    fz_var(turned);
    fz_var(content);
    fz_try(context) {
        resources = pdf_new_dict(context, document, 1);
        pdf_obj* const settings = pdf_dict_put_dict(context, resources, PDF_NAME(ExtGState), 1);
        pdf_dict_putp(context, settings, "Mask/SMask", mask);
        content = fz_new_buffer_from_copied_data(context, reinterpret_cast<const uint8_t*>(kContent),
                                                 std::strlen(kContent));
        form =
            pdf_new_xobject(context, document, {-kFar, -kFar, kFar, kFar}, fz_identity, resources, content);
        pdf_obj* const group = pdf_dict_put_dict(context, form, PDF_NAME(Group), 2);
        pdf_dict_put(context, group, PDF_NAME(S), PDF_NAME(Transparency));
        pdf_dict_put(context, group, PDF_NAME(CS), PDF_NAME(DeviceGray));
        turned = pdf_new_dict(context, document, 2);
        pdf_dict_put(context, turned, PDF_NAME(S), PDF_NAME(Luminosity));
        pdf_dict_put(context, turned, PDF_NAME(G), form);
    }
    fz_always(context) {
        fz_drop_buffer(context, content);
        pdf_drop_obj(context, form);
        pdf_drop_obj(context, resources);
    }
    fz_catch(context) {
        pdf_drop_obj(context, turned);
        fz_rethrow(context);
    }
    return turned;
}
} // namespace

void ReplaceMaskFunction(Session& session, fz_context* context, pdf_document* document, pdf_obj* settings) {
    pdf_obj* const mask = pdf_dict_get(context, settings, PDF_NAME(SMask));
    pdf_obj* const function = pdf_dict_get(context, mask, PDF_NAME(TR));
    if (!pdf_is_dict(context, function)) return;
    const Effect effect = EffectOf(context, function);
    if (effect == Effect::kOther) return NoteLossWithin(session, "some masks let through more or less");
    pdf_obj* const plain = pdf_copy_dict(context, mask);
    fz_try(context) {
        pdf_dict_del(context, plain, PDF_NAME(TR));
        if (effect == Effect::kNone)
            pdf_dict_put(context, settings, PDF_NAME(SMask), plain);
        else
            pdf_dict_put_drop(context, settings, PDF_NAME(SMask), Turned(context, document, plain));
    }
    fz_always(context) {
        pdf_drop_obj(context, plain);
    }
    fz_catch(context) {
        fz_rethrow(context);
    }
}

} // namespace filters
#endif
