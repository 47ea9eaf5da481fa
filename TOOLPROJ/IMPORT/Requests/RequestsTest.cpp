#include "Core/API/ImageDocs.h"
#include "Core/API/PaintObjects.h"
#include "Platform/Host/Ground/Files/FileChoices.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Output/Export/Formats.h"
#include "Platform/Windows/Gdi.h"
#include "TOOLPROJ/IMPORT/Testing/ImportTest.h"

#include <sstream>

namespace {
constexpr const char* kWithOpacity = "-matte -define tiff:alpha=unassociated";

const FileSystemSuite& Files() {
    return *hostGlobals->hostServices->files;
}

struct Spec {
    explicit Spec(const std::string& path) {
        Files().NewFileSpec(&file);
        Files().SetFileSpecPath(file, path.c_str());
    }
    ~Spec() { Files().DisposeFileSpec(file); }

    FileSpec* file;
};

std::string Content(const std::string& path) {
    std::ostringstream content;
    content << std::ifstream(path).rdbuf();
    return content.str();
}

struct TiffTest : SceneTest {
    TiffTest() : SceneTest({"Import", "rasterio"}) {}

    // 60 x 40 pixels of a photograph.
    std::string MakeTiff(const std::string& name, const std::string& options) const {
        const std::string command = "gm convert -size 60x40 Samples/lake.jpg -resize '60x40!' -units "
                                    "PixelsPerInch -density 144 -compress None " +
                                    options + " " + Written(name);
        EXPECT_EQ(std::system(command.c_str()), 0);
        return Written(name);
    }

    // Mode, size and the colours of the pixels; the image goes.
    static std::vector<int> Described(ImageRef image) {
        if (!image) return {};
        const ImageDocSuite& images = *hostGlobals->hostServices->imageDocs;
        std::vector<int> numbers{image->mode, image->width, image->height, image->channelCount};
        for (int32_t i = 0; i < image->width * image->height; ++i)
            for (const int component :
                 images.GetImageDocPixelColor(image, i % image->width, i / image->width).components)
                numbers.push_back(component);
        images.DisposeImageDoc(image);
        return numbers;
    }

    std::vector<int> ReadBy(OwnerCode module, const std::string& path) {
        FileFormatQuery tiff{2, 1, kRowOfTiff};
        if (module != kImport) application.Send(module, kMsgQueryFileFormat, &tiff);
        const Spec spec(path);
        ReadImageParams request{spec.file, nullptr, tiff.row};
        application.Send(module, kMsgReadFileDirect, &request);
        return Described(request.image);
    }

    // Whether a request to the Import module went on to the raster module.
    static inline bool wasHandedOn;
    static void WatchHandingOn() {
        static decltype(host->CallTool) call;
        call = host->CallTool;
        host->CallTool = [](int16_t tool, void* auxData, uint32_t message, void* params) {
            wasHandedOn |= tool == host->FindToolIndex(FourCC("gear"));
            return call(tool, auxData, message, params);
        };
    }
};
} // namespace

TEST_F(TiffTest, PicturesComeInAsTheRasterModuleReadsThem) {
    const std::pair<const char*, bool> kinds[] = {
        {"-compress LZW", false},
        {"-type Grayscale", false},
        {"-monochrome -compress Group4", false},
        {"-colors 12 -type Palette", false},
        {"-colors 200 -type Palette", false},
        {"-colorspace CMYK", false},
        {"-orient RightTop", false},
        {kWithOpacity, true},
        {"-define tiff:tile-geometry=16x16", true},
    };
    WatchHandingOn();
    for (const auto& [options, isHandedOn] : kinds) {
        const std::string path = MakeTiff("a.tif", options);
        const std::vector<int> expected = ReadBy(FourCC("gear"), path);
        ASSERT_FALSE(expected.empty());
        wasHandedOn = false;
        EXPECT_TRUE(ReadBy(kImport, path) == expected) << options;
        EXPECT_EQ(wasHandedOn, isHandedOn) << options;
    }
}

TEST_F(TiffTest, ARangeOfAnotherFileIsReadAndThenForgotten) {
    for (const char* options : {"", kWithOpacity}) {
        const std::string path = MakeTiff("a.tif", options), picture = Content(path);
        std::ofstream(Written("outer")) << "before" << picture << "after";
        const Spec outer(Written("outer"));
        ReadTiffRangeParams request{nullptr, 6, int32_t(picture.size()), nullptr, 77};
        Files().OpenHostFile(outer.file, kReadFile, &request.file);
        application.Send(kImport, kMsgReadTiffRange, &request);
        Files().CloseHostFile(request.file);
        EXPECT_EQ(request.status, 0);
        EXPECT_TRUE(Described(request.image) == ReadBy(kImport, path));
    }
}

TEST_F(TiffTest, TheCommandPlacesFilesInTheMiddleAsOneChange) {
    const std::vector<std::string> paths{MakeTiff("a.tif", ""), MakeTiff("b.tif", kWithOpacity)};
    for (const bool isLinked : {false, true}) {
        State<FileChoices>().answers.push_back({paths, 1, isLinked});
        Play("new\n menu \"Acquire Image > TIFF\"");
        ASSERT_EQ(Kinds(Imported()), "image image");
        EXPECT_EQ(BoundsIn(Imported()[0]), (SceneBounds{291, 386, 321, 406}));
        EXPECT_FALSE(Selected().empty());
        Play("undo");
        EXPECT_EQ(Kinds(Imported()), "");
        Play("redo");
        EXPECT_EQ(Kinds(Imported()), "image image");
    }
    std::filesystem::resize_file(paths[1], 200);
    State<FileChoices>().answers.push_back({{paths[1]}});
    EXPECT_NE(FailureOf("menu \"Acquire Image > TIFF\""), "");
    hostGlobals->hostServices->pages->SetLayerLocked(LayerRef{1}, true);
    EXPECT_NE(FailureOf("menu \"Acquire Image > TIFF\""), "");
}

TEST_F(TiffTest, AFileThatIsHandedOnLeavesThePagesAlone) {
    Play("oval 0,0 9,9\n page new\n place " + MakeTiff("a.tif", kWithOpacity));
    EXPECT_EQ(Kinds(Imported(0)), "oval");
    EXPECT_EQ(Kinds(Imported(1)), "image");
}

TEST_F(RecordsTest, InstallationWarnsOfMissingFiltersUntilTheUserHasHadEnough) {
    EXPECT_THAT(ShownAlerts(), testing::IsEmpty()) << "at its own start the host answers";
    DropFormatsOf(kImport);
    AnswerNextAlert({1, "", false});
    AnswerNextAlert({1, "", true});
    application.Send(kImport, kMsgInstall);
    ASSERT_EQ(ShownAlerts().size(), 2u);
    EXPECT_EQ(ShownAlerts()[0].message,
              "Orvane can't locate the required file imps_2.flt. The Adobe Illustrator (*.AI) "
              "file format will not be available.");
    std::string registered;
    for (const FileFormatRecord& format : ImportFormats())
        if (format.owner == kImport) registered += format.extension + std::to_string(format.flags) + " ";
    EXPECT_EQ(registered, "CDR12 CDT12 CTM8 PDF8 PPT8 TIF8 CGM8 ");

    FileFormatQuery eps{1, 3, 0}, writing{1, 2, 5};
    application.Send(kImport, kMsgQueryFileFormat, &eps);
    application.Send(kImport, kMsgQueryFileFormat, &writing);
    EXPECT_EQ(std::pair(eps.row, writing.row), std::pair(kRowOfEps, 0));
    EXPECT_EQ(ReplayedFilters::Import("", 60).result, kFileNotRecognised);
    EXPECT_THAT(ReplayedFilters::Import("", 36).message,
                testing::HasSubstr("imdwg2.flt. The selected file can not be opened."));

    std::filesystem::remove(ReplayedFilters::Folder() + "Image Stream/ISGDI32.DLL");
    application.Send(kImport, kMsgInstall);
    EXPECT_THAT(ShownAlerts().back().message,
                testing::StartsWith("The file ISGDI32.DLL could not be found."));
}

TEST_F(RecordsTest, AWholePreviewIsDrawnInTheMiddle) {
    const auto drawn = [&](const char* form, size_t at, int32_t rows, uint32_t chunkSize) {
        const BITMAPINFOHEADER header{sizeof header, 2, rows, 1, 24, BI_RGB, 0, 0, 0, 0, 0};
        std::string file = std::string("RIFF....") + form + std::string(17000, '\0');
        file.replace(12, 8, std::string("vrsn\2\0\0\0", 8));
        file[112] = char(at);
        file.replace(at, 4, "DISP");
        std::memcpy(&file[at + 4], &chunkSize, 4);
        std::memcpy(&file[at + 12], &header, sizeof header);
        const Spec spec(ReplayedFilters::Write(file));
        const HDC context = CreateCompatibleDC(nullptr);
        const HBITMAP bitmap = CreateBitmap(10, 10, 1, 32, nullptr);
        SelectObject(context, bitmap);
        PatBlt(context, 0, 0, 10, 10, WHITENESS);
        FilePreviewParams request{spec.file, 0, context, {0, 0, 10, 10}, 0};
        application.Send(kImport, kMsgDrawFilePreview, &request);
        EXPECT_EQ(GetPixel(context, 4, 4) == 0, bool(request.drawn));
        EXPECT_NE(GetPixel(context, 3, 4), 0u);
        DeleteDC(context);
        DeleteObject(bitmap);
        return request.drawn;
    };
    EXPECT_TRUE(drawn("CDR6", 22, 2, 56));
    EXPECT_TRUE(drawn("CMX1", 200, 2, 16384));
    EXPECT_TRUE(drawn("CDRX", 200, 2, 56));
    EXPECT_TRUE(drawn("CDR6", 22, 2, 17500)) << "more than the file has";
    EXPECT_FALSE(drawn("CDR6", 22, 3, 56)) << "a row is missing";
    EXPECT_FALSE(drawn("WAVE", 22, 2, 56));
}
