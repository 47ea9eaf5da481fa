// One picture that shows what every filter makes of a photograph.
#include "Platform/Host/Files/FileWriter.h"
#include "Platform/Host/Images/Filters/Filters.h"
#include "Platform/Host/Tables.h"
#include "Platform/Host/Tools/PropertyLists.h"
#include "Platform/Host/Views/Images.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/Surface.h"
#include "Program/Pictures.h"
#include "Program/Program.h"
#include "Program/Progress.h"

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
    const int32_t smallHeight = height * kSmallWidth / width;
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

void DrawField(HDC dc, int number, ImageRef image, const std::string& name) {
    const RgbImage picture = ReadImage(image);
    std::vector<RGBQUAD> pixels(size_t(picture.width) * size_t(picture.height));
    for (size_t i = 0; i < pixels.size(); ++i)
        pixels[i] = {picture.pixels[i * 3 + 2], picture.pixels[i * 3 + 1], picture.pixels[i * 3], 0};
    BITMAPINFO info{};
    info.bmiHeader = {sizeof(BITMAPINFOHEADER), picture.width, -picture.height, 1, 32, BI_RGB, 0, 0, 0, 0, 0};

    const int left = kMargin + number % kColumns * (kSmallWidth + kMargin);
    const int top = kMargin + number / kColumns * (picture.height + kNameHeight + kMargin);
    StretchDIBits(dc, left, top, picture.width, picture.height, 0, 0, picture.width, picture.height,
                  pixels.data(), &info, DIB_RGB_COLORS, SRCCOPY);
    TextOutA(dc, left, top + picture.height + 3, name.c_str(), int(name.size()));
}

void WriteFile(const std::string& path, const std::string& content) {
    FileWriter writer;
    Status status = writer.Open(path);
    if (!status) status = writer.Write(content.data(), content.size());
    if (!status) status = writer.Finish();
    if (!status) return;
    host->ReportError(status, ("write the file " + path).c_str(), nullptr);
    throw ReportedFailure();
}
} // namespace

void MakeSheet(const Words& words) {
    const std::string& target = words[1];
    if (!target.ends_with(".png")) throw Failure("The sheet is a PNG picture: its name must end with .png.");
    CheckTarget(target);
    Open(words[0]);
    const ImageDocSuite& images = *hostGlobals->hostServices->imageDocs;
    const ImageRef small = MakeSmall(OnlyPicture(words[0]));
    const std::vector<const PropertyList*> filters = AllFilters();

    const int rows = (int(filters.size()) + kColumns) / kColumns; // the photograph itself comes first
    const int fieldHeight = images.GetImageDocHeight(small) + kNameHeight + kMargin;
    const auto sheet =
        std::make_shared<Surface>(kMargin + kColumns * (kSmallWidth + kMargin), kMargin + rows * fieldHeight);
    const HDC dc = NewSurfaceDC(sheet);
    SelectObject(dc, GetStockObject(DEFAULT_GUI_FONT));
    DrawField(dc, 0, small, "the photograph");
    int number = 0;
    Progress progress("Filters");
    for (const PropertyList* filter : filters) {
        progress.Show(double(number) / double(filters.size()));
        ImageRef changed;
        if (images.DuplicateImageDoc(small, &changed)) throw Failure("There isn't enough memory.");
        const Status status =
            RunFilter(FindFilterByName(filter->name), changed, TellingOptions(filter->PlainName()));
        StopIfAsked();
        const char* remark = status == kUserCanceled ? " (only shows its dialog)"
                             : status                ? " (not on such pictures)"
                                                     : "";
        DrawField(dc, ++number, changed, filter->PlainName() + remark);
        images.DisposeImageDoc(changed);
    }
    DeleteDC(dc);
    images.DisposeImageDoc(small);
    WriteFile(target, sheet->Png());
}
