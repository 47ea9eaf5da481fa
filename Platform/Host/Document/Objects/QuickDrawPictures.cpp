// Objects that hold pictures of another system.
#include "Core/API/ObjectDrawing.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Parts.h"
#include "Platform/Host/Document/Objects/Table.h"

#include <algorithm>

namespace {
// A picture of version 2 begins with its size, its frame in whole points, and these four bytes.
constexpr uint8_t kVersion2[4] = {0x00, 0x11, 0x02, 0xFF};
constexpr int32_t kPictureHeader = 10;

ObjectRef NewPictureObject(const void* picture, int32_t size) {
    const auto* const bytes = static_cast<const uint8_t*>(picture);
    if (size < kPictureHeader + 4 || !std::equal(kVersion2, kVersion2 + 4, bytes + kPictureHeader))
        return kNoObject;
    const auto side = [&](int index) {
        return Fixed(int16_t(bytes[2 + index * 2] << 8 | bytes[3 + index * 2])) * kFixedOne;
    };
    Object* object = MakeNewObject(kObjKindPicture);
    if (!object) return kNoObject;
    if (!StoreData(*object, picture, size)) {
        FreeObject(*object);
        return kNoObject;
    }
    SetFrame(*object, {side(0), side(1), side(2), side(3)});
    const ObjectRef reference = object->reference;
    InsertObject(reference);
    return reference;
}
} // namespace

void BuildPictures(ObjectDrawingProcs& procs) {
    procs.NewPictureObject = NewPictureObject;
}
