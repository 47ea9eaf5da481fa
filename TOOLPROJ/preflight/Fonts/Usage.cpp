#include "TOOLPROJ/preflight/Fonts/Usage.h"

#include "Core/API/Drawing.h"
#include "Platform/Windows/Gdi/NamedFonts.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/preflight/Fonts/Similarity.h"
#include "TOOLPROJ/preflight/Module/Checks.h"

#include <map>
#include <set>
#include <span>
#include <utility>

namespace {
std::set<int16_t> usedFonts; // here, since the drawing procedures take nothing along

int32_t MarkCurrentFont(HDC, int16_t, int16_t, const char*, int32_t, Fixed, int32_t, int32_t) {
    usedFonts.insert(hostGlobals->currentView->settings->font);
    return 0;
}

void MarkTextFonts(ObjectRef object) {
    const ObjectLock lock(object);
    TextObjectInfo info;
    if (!host->GetTextObjectInfo(object, &info)) return;
    for (const TextStyle& style : std::span(info.styles, size_t(info.runs->styleCount)))
        if (style.useCount) usedFonts.insert(style.font);
}

// The object's owner draws it, and nothing is painted. All of it passes here, since a picture isn't made of
// what is transparent.
void MarkDrawnFonts(ObjectRef object) {
    const auto ignore = [](auto...) { return int32_t(0); };
    ViewDrawProcs& procs = *host->GetDrawingProcs();
    const ReplacedProcedure text(procs.DrawTextAtPen, MarkCurrentFont);
    const ReplacedProcedure polygons(procs.DrawViewPolygons, ignore), curves(procs.DrawViewCurves, ignore);
    const ReplacedProcedure scaled(procs.DrawViewImageInRect, ignore);
    const ReplacedProcedure images(procs.DrawViewImage, ignore);
    const ObjectDrawProcs& view = *hostGlobals->currentView->objectProcs;
    view.BeginViewDrawing();
    ObjectDrawState state;
    const int32_t parts = view.BeginObjectDrawing(object, &state);
    host->DrawObjectWithFlags(parts, object);
    view.EndObjectDrawing(parts, object, &state);
    view.EndViewDrawing();
}

void MarkObjectFonts(ObjectRef object) {
    const int16_t kind = host->GetObjectKind(object);
    const auto owner = OwnerCode(host->GetObjectInfo(object, kInfoOwner));
    if (kind == kObjKindText) MarkTextFonts(object);
    if (kind == kObjKindTool && owner != kOwnerPaint && owner != FourCC("QkTm")) MarkDrawnFonts(object);
}

void MarkUsedFonts() {
    TextStyle current;
    host->GetCurrentTextStyle(&current);
    usedFonts = {current.font};
    ForEachPlacedObject(MarkObjectFonts);
}
} // namespace

DocumentFont* FontEntry(int32_t number) {
    const ViewRecord* const view = hostGlobals->currentView;
    return view && view->fontList ? static_cast<DocumentFont*>(host->GetArrayItemPtr(view->fontList, number))
                                  : nullptr;
}

std::vector<MissingFont> CollectMissingFonts() {
    std::vector<int16_t> missing;
    for (int32_t number = 1; const DocumentFont* font = FontEntry(number); ++number)
        if (font->flags & kFontMissing) missing.push_back(int16_t(number));
    if (missing.empty()) return {};
    MarkUsedFonts();
    std::map<std::string, MissingFont> faces;
    for (const int16_t number : missing) {
        if (!usedFonts.contains(number)) continue;
        const DocumentFont& font = *FontEntry(number);
        const std::string name = gdi::FaceOfName(TextOf(font.name, sizeof font.name));
        MissingFont& face = faces.try_emplace(name, MissingFont{{}, name, false}).first->second;
        face.numbers.push_back(number);
        face.isDoubleByte |= bool(font.flags & kFontDoubleByte);
    }
    std::vector<MissingFont> fonts;
    for (auto& [name, face] : faces) fonts.push_back(std::move(face));
    return fonts;
}
