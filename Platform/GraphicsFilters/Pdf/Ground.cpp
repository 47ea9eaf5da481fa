// Some blend modes need the colours below. MuPDF has the page drawn once more for that.
#include "Platform/GraphicsFilters/Pdf/Ground.h"

#include "Platform/GraphicsFilters/Pdf/Contents.h"
#include "Platform/GraphicsFilters/Pdf/Images.h"

namespace filters {
namespace {
// Hands the calls on. MuPDF leaves its procedures by long jumps, so they hold nothing that has a destructor.
struct Copier : fz_device {
    fz_device* to;
    GroundCalls ground;
    size_t calls;
    int hiddenMarks; // open ones, with those within them
    fz_cookie* cookie;

    static Copier& Of(fz_device* device) { return *static_cast<Copier*>(device); }
};

template <auto kHandOn, bool kDraws, class... Arguments>
void Copy(fz_context* context, fz_device* device, Arguments... arguments) {
    Copier& own = Copier::Of(device);
    if (own.calls == own.ground.end) {
        own.cookie->abort = 1;
        return;
    }
    const bool isSeen =
        own.calls++ >= own.ground.first && own.hiddenMarks == 0 && !(IsOnNoPlate(context, arguments) || ...);
    if (!kDraws || isSeen) kHandOn(context, own.to, arguments...);
}

void CopyGroup(fz_context* context, fz_device* device, fz_rect area, fz_colorspace* space, int isIsolated,
               int isKnockout, int blend, float opacity) {
    const Copier& own = Copier::Of(device);
    const bool staysOpen = std::ranges::find(own.ground.openGroups, own.calls) != own.ground.openGroups.end();
    Copy<fz_begin_group, false>(context, device, area, space, isIsolated, isKnockout,
                                staysOpen ? int(FZ_BLEND_NORMAL) : blend,
                                staysOpen ? 1 : OpacityOfGroup(device, opacity));
}

int CopyTile(fz_context* context, fz_device* device, fz_rect area, fz_rect cell, float across, float down,
             fz_matrix matrix, int id) {
    Copy<fz_begin_tile_id, false>(context, device, area, cell, across, down, matrix, id);
    return 0;
}

void BeginMark(fz_context*, fz_device* device, const char*, bool isVisible) {
    if (int& hidden = Copier::Of(device).hiddenMarks; hidden > 0 || !isVisible) ++hidden;
}
void EndMark(fz_context*, fz_device* device) {
    if (int& hidden = Copier::Of(device).hiddenMarks; hidden > 0) --hidden;
}

void SetProcedures(fz_device& device) {
    device.fill_path = Copy<fz_fill_path, true>;
    device.stroke_path = Copy<fz_stroke_path, true>;
    device.clip_path = Copy<fz_clip_path, false>;
    device.clip_stroke_path = Copy<fz_clip_stroke_path, false>;
    device.fill_text = Copy<fz_fill_text, true>;
    device.stroke_text = Copy<fz_stroke_text, true>;
    device.clip_text = Copy<fz_clip_text, false>;
    device.clip_stroke_text = Copy<fz_clip_stroke_text, false>;
    device.fill_shade = Copy<fz_fill_shade, true>;
    device.fill_image = Copy<DrawImage, true>;
    device.fill_image_mask = Copy<fz_fill_image_mask, true>;
    device.clip_image_mask = Copy<fz_clip_image_mask, false>;
    device.pop_clip = Copy<fz_pop_clip, false>;
    device.begin_mask = Copy<fz_begin_mask, false>;
    device.end_mask = Copy<fz_end_mask_tr, false>;
    device.begin_group = CopyGroup;
    device.end_group = Copy<fz_end_group, false>;
    device.begin_tile = CopyTile;
    device.end_tile = Copy<fz_end_tile, false>;
}

} // namespace

void RecordGround(Session& session, fz_context* context, pdf_page* page, const fz_matrix& matrix,
                  const GroundCalls& calls, const std::function<void(fz_device*)>& draw,
                  const Recording& to) {
    const Held<fz_device> device =
        Hold(context, fz_drop_device, [&] { return fz_new_device_of_size(context, sizeof(Copier)); });
    fz_cookie cookie{};
    Copier& copier = Copier::Of(device.get());
    copier.to = to.Device();
    copier.ground = calls;
    copier.cookie = &cookie;
    SetProcedures(copier);
    RunPage(session, context, page, device.get(), matrix, {BeginMark, EndMark}, &cookie);
    Guarded(context, [&] {
        draw(to.Device());
        EndAllThatIsOpen(context, to.Device());
    });
    to.Finish();
}

void DrawOnPaper(fz_context* context, fz_device* onto, const Recording& page) {
    constexpr double kFar = 1 << 16;
    FillRectangle(context, onto, {-kFar, -kFar, kFar, kFar}, 1);
    fz_begin_group(context, onto, fz_infinite_rect, nullptr, 1, 0, FZ_BLEND_NORMAL, 1);
    page.Play(onto);
    fz_end_group(context, onto);
}

} // namespace filters
