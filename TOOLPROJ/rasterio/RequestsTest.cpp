// What other modules ask for: single images from and to files, and TIFF pictures inside larger files.
#include "TOOLPROJ/rasterio/Testing/Pictures.h"

#include "Core/API/Files.h"
#include "Core/API/ImageDocs.h"

namespace {
constexpr OwnerCode kModule = FourCC("gear");

struct Disposer {
    void operator()(FileSpec* spec) const { hostGlobals->hostServices->files->DisposeFileSpec(spec); }
    void operator()(HostFile* file) const { hostGlobals->hostServices->files->CloseHostFile(file); }
};
using OwnedSpec = std::unique_ptr<FileSpec, Disposer>;
using OwnedFile = std::unique_ptr<HostFile, Disposer>;

class Requests : public Pictures {
protected:
    static const FileSystemSuite& Files() { return *hostGlobals->hostServices->files; }
    static OwnedSpec SpecOf(const std::string& path) {
        FileSpec* spec = nullptr;
        Files().NewFileSpec(&spec);
        Files().SetFileSpecPath(spec, path.c_str());
        return OwnedSpec(spec);
    }
    static OwnedFile Open(const std::string& path) {
        HostFile* file = nullptr;
        EXPECT_EQ(Files().OpenHostFile(SpecOf(path).get(), kReadFile | kWriteFile, &file), kNoError);
        return OwnedFile(file);
    }
    ImageRef Read(const std::string& path) {
        const OwnedSpec spec = SpecOf(path);
        ReadTiffParams read{spec.get(), {}, -1, -1, nullptr};
        EXPECT_EQ(application.Send(kModule, kMsgReadTiffImage, &read), kNoError);
        EXPECT_EQ(read.result, 0);
        return read.image;
    }
    static void Dispose(ImageRef image) { hostGlobals->hostServices->imageDocs->DisposeImageDoc(image); }
};

TEST_F(Requests, TiffPicturesLieInsideOtherFiles) {
    const std::string container = Path("container.bin");
    for (const char* make : {"", "-colorspace gray", "-colorspace CMYK", "-monochrome"}) {
        for (const bool compress : {false, true}) {
            SCOPED_TRACE(std::string(make) + (compress ? ", compressed" : ""));
            const std::string picture = Picture("picture.tif", make);
            std::ofstream(container) << "before";
            const OwnedFile file = Open(container);
            const ImageRef image = Read(picture);
            WriteTiffParams write{file.get(), -1, image, -1, compress};
            EXPECT_EQ(application.Send(kModule, kMsgWriteTiffImage, &write), kNoError);
            EXPECT_EQ(write.result, 0);
            Dispose(image);

            int32_t end;
            Files().GetHostFilePosition(file.get(), &end);
            EXPECT_EQ(end, int32_t(std::filesystem::file_size(container)));
            const std::string inside = Path("inside.tif");
            std::ofstream(inside, std::ios::binary) << BytesOf(container).substr(6);
            EXPECT_TRUE(LookTheSame(picture, inside));

            Files().WriteHostFile(file.get(), &(end = 5), "after");
            ReadTiffRangeParams range{file.get(), 6, int32_t(BytesOf(inside).size()), {}, -1};
            application.Send(kModule, kMsgReadTiffRange, &range);
            ASSERT_EQ(range.status, kNoError);
            EXPECT_EQ(range.image->width, 61);
            Dispose(range.image);
            range.length = 0;
            application.Send(kModule, kMsgReadTiffRange, &range);
            EXPECT_NE(range.status, kNoError);
            EXPECT_FALSE(range.image);
        }
    }
}

TEST_F(Requests, LargeTiffPicturesCanBeLeftOut) {
    const OwnedSpec spec = SpecOf(Picture("picture.tif"));
    const ShortPoint sizes[] = {{47, 60}, {46, 61}, {47, 61}}; // rows and columns
    for (const ShortPoint& limit : sizes) {
        ReadTiffParams read{spec.get(), {}, 7, 7, &limit};
        const bool fits = limit.v == 47 && limit.h == 61;
        EXPECT_EQ(application.Send(kModule, kMsgReadTiffImage, &read), fits ? 0 : 1);
        EXPECT_EQ(read.result, fits ? 0 : -1);
        EXPECT_EQ(bool(read.image), fits);
        Dispose(read.image);
    }
}

TEST_F(Requests, PlacedTiffFilesAreCentredAndSelected) {
    host->NewDocumentOfKind(kDocumentIllustration);
    const OwnedSpec spec = SpecOf(Picture("picture.tif", "-density 72x72 -units PixelsPerInch"));
    for (const bool isLinked : {false, true}) {
        ImagePlacement placement{64, FourCC("TIFF"), isLinked};
        PlaceTiffParams place{spec.get(), isLinked, &placement, 1, 1, FourCC("TIFF"), -1};
        application.Send(kModule, kMsgPlaceTiffFile, &place);
        ASSERT_EQ(place.status, kNoError);
        ASSERT_EQ(host->CountMembers(kSelection), 1);
        FixedRect bounds, page{};
        host->GetObjectPlacedBounds(host->GetMember(kSelection, 0), &bounds);
        hostGlobals->hostServices->documents->GetDocumentSize(&page.right, &page.bottom);
        EXPECT_NEAR(bounds.left + bounds.right, page.right, kFixedOne / 16);
        EXPECT_NEAR(bounds.top + bounds.bottom, page.bottom, kFixedOne / 16);
    }
}

TEST_F(Requests, ImagesGoStraightToAndFromFiles) {
    FileFormatQuery query{2, 1, -1};
    application.Send(kModule, kMsgQueryFileFormat, &query);
    EXPECT_EQ(query.row, 16);
    query = {2, 2, -1};
    application.Send(kModule, kMsgQueryFileFormat, &query);
    EXPECT_EQ(query.row, 9);
    query = {1, 2, -1};
    application.Send(kModule, kMsgQueryFileFormat, &query);
    EXPECT_EQ(query.row, 0);

    constexpr int32_t kReadBmp = 0, kReadJpeg = 9, kWriteJpeg = 13, kWriteTiff = 9;
    const std::string picture = Picture("picture.jpg", "-quality 95"), saved = Path("saved.jpg");
    const OwnedSpec from = SpecOf(picture), to = SpecOf(saved);
    ReadImageParams read{from.get(), {}, kReadBmp};
    EXPECT_EQ(application.Send(kModule, kMsgReadFileDirect, &read), -2010) << "it is a JPEG";
    read.row = kReadJpeg;
    ASSERT_EQ(application.Send(kModule, kMsgReadFileDirect, &read), kNoError);
    for (const int32_t row : {kWriteJpeg, kWriteTiff}) {
        WriteImageParams write{to.get(), read.image, 0, row};
        EXPECT_EQ(application.Send(kModule, kMsgWriteFileDirect, &write), kNoError);
        EXPECT_EQ(OutputOf("gm identify -format %m " + saved), row == kWriteJpeg ? "JPEG\n" : "TIFF\n");
        EXPECT_TRUE(LookTheSame(picture, saved, 0.05));
    }
    Dispose(read.image);
}
} // namespace
