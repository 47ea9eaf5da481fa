// The suites of paint objects and of what makes objects transparent.
#include "Platform/Host/Document/Images/PaintObjects.h"

#include "Core/API/HostServices.h"
#include "Core/API/PaintObjects.h"
#include "Platform/Host/Document/Images/ImageStorage.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Images/LinkedPictures.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/Tools/Suites.h"

#include <algorithm>

namespace {
ImageRef Duplicate(ImageRef image) {
    ImageRef copy;
    if (image) DuplicateImageDoc(image, &copy);
    return copy;
}

Status NewPaintObjectWithImage(const FixedRect* bounds, ImageRef image, ObjectRef* object) {
    *object = NewObject();
    if (*object == kNoObject) return kOutOfMemory;
    Status status = SetObjectKind(kObjKindTool, *object);
    if (status == kNoError) {
        SetObjectInfo(*object, int32_t(kOwnerPaint), kInfoOwner);
        SetObjectFrame(*object, bounds);
        FindObject(*object)->contents = std::make_unique<PaintContents>();
        status = InsertObject(*object) < 0 ? Status(-1) : kNoError;
    }
    if (status == kNoError) {
        // Not before, since a failure leaves it to the caller.
        PaintContentsOf(*object)->image = HeldImage(image);
        InvalidateObject(*object, false);
        return kNoError;
    }
    DisposeObject(*object);
    *object = kNoObject;
    return status;
}

ImageRef GetPaintObjectImage(ObjectRef object) {
    const PaintContents* contents = PaintContentsOf(object);
    if (!contents) return {};
    return IsMenuUpdating() ? contents->image : WholeImageOf(*contents); // a menu takes nothing along
}

Status SetObjectTransparencyMask(ObjectRef object, ImageRef mask) {
    PaintContents* contents = PaintContentsOf(object);
    if (!contents) return kBadParameter;
    if (!(contents->mask == mask)) contents->mask = HeldImage(mask);
    InvalidateObject(object, false);
    return kNoError;
}

ImageRef GetObjectTransparencyMask(ObjectRef object) {
    const PaintContents* contents = PaintContentsOf(object);
    return contents ? contents->mask : ImageRef();
}

template <class Change> Status ChangeTransparency(ObjectRef reference, Change change) {
    Object* object = FindObject(reference);
    if (!object) return kBadParameter;
    change(ExtrasOf(*object).transparency);
    InvalidateObject(reference, false);
    return kNoError;
}

Status SetObjectOpacity(ObjectRef object, int32_t opacity) {
    return ChangeTransparency(object, [=](ObjectTransparency& transparency) {
        transparency.opacity = uint8_t(std::clamp(opacity, 1, 255));
    });
}

Status SetObjectBlendMode(ObjectRef object, int32_t mode) {
    return ChangeTransparency(
        object, [=](ObjectTransparency& transparency) { transparency.transferMode = int16_t(mode); });
}

void WriteContents(const Object& object, ObjectWriter& writer) {
    const auto* contents = static_cast<const PaintContents*>(object.contents.get());
    for (const ImageRef image :
         {contents ? contents->image : ImageRef(), contents ? contents->mask : ImageRef()}) {
        writer.Value(bool(image));
        if (image) WriteImage(image, writer);
    }
    const ProxySource none, &proxy = contents ? contents->proxy : none;
    writer.Text(proxy.path);
    for (const int32_t value :
         {proxy.fileNumber, proxy.fileCount, proxy.height, proxy.width, int32_t(proxy.depth),
          int32_t(proxy.channelCount), proxy.resolution, int32_t(proxy.fileKind), int32_t(proxy.linked)})
        writer.Value(value);
}

bool ReadContents(Object& object, ObjectReader& reader) {
    auto contents = std::make_unique<PaintContents>();
    for (HeldImage* image : {&contents->image, &contents->mask})
        if (reader.Value<uint8_t>()) *image = HeldImage(ReadImage(reader));
    ProxySource& proxy = contents->proxy;
    proxy.path = reader.Text();
    proxy.fileNumber = reader.Value<int32_t>();
    proxy.fileCount = reader.Value<int32_t>();
    proxy.height = reader.Value<int32_t>();
    proxy.width = reader.Value<int32_t>();
    proxy.depth = int16_t(reader.Value<int32_t>());
    proxy.channelCount = int16_t(reader.Value<int32_t>());
    proxy.resolution = reader.Value<Fixed>();
    proxy.fileKind = OwnerCode(reader.Value<int32_t>());
    proxy.linked = reader.Value<int32_t>() != 0;
    object.contents = std::move(contents);
    return reader.IsGood();
}
} // namespace

PaintContents::~PaintContents() {
    const DocumentRef edited = GetPaintEditDocument();
    const ImageRef painted = Painted();
    if (painted && FindPaintDocument(edited) && FindPaintDocument(edited)->info.image == painted)
        ClosePaintDocument(edited);
}

std::unique_ptr<ObjectContents> PaintContents::Copy() const {
    auto copy = std::make_unique<PaintContents>();
    copy->image = HeldImage(Duplicate(image));
    copy->mask = HeldImage(Duplicate(mask));
    copy->proxy = proxy;
    return copy;
}

PaintContents* PaintContentsOf(ObjectRef object) {
    return IsRasterObject(object) ? static_cast<PaintContents*>(FindObject(object)->contents.get()) : nullptr;
}

void BuildPaintObjects() {
    auto& objects = HostSuite<PaintObjectSuite>("KTR ZV Paint Object Suite", 1);
    objects.NewPaintObjectWithImage = NewPaintObjectWithImage;
    objects.IsPaintObject = [](ObjectRef object) { return IsRasterObject(object); };
    objects.GetPaintObjectImage = GetPaintObjectImage;

    auto& transparency = HostSuite<ObjectTransparencySuite>("KTR ZV Object Transparency Suite", 1);
    transparency.SetObjectTransparencyMask = SetObjectTransparencyMask;
    transparency.GetObjectTransparencyMask = GetObjectTransparencyMask;
    transparency.SetObjectOpacity = SetObjectOpacity;
    transparency.SetObjectBlendMode = SetObjectBlendMode;

    StoreContentsOf(kObjKindTool, kOwnerPaint, {WriteContents, ReadContents});
}
