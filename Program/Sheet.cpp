// One picture that shows what every filter makes of a photograph.
#include "Platform/Host/Document/Images/Filters/Filters.h"
#include "Platform/Host/Document/Views/Images.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/PropertyLists.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/Surface.h"
#include "Program/Pictures.h"
#include "Program/Program.h"
#include "Program/Progress.h"
#include "Program/StagedFile.h"

#include <algorithm>

namespace {
constexpr int kColumns = 6, kSmallWidth = 240, kMargin = 12, kNameHeight = 22;

// Settings for the filters that change little or nothing as they are at first.
const struct {
    const char* filter;
    std::vector<std::pair<std::string, std::string>> settings;
} kTelling[] = {
    {"Average", {{"radius", "4"}}},
    {"Median", {{"radius", "4"}}},
    {"Dust & Scratches", {{"radius", "3"}, {"threshold", "20"}}},
    {"Add Noise", {{"amount", "40"}}},
    {"Custom",
     {{"offset", "0"},
      {"cell-8", "-2"},
      {"cell-12", "-2"},
      {"cell-13", "9"},
      {"cell-14", "-2"},
      {"cell-18", "-2"}}},
    {"Maximum", {{"radius", "2"}}},
    {"Minimum", {{"radius", "2"}}},
    {"High Pass", {{"radius", "5"}}},
    {"Offset", {{"horizontal", "80"}, {"edges", "wrap"}}},
    {"Fill", {{"opacity", "50"}}},
    {"Emboss", {{"height", "4"}, {"amount", "200"}, {"angle", "135"}}},
    {"Hue/Saturation", {{"hue", "90"}}},
    {"Levels", {{"black", "40"}, {"white", "190"}}},
    {"Curves", {{"curve", "0:0,80:30,160:220,255:255"}}},
    {"Brightness/Contrast", {{"brightness", "20"}, {"contrast", "40"}}},
    {"Color Balance", {{"midtones-red", "70"}, {"midtones-blue", "-70"}}},
    {"Zoom Blur", {{"zoom", "60"}, {"span", "60"}}},
    {"Color Equalization", {{"saturation-at-120", "-100"}, {"saturation-at-90", "-100"}}},
};

FilterOptions TellingOptions(const std::string& name) {
    FilterOptions options;
    for (const auto& each : kTelling)
        if (name == each.filter) options.parameters = each.settings;
    return options;
}

// An image of the document's kind, as wide as a field of the sheet.
ImageRef MakeSmall(ImageRef photograph) {
    const ImageDocSuite& images = *hostGlobals->hostServices->imageDocs;
    const ChannelSuite& channels = *hostGlobals->hostServices->channels;
    const int32_t width = images.GetImageDocWidth(photograph), height = images.GetImageDocHeight(photograph);
    // Of an extremely tall one the upper part is enough.
    const auto smallHeight =
        int32_t(std::clamp<int64_t>(int64_t(height) * kSmallWidth / width, 1, 4 * kSmallWidth));
    ImageRef small;
    if (images.NewImageDoc(images.GetImageDocMode(photograph), smallHeight, kSmallWidth, false, &small))
        throw Failure("There isn't enough memory.");

    const PixelRect all{0, 0, smallHeight, kSmallWidth};
    std::vector<uint8_t> pixels(size_t(smallHeight) * kSmallWidth);
    for (int32_t plane = 0; plane < images.GetImageDocChannelCount(small); ++plane) {
        channels.ReadChannelRectScaled(images.GetImageDocChannel(photograph, plane), &all, pixels.data(),
                                       kSmallWidth, 1, Fixed(int64_t(width) * kFixedOne / kSmallWidth));
        channels.WriteChannelRect(images.GetImageDocChannel(small, plane), &all, pixels.data(), kSmallWidth,
                                  1);
    }
    return small;
}

// Fine changes are only seen in a detail, which fills the field three times as large.
bool IsFine(const std::string& name) {
    constexpr const char* kFine[] = {"Blur",         "Blur More",    "Gaussian Blur", "Dust & Scratches",
                                     "Despeckle",    "Sharpen",      "Sharpen More",  "Sharpen Edges",
                                     "Unsharp Mask", "De-Interlace", "Blur Edges"};
    return std::ranges::find(kFine, name) != std::end(kFine);
}

struct Field {
    std::string name;
    RgbImage picture;
    bool isDetail;
};

void Draw(HDC dc, int left, int top, const Field& field) {
    const RgbImage& picture = field.picture;
    std::vector<RGBQUAD> pixels(size_t(picture.width) * size_t(picture.height));
    for (size_t i = 0; i < pixels.size(); ++i)
        pixels[i] = {picture.pixels[i * 3 + 2], picture.pixels[i * 3 + 1], picture.pixels[i * 3], 0};
    BITMAPINFO info{};
    info.bmiHeader = {sizeof(BITMAPINFOHEADER), picture.width, -picture.height, 1, 32, BI_RGB, 0, 0, 0, 0, 0};
    const int part = field.isDetail ? 3 : 1;
    const int width = std::max(picture.width / part, 1), height = std::max(picture.height / part, 1);
    StretchDIBits(dc, left, top, picture.width, picture.height, (picture.width - width) / 2,
                  (picture.height - height) / 2, width, height, pixels.data(), &info, DIB_RGB_COLORS,
                  SRCCOPY);
    TextOutA(dc, left, top + picture.height + 3, field.name.c_str(), int(field.name.size()));
}

std::shared_ptr<Surface> DrawSheet(const std::vector<Field>& fields, const std::string& remark) {
    const int rows = (int(fields.size()) + kColumns - 1) / kColumns;
    const int fieldHeight = fields[0].picture.height + kNameHeight + kMargin;
    const auto sheet = std::make_shared<Surface>(kMargin + kColumns * (kSmallWidth + kMargin),
                                                 kMargin + rows * fieldHeight + kNameHeight);
    const HDC dc = NewSurfaceDC(sheet);
    SelectObject(dc, GetStockObject(DEFAULT_GUI_FONT));
    for (int i = 0; i < int(fields.size()); ++i)
        Draw(dc, kMargin + i % kColumns * (kSmallWidth + kMargin), kMargin + i / kColumns * fieldHeight,
             fields[size_t(i)]);
    TextOutA(dc, kMargin, kMargin + rows * fieldHeight, remark.c_str(), int(remark.size()));
    DeleteDC(dc);
    return sheet;
}
} // namespace

void MakeSheet(const Words& words) {
    const std::string& target = words[1];
    if (!target.ends_with(".png")) throw Failure("The sheet is a PNG picture: its name must end with .png.");
    CheckTarget(target);
    Open(words[0]);
    const ImageDocSuite& images = *hostGlobals->hostServices->imageDocs;
    const ImageRef small = MakeSmall(PaintImageOf(PicturesOf(words[0]).front()));
    const std::vector<const PropertyList*> filters = AllFilters();

    std::vector<Field> fields{{"the photograph", ReadImage(small), false},
                              {"a detail of it", ReadImage(small), true}};
    std::string remark;
    Progress progress("Filters");
    for (size_t i = 0; i < filters.size(); ++i) {
        progress.Show(double(i) / double(filters.size()));
        const std::string name = filters[i]->PlainName();
        ImageRef changed;
        if (images.DuplicateImageDoc(small, &changed)) throw Failure("There isn't enough memory.");
        const Status status = RunFilter(FindFilterByName(filters[i]->name), changed, TellingOptions(name));
        StopIfAsked();
        if (status)
            remark += (remark.empty() ? "Without a picture: " : ", ") + name +
                      (status == kUserCanceled ? " (shows a window)" : " (not for such photographs)");
        else
            fields.push_back({name, ReadImage(changed), IsFine(name)});
        images.DisposeImageDoc(changed);
    }
    images.DisposeImageDoc(small);
    WriteStaged(target,
                [&](const std::string& path) { return DrawSheet(fields, remark)->SavePng(path.c_str()); });
}
