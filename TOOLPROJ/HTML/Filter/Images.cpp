#include "TOOLPROJ/HTML/Filter/Images.h"

#include "Core/API/Drawing.h"
#include "Core/API/WebObjects.h"
#include "TOOLPROJ/HTML/Filter/PageLayout.h"
#include "TOOLPROJ/HTML/Markup/Encoding.h"
#include "TOOLPROJ/kits/exportfilter/Images/ImageFiles.h"
#include "TOOLPROJ/kits/exportfilter/Support/Errors.h"
#include "TOOLPROJ/kits/exportfilter/Support/Texts.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <algorithm>

namespace {
void AddRolloverEvents(CHtmlElement& element, const std::string& name, const ImageOutput::Looks& looks) {
    const auto& [normal, over, down] = looks;
    const auto change = [&](const std::string& source) {
        return Fill("ChangeImage( '%s', '%s' ); return %s;", {name, source, "true"});
    };
    if (!over.empty()) {
        constexpr char kChangeAndLoad[] =
            "ChangeImage( '%s', '%s' ); imgDown = new Image; imgDown.src = '%s'; return %s;";
        element.AddAttribute("onmouseover",
                             down.empty() ? change(over) : Fill(kChangeAndLoad, {name, over, down, "true"}));
        element.AddAttribute("onmouseout", change(normal));
    }
    if (!down.empty()) {
        element.AddAttribute("onmousedown", change(down));
        element.AddAttribute("onmouseup", change(over.empty() ? normal : over));
    }
}

// In lines, from the picture's corner.
std::vector<ZVFixedPoint> FlattenAndPlaceArea(const AreaPath& path, const FixedRect& picture) {
    const OwnedBlock<PointList> flat(host->FlattenPoints(path.data(), int32_t(path.size()), 0, 1.0));
    std::vector<ZVFixedPoint> lines;
    for (int32_t i = 0; flat && i < flat->count; ++i)
        lines.push_back({std::clamp(flat->points[i].v, picture.top, picture.bottom) - picture.top,
                         std::clamp(flat->points[i].h, picture.left, picture.right) - picture.left});
    return lines;
}

template <class Data> bool HasData(ObjectRef object) {
    int32_t size = 0;
    return host->GetObjectDataSize(object, &size) == kNoError && size >= int32_t(sizeof(Data));
}
} // namespace

uint8_t ImageOutput::ChooseImageFormat(DrawPrimitive& image) const {
    const uint8_t format = site.settings.options.iImageFormat;
    return format != kAutomaticFormat ? format : image.CountImageColors() ? kGifFormat : kJpegFormat;
}

bool ImageOutput::WriteNewFile(DrawPrimitive& image) {
    const auto* finished = dynamic_cast<const ImagePrimitive*>(&image);
    const bool isGif = finished || ChooseImageFormat(image) == kGifFormat;
    const std::optional<Site::Resource> resource = site.MakeImageFileName(isGif ? "gif" : "jpg");
    if (!resource) return false;
    const OwnedFileSpec file = FileSpecOfPath(resource->path.c_str());
    if (!file || !(finished ? WriteImageFile(*finished, file.get())
                   : isGif  ? ExportObjectAsGif(image, file.get(), site.settings.gifSettings)
                            : ExportObjectAsJpeg(image, file.get(), site.settings.jpegSettings)))
        return PushError(kErrorCannotWrite, resource->path);
    imageFiles.push_back(resource->url);
    image.SetPrimitiveMode(int32_t(imageFiles.size()));
    image.StorePrimitiveSharedEntry();
    return true;
}

std::string ImageOutput::WriteObjectImageFile(DrawPrimitive& image) {
    hasFailed = hasFailed || (!image.HasPrimitiveSharedEntry() && !WriteNewFile(image));
    return hasFailed ? "" : imageFiles[size_t(image.GetPrimitiveMode() - 1)];
}

void ImageOutput::WriteImageElement(DrawPrimitive& image, Looks looks) {
    const std::string name = MakeUniqueName();
    looks.normal = WriteObjectImageFile(image);
    sheet.OpenBlock(
        {.x = image.left, .y = image.top, .width = image.width, .height = image.height, .flags = kImageCell},
        "ZvObject");
    const bool hasRollover = !looks.over.empty() || !looks.down.empty();
    if (hasRollover) {
        CHtmlElement& anchor = sheet.element.OpenElement("a", kElementOpen, kOnNewLine);
        anchor.AddAttribute("href", "#");
        AddRolloverEvents(anchor, "img" + name, looks);
    }
    CHtmlElement& img = sheet.element.OpenElement("img", kElementEmpty, !sheet.isTable);
    img.AddAttribute(hasRollover ? Keyword("name") : Keyword("id"), "img" + name);
    img.AddAttribute("src", looks.normal);
    img.AddAttribute("alt", "");
    img.AddAttribute("title", "");
    img.AddAttributeInt("width", image.width);
    img.AddAttributeInt("height", image.height);
    img.AddAttributeInt("border", 0);
    sheet.element.CloseUpTo("a", kInLine);
    WriteImageMap(img, image, name, looks);
    sheet.CloseBlock();
}

void ImageOutput::WriteImageMap(CHtmlElement& img, const DrawPrimitive& image, const std::string& name,
                                const Looks& looks) {
    const auto fixed = [](int32_t pixel) { return std::clamp(pixel, -INT16_MAX, INT16_MAX) * kFixedOne; };
    const FixedRect picture{fixed(image.top), fixed(image.left), fixed(image.top + image.height),
                            fixed(image.left + image.width)};
    CHtmlElement* map = nullptr;
    for (const LinkArea& piece : ClipLinkAreasToRect(picture, linkAreas)) {
        const std::optional<AreaShape> shape = AreaCoordinates(FlattenAndPlaceArea(piece.path, picture));
        const std::optional<Site::Link> link = shape ? site.FindLink(piece.url) : std::nullopt;
        if (!link) continue;
        if (!map) {
            img.AddAttribute("usemap", "#map" + name);
            map = &(sheet.isTable ? sheet.tableMapRoot : sheet.element)
                       .OpenElement("map", kElementOpen, kOnNewLine);
            map->AddAttribute("name", "map" + name);
        }
        CHtmlElement& area = map->OpenElement("area", kElementEmpty, kOnNewLine);
        area.AddAttribute("href", link->url);
        area.AddAttribute("target", link->target);
        area.AddAttribute("alt", "");
        area.AddAttribute("shape", shape->shape);
        area.AddAttribute("coords", shape->coords);
        AddRolloverEvents(area, "img" + name, looks);
    }
    if (map) map->CloseElement(kOnNewLine);
}

void ImageOutput::WriteAnimatedGifObject(ObjectRef object) {
    const ObjectLock<AnimatedGifData> data(object);
    if (!HasData<AnimatedGifData>(object) || !data->gif) return;
    const ReplacedValue state(data->state, kAnimationIsExported);
    ImagePrimitive image;
    image.FillImagePrimitive({static_cast<const char*>(data->gif), size_t(host->GetBlockSize(data->gif))},
                             ObjectPixelBounds(object));
    WriteImageElement(image);
}

void ImageOutput::WriteWebButton(ObjectRef object, PageRef page) {
    const ObjectLock<WebButtonData> data(object);
    if (!HasData<WebButtonData>(object)) return;
    const ReplacedValue state(data->state, kButtonNormal);
    DrawPrimitive normal;
    if (!RenderObjectArea(object, page, normal)) return;
    const auto RenderButtonLook = [&](int32_t look, bool exists) {
        data->state = look;
        DrawPrimitive image;
        return exists && RenderObjectArea(object, page, image) ? WriteObjectImageFile(image) : "";
    };
    Looks looks;
    looks.down = RenderButtonLook(kButtonDown, data->downLook);
    looks.over = RenderButtonLook(kButtonOver, data->overLook);
    WriteImageElement(normal, looks);
}

// All that the page shows within the object's bounds.
bool ImageOutput::RenderObjectArea(ObjectRef object, PageRef page, DrawPrimitive& image) const {
    PixelRect place = ObjectPixelBounds(object);
    place.top = std::max(place.top, 0);
    place.left = std::max(place.left, 0);
    const int32_t width = place.right - place.left, height = place.bottom - place.top;
    if (width < 1 || height < 1) return false;
    const HostServices& services = *hostGlobals->hostServices;
    ColorSpec paper;
    services.documents->GetPaperColor(&paper);
    const uint32_t ground = PackColor(paper, kPackedRgb);
    std::vector<uint8_t> pixels(size_t(width) * size_t(height) * 3);
    for (size_t i = 0; i < pixels.size(); ++i) pixels[i] = uint8_t(ground >> (16 - i % 3 * 8));
    const PSPixelMap map{1, {0, 0, height, width}, kRgbMode, width * 3, 3, 1, pixels.data()};

    constexpr int32_t kOffscreenRenderer = 3;
    Owned<OffscreenRef, &HostProcs::DisposeOffscreen> offscreen;
    RendererRef renderer;
    if (host->NewOffscreenForPixels(&map, offscreen.Receive()) != kNoError ||
        services.viewDraw->CreateRenderer(&renderer, kOffscreenRenderer, site.settings.resolution) !=
            kNoError)
        return false;
    const OnExit dispose([&] { services.viewDraw->DisposeRenderer(renderer); });
    host->SetOffscreenAntialiasing(offscreen.Get(), site.settings.AntialiasingLevel());
    {
        const Fixed scale = OutputScale();
        const Status status = host->BeginOffscreenDrawing();
        const OnExit end([] { host->EndOffscreenDrawing(0); });
        if (status != kNoError || !host->LockOffscreen(offscreen.Get())) return false;
        const OnExit unlock([&] { host->UnlockOffscreen(offscreen.Get()); });
        const auto points = [&](int32_t pixel) {
            return host->ConvertDoubleToFixed(double(pixel) * kFixedOne / scale);
        };
        const FixedRect area{points(place.top), points(place.left), points(place.bottom),
                             points(place.right)};
        hostGlobals->currentView->drawProcs->SetViewScale(scale, scale);
        hostGlobals->currentView->drawProcs->SetViewOrigin({area.top, area.left});
        if (services.viewDraw->DrawPageArea(renderer, page, &area, site.settings.renderOption, 1) != kNoError)
            return false;
    }
    image.FillDrawPrimitive(map, place.left, place.top, 1, nullptr, nullptr);
    image.MakePrimitiveContiguous();
    return true;
}
