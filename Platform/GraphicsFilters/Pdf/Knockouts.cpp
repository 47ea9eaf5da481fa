// The page is run once without drawing it, since a group begins long before it is known what lies in it.
#include "Platform/GraphicsFilters/Pdf/Knockouts.h"

#include "Platform/GraphicsFilters/Pdf/Contents.h"

#include <tuple>

namespace filters {
namespace {
struct Group { // also a pattern's cell, or a mask
    size_t callsBefore;
    bool isKnockout;
    int things = 0;             // directly in it
    const void* last = nullptr; // path or text: its outline hides nothing that can be told from it
    bool hides = false;
};

struct Page {
    Session& session;
    fz_cookie cookie{};
    size_t calls = 0;
    std::vector<Group> open = {};
    std::set<size_t> found = {};

    void AddThing(const void* shape, bool isTransparent) {
        if (open.empty()) return;
        Group& group = open.back();
        const bool isOutline = shape && shape == group.last;
        if (!isOutline) ++group.things;
        group.last = shape;
        if (isTransparent && !isOutline) Hide();
    }
    // What is drawn now, in each group that is open.
    void Hide() {
        session.Affords(double(open.size()));
        for (Group& group : open) group.hides |= group.things > 1;
    }
    // The mask of the next thing.
    void AddMask() {
        Hide();
        if (!open.empty()) open.back().hides |= open.back().things > 0;
    }
    void End() {
        if (open.empty()) return;
        if (open.back().isKnockout && open.back().hides) found.insert(open.back().callsBefore);
        open.pop_back();
    }
};

struct Device : fz_device {
    Page* page;
};

const void* ShapeOf(const fz_path* path, auto...) {
    return path;
}
const void* ShapeOf(const fz_text* text, auto...) {
    return text;
}
const void* ShapeOf(auto...) {
    return nullptr;
}

// Nothing may be thrown through MuPDF.
void Note(fz_device* device, auto note) {
    constexpr double kWorkForCall = 1000;
    Page& page = *static_cast<Device*>(device)->page;
    try {
        note(page);
    } catch (const std::bad_alloc&) {
        page.cookie.abort = 1;
    }
    ++page.calls;
    if (!page.session.Affords(kWorkForCall)) page.cookie.abort = 1;
}

// The opacity stands before the settings for colours.
template <class... Arguments> void Draw(fz_context*, fz_device* device, Arguments... arguments) {
    const float opacity = std::get<sizeof...(Arguments) - 2>(std::tuple(arguments...));
    Note(device, [&](Page& page) { page.AddThing(ShapeOf(arguments...), opacity < 1); });
}
template <class... Arguments> void Clip(fz_context*, fz_device* device, Arguments...) {
    Note(device, [](Page&) {});
}
void End(fz_context*, fz_device* device) {
    Note(device, [](Page& page) { page.End(); });
}

void SetProcedures(fz_device& device) {
    device.fill_path = Draw;
    device.stroke_path = Draw;
    device.fill_text = Draw;
    device.stroke_text = Draw;
    device.fill_shade = Draw;
    device.fill_image = Draw;
    device.fill_image_mask = Draw;
    device.clip_path = Clip;
    device.clip_stroke_path = Clip;
    device.clip_text = Clip;
    device.clip_stroke_text = Clip;
    device.pop_clip = Clip;
    device.clip_image_mask = [](fz_context*, fz_device* own, fz_image*, fz_matrix, fz_rect) {
        Note(own, [](Page& page) { page.AddMask(); });
    };
    device.begin_mask = [](fz_context*, fz_device* own, fz_rect, int, fz_colorspace*, const float*,
                           fz_color_params) {
        Note(own, [](Page& page) {
            page.AddMask();
            page.open.push_back({page.calls, false});
        });
    };
    device.begin_group = [](fz_context*, fz_device* own, fz_rect, fz_colorspace*, int, int isKnockout,
                            int blend, float opacity) {
        Note(own, [&](Page& page) {
            page.AddThing(nullptr, opacity < 1 || blend != FZ_BLEND_NORMAL);
            page.open.push_back({page.calls, isKnockout != 0});
        });
    };
    device.begin_tile = [](fz_context*, fz_device* own, fz_rect, fz_rect, float, float, fz_matrix, int) {
        Note(own, [](Page& page) {
            page.AddThing(nullptr, false);
            page.open.push_back({page.calls, false});
        });
        return 0;
    };
    device.end_mask = [](fz_context* context, fz_device* own, auto...) { End(context, own); };
    device.end_group = End;
    device.end_tile = End;
}
} // namespace

std::set<size_t> VisibleKnockouts(Session& session, fz_context* context, pdf_page* page,
                                  const fz_matrix& matrix) {
    const Held<fz_device> device =
        Hold(context, fz_drop_device, [&] { return fz_new_device_of_size(context, sizeof(Device)); });
    Page own{session};
    static_cast<Device*>(device.get())->page = &own;
    SetProcedures(*device);
    RunPage(session, context, page, device.get(), matrix, kNoMarks, &own.cookie);
    return std::move(own.found);
}

} // namespace filters
