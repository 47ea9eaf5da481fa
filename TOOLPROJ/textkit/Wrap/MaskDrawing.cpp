// The host draws an object while procedures of ours turn all that can be seen of it into set pixels.
#include "Core/API/Drawing.h"
#include "Core/API/ObjectMessages.h"
#include "Platform/Windows/Gdi.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/textkit/Wrap/Shape.h"
#include "TOOLPROJ/textkit/Wrap/Wrap.h"

#include <algorithm>
#include <functional>

namespace textkit {

namespace {

constexpr int16_t kMaskDrawing = 3; // for SetOverlayDrawing

// What the procedures need while an object is drawn.
struct MaskTarget {
    Mask mask;
    Matrix toText;
    ViewDrawProcs hosts;
    ObjectDrawProcs hostsForObjects;
};
const MaskTarget* target = nullptr;

ViewRecord& View() {
    return *hostGlobals->currentView;
}

// White sets the pixels of a mask port.
void UseMaskInk() {
    ColorSpec& white = hostGlobals->whiteColorSpec;
    target->hosts.SetViewFill(kFillColor, &white, sizeof white, nullptr);
    target->hosts.SetViewPen(kFillColor, &white, sizeof white, nullptr);
}

int32_t MaskInkProc(uint32_t, const void*, int32_t, const char*) {
    UseMaskInk();
    return 0;
}

void MaskAttributeProc(AttributeRef) {
    UseMaskInk();
}

int32_t MaskViewProc(ObjectRef object, ObjectDrawState* state) {
    target->hostsForObjects.BeginObjectDrawing(object, state);
    ViewSettings& settings = *View().settings;
    Matrix matrix = target->toText;
    if (settings.hasMatrix) host->ConcatMatrix(&matrix, &settings.matrix);
    settings.matrix = matrix;
    settings.hasMatrix = 1;
    return kDrawFrameAndFill;
}

const uint8_t* PixelOf(const PSPixelMap& map, int y, int x) {
    return map.baseAddr + ptrdiff_t(y) * map.rowBytes + ptrdiff_t(x) * map.colBytes;
}

bool IsWhite(const PSPixelMap& image, int y, int x, const uint8_t* colorTable) {
    constexpr int kTableSize = 256;
    const uint8_t* const pixel = PixelOf(image, y, x);
    if (image.imageMode == kBitmapMode) return !(PixelOf(image, y, 0)[x / 8] & 0x80 >> x % 8);
    if (image.imageMode == kIndexedMode && colorTable)
        return (colorTable[*pixel] & colorTable[kTableSize + *pixel] & colorTable[2 * kTableSize + *pixel]) ==
               255;
    const int channels = image.imageMode == kCmykMode ? 4 : image.imageMode == kRgbMode ? 3 : 1;
    for (int i = 0; i < channels; i++)
        if (pixel[ptrdiff_t(i) * image.planeBytes] != 255) return false;
    return true;
}

// Text may run over what is white in a picture, and over what its mask or its clip leaves out.
int32_t MaskImageProc(const PSPixelMap* image, const PixelRect*, int32_t top, int32_t left,
                      const uint8_t* colorTable, const PSPixelMap* cover, int16_t) {
    const int32_t mode = image->imageMode;
    if (!cover && (mode == kHslMode || mode == kHsbMode || mode > kLabMode)) return 0;
    GdiFlush();
    const Mask& mask = target->mask;
    const int height = std::min(image->bounds.bottom - image->bounds.top, mask.Height() - top);
    const int width = std::min(image->bounds.right - image->bounds.left, mask.Width() - left);
    const HDC context = View().settings->context;
    RECT box;
    const bool isClipped = GetClipBox(context, &box) != SIMPLEREGION;
    for (int y = std::max(-top, 0); y < height; y++)
        for (int x = std::max(-left, 0); x < width; x++)
            if ((cover ? *PixelOf(*cover, y, x) != 0 : !IsWhite(*image, y, x, colorTable)) &&
                !(isClipped && GetPixel(context, left + x, top + y) == CLR_INVALID))
                mask.Set(top + y, left + x, true);
    return 0;
}

void DrawFrameShape(ObjectRef text, const FixedRect& bounds) {
    constexpr int16_t kRounded = 2, kOval = 3, kDiamond = 4;
    constexpr Fixed kCorner = 15 * kFixedOne;
    const ViewDrawProcs& procs = *View().drawProcs;
    ZVFixedPoint middle;
    host->GetRectCenter(&bounds, &middle);
    const ZVFixedPoint diamond[] = {{middle.v, bounds.left},
                                    {bounds.top, middle.h},
                                    {middle.v, bounds.right},
                                    {bounds.bottom, middle.h},
                                    {middle.v, bounds.left}};
    int16_t shape = 0;
    host->GetTextWrapInfo(text, &shape);
    if (shape == kRounded)
        procs.DrawViewRoundRect(kDrawFrameAndFill, &bounds, kCorner, kCorner);
    else if (shape == kOval)
        procs.DrawViewOval(kDrawFrameAndFill, &bounds);
    else if (shape == kDiamond)
        procs.DrawViewPolygon(kDrawFrameAndFill, diamond, std::size(diamond));
    else
        procs.DrawViewRect(kDrawFrameAndFill, &bounds);
}

// A text with a fill or an outline is in the way as a box, another with its letters.
void DrawTextObject(ObjectRef text, bool isSingle, ObjectDrawState& state) {
    const ObjectHeader header = *host->GetObjectHeader(text);
    const bool hasBox = host->IsAttributeVisible(header.fill) ||
                        (host->IsAttributeVisible(header.pen) && host->GetLineStyleKind(header.lineStyle));
    if (isSingle)
        DrawFrameShape(text, header.localBounds);
    else if (hasBox)
        View().drawProcs->DrawViewRect(kDrawFrameAndFill, &header.localBounds);
    else
        host->DrawTextCharacters(&state, text, kDrawFill);
}

void TellOwner(ObjectRef object, uint32_t message) {
    WrapBoundsParams params{object, {}, 0};
    if (const int16_t owner = host->FindToolIndex(OwnerCode(host->GetObjectInfo(object, kInfoOwner)));
        owner != -1)
        host->CallTool(owner, nullptr, message, &params);
}

bool IsClipped(ObjectRef object) {
    return host->GetClipPathObject(object) != kNoObject;
}

bool IsWithinClip(ObjectRef object) {
    while (object != kNoObject && !IsClipped(object)) object = host->GetEnclosingGroup(object);
    return object != kNoObject;
}

void DrawAlone(ObjectRef text, ObjectRef object, const Mask& mask, bool isSingle) {
    ViewDrawProcs& procs = *host->GetDrawingProcs();
    ObjectDrawProcs& objectProcs = *host->GetViewProcs();
    MaskTarget drawing{mask, {}, procs, objectProcs};
    host->GetObjectMatrix(text, &drawing.toText);
    host->InvertMatrix(&drawing.toText);
    const ReplacedValue current(target, &drawing);
    const ReplacedValue hostsProcs(procs, procs);
    procs.SetViewFill = procs.SetViewPen = MaskInkProc;
    procs.SetDrawFill = procs.SetDrawPen = MaskAttributeProc;
    procs.PrepareViewFill = procs.PrepareViewPen = [](const ViewInk*) { return 1; };
    procs.NeedsTextShapes = [](const char*, int32_t) { return 1; };
    procs.DrawViewImage = MaskImageProc;
    const ReplacedProcedure begins(objectProcs.BeginObjectDrawing, MaskViewProc);
    procs.ResetViewDrawing();
    host->SetOverlayDrawing(kMaskDrawing);

    const bool isText = IsText(object);
    if (!isText) TellOwner(object, kMsgWrapDrawBegin);
    if (IsWithinClip(object)) {
        host->DrawObject(object);
    } else {
        ObjectDrawState state;
        const int32_t parts = objectProcs.BeginObjectDrawing(object, &state);
        isText ? DrawTextObject(object, isSingle, state) : host->DrawObjectWithFlags(parts, object);
        objectProcs.EndObjectDrawing(parts, object, &state);
    }
    if (!isText) TellOwner(object, kMsgWrapDrawEnd);
    GdiFlush();
}

} // namespace

void DrawObjectIntoMask(ObjectRef text, ObjectRef object, const MaskBitMap& map, bool isSingle) {
    if (host->GetObjectKind(object) == kObjKindGroup &&
        (!IsClipped(object) || std::ranges::count(MembersOf(object), text))) {
        for (const ObjectRef member : MembersOf(object))
            if (member != text) DrawObjectIntoMask(text, member, map, isSingle);
        return;
    }
    const Mask mask(map);
    std::optional<StandoffRecord> standoffs = ReadStandoffs(object);
    if (!standoffs) standoffs = ReadStandoffs(host->GetOutermostGroup(object));
    if (!standoffs || !(standoffs->top || standoffs->bottom || standoffs->left || standoffs->right))
        return DrawAlone(text, object, mask, isSingle);

    const std::vector<uint8_t> others(map.base, map.base + mask.Size());
    std::fill_n(map.base, mask.Size(), 0);
    DrawAlone(text, object, mask, isSingle);
    DilateByStandoffs(mask, *standoffs);
    std::transform(others.begin(), others.end(), map.base, map.base, std::bit_or<uint8_t>());
}

} // namespace textkit
