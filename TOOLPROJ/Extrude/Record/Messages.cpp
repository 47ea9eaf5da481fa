#include "TOOLPROJ/Extrude/Record/Messages.h"

#include "Core/API/ObjectMessages.h"
#include "TOOLPROJ/Extrude/Drawing/Render.h"
#include "TOOLPROJ/Extrude/Module.h"
#include "TOOLPROJ/Extrude/Record/ExtrudedObject.h"

#include <cstdio>
#include <utility>

namespace extrude {
namespace {
// What an object had before the host began to resize it.
struct {
    ObjectRef object = kNoObject;
    FixedRect frame{};
} resized;

void Resize(const ResizeObjectParams& params) {
    const bool isKnown = std::exchange(resized.object, kNoObject) == params.object;
    ResizeExtrudedObject(params.object, isKnown ? resized.frame : FrameOf(params.object), *params.bounds);
}

bool HitTestExtrudedObject(ObjectRef object, ZVFixedPoint point) {
    constexpr int32_t kTolerance = 4; // pixels
    Matrix matrix;
    host->GetObjectMatrix(object, &matrix);
    host->InverseTransformPoint(&point, &matrix);
    FixedRect frame = FrameOf(object);
    const Fixed tolerance = host->PixelsToDocumentWidth(kTolerance);
    host->InsetFixedRect(&frame, -tolerance, -tolerance);
    return host->PointInFixedRect(&point, &frame);
}

// A solid may stand a little out of its frame.
void TellDrawnBounds(ObjectBoundsParams& params) {
    FixedRect solid = GetObjectBoundsFromRecord(params.object);
    if (Matrix matrix; host->GetObjectMatrix(params.object, &matrix))
        host->TransformFixedRect(&solid, &matrix);
    host->UnionFixedRect(&params.bounds, &solid, &params.bounds);
}

std::optional<Solid> SolidIn(const ObjectDataParams& params) {
    void* const range = host->LockObjectStreamRange(params.stream, 0, uint32_t(params.size), 1);
    if (!range) return std::nullopt;
    std::optional<Solid> solid = ReadSolid({static_cast<const uint8_t*>(range), size_t(params.size)});
    host->UnlockObjectStreamRange(params.stream, range);
    return solid;
}

bool Read(const ObjectDataParams& params) {
    const std::optional<Solid> solid = SolidIn(params);
    if (!solid || params.object == kNoObject) return false;
    const std::vector<uint8_t> bytes = WriteSolid(*solid);
    if (host->SetObjectPrivateData(params.object, bytes.data(), int32_t(bytes.size())) < 0) return false;
    // The frame that it was saved with may be larger: see CentreFrame.
    if (const FixedRect frame = FrameOf(params.object); frame.left == frame.right)
        FitFrameToSolid(params.object);
    return true;
}

bool Write(const ObjectDataParams& params) {
    const std::span<uint8_t> bytes = BytesOf(params.object);
    return host->WriteObjectStream(params.stream, bytes.data(), uint32_t(bytes.size())) == kNoError;
}

void DrawStored(const ObjectDataParams& params) {
    std::optional<Solid> solid = SolidIn(params);
    if (!solid) return;
    ResetView(solid->header.view, &params.area);
    RenderExtrudedRecord(*solid);
}
} // namespace

int32_t ServeObjectMessage(uint32_t message, void* params) {
    switch (message) {
    case kMsgDrawObjectFrame:
        DrawFramePass(As<DrawObjectParams>(params).bounds);
        break;
    case kMsgDrawObjectFill:
        DrawFillPass(As<DrawObjectParams>(params).object, As<DrawObjectParams>(params).bounds);
        break;
    case kMsgDrawObjectData:
        DrawStored(As<ObjectDataParams>(params));
        break;
    case kMsgPrepareObjectResize:
        resized = {As<ObjectRef>(params), FrameOf(As<ObjectRef>(params))};
        break;
    case kMsgResizeObject:
        Resize(As<ResizeObjectParams>(params));
        break;
    case kMsgHitTestObject:
        if (auto& test = As<HitTestObjectParams>(params); HitTestExtrudedObject(test.object, test.point))
            test.wasAnswered = test.isHit = true;
        break;
    case kMsgGetObjectBounds:
        TellDrawnBounds(As<ObjectBoundsParams>(params));
        return 1;
    case kMsgGetObjectTypeName: {
        auto& type = As<ObjectTypeNameParams>(params);
        std::snprintf(type.name, sizeof type.name, "%s", LoadResString(kTextTypeName).GetResString());
        type.wasAnswered = true;
        break;
    }
    case kMsgWriteObjectData:
        return Write(As<ObjectDataParams>(params));
    case kMsgReadObjectData:
        return Read(As<ObjectDataParams>(params));
    case kMsgSwapObjectBytes:
        SwapExtrudedRecord(BytesOf(As<ObjectRef>(params)));
        break;
    case kMsgSwapObjectData: {
        const auto& stored = As<SwapDataParams>(params);
        SwapExtrudedRecord({static_cast<uint8_t*>(stored.data), size_t(stored.size)});
        return 1;
    }
    }
    return 0;
}
} // namespace extrude
