#include "Platform/Host/Ground/Files/Files.h"
#include "Platform/Host/BuildTables.h"
#include "Platform/Host/Ground/Files/FileChoices.h"
#include "Platform/Host/Ground/Files/FileSpec.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Streams/Streams.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Testing/Hindrances.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <memory>
#include <sys/stat.h>
#include <sys/xattr.h>

namespace fs = std::filesystem;

namespace {
class Files : public testing::Test {
protected:
    Files() {
        BuildTables();
        files = hostGlobals->hostServices->files;
        fs::remove_all(folder);
        fs::create_directories(folder);
    }
    ~Files() override { fs::remove_all(folder); }

    struct Dispose {
        void operator()(FileSpec* spec) const { DisposeFileSpec(spec); }
    };
    using Spec = std::unique_ptr<FileSpec, Dispose>;
    Spec Make(const std::string& name) const { return Spec(NewSpecFor(folder / name)); }

    std::string Read(const std::string& name) const {
        std::ifstream file(folder / name, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    void Write(const std::string& name, const std::string& text) const {
        std::ofstream(folder / name, std::ios::binary) << text;
    }

    std::vector<std::string> Names() const {
        std::vector<std::string> names;
        for (const auto& entry : fs::directory_iterator(folder)) names.push_back(entry.path().filename());
        std::sort(names.begin(), names.end());
        return names;
    }

    const fs::path folder = fs::temp_directory_path() / ("orvane-files-" + std::to_string(getpid()));
    FileSystemSuite* files;
};
} // namespace

TEST_F(Files, PathsComeApartAndGoBackTogether) {
    Spec spec = Make("Report.final.txt");
    char first[260], name[260], extension[260];
    ASSERT_EQ(files->SplitFileSpecPath(spec.get(), first, name, extension), kNoError);
    EXPECT_EQ(first, folder.string() + '/');
    EXPECT_STREQ(name, "Report.final");
    EXPECT_STREQ(extension, ".txt");
    EXPECT_EQ(files->GetFileSpecPath(spec.get(), first, 10), kBadFileName);

    // As a module writes it, in the code page of its texts.
    Write("M\xC3\xBCller.txt", "x");
    const std::string written = "C:" + folder.string() + "\\m\xFCller.TXT";
    ASSERT_EQ(files->SetFileSpecPath(spec.get(), written.c_str()), kNoError);
    Status reason;
    EXPECT_TRUE(files->FileSpecExists(spec.get(), &reason));
    EXPECT_EQ(reason, kNoError);
    files->GetFileSpecName(spec.get(), name, sizeof name);
    EXPECT_STREQ(name, "M\xFCller.txt");
    EXPECT_EQ(files->SetFileSpecPath(spec.get(), ""), kBadFileName);
}

TEST_F(Files, AreCreatedReplacedAndRenamedAsAsked) {
    const Spec spec = Make("a"), other = Make("b"), lost = Make("missing/a");
    EXPECT_EQ(files->CreateHostFile(spec.get(), kKeepExistingFile), kNoError);
    Write("a", "old");
    EXPECT_EQ(files->CreateHostFile(spec.get(), kKeepExistingFile), kFileExists);
    EXPECT_EQ(Read("a"), "old");
    EXPECT_EQ(files->CreateHostFile(spec.get(), kReplaceFile), kNoError);
    EXPECT_EQ(Read("a"), "");
    EXPECT_EQ(files->CreateHostFile(lost.get(), kReplaceFile), kFileNotFound);

    Write("b", "kept");
    EXPECT_EQ(files->DeleteHostFile(spec.get()), kNoError);
    EXPECT_EQ(files->DeleteHostFile(spec.get()), kFileNotFound);
    EXPECT_EQ(files->CreateFolderSpec(spec.get()), kNoError);
    EXPECT_EQ(files->CreateFolderSpec(spec.get()), kFileExists);
    HostFile* file;
    EXPECT_EQ(files->OpenHostFile(spec.get(), kReadFile, &file), kBadFileName);
    EXPECT_EQ(files->OpenHostFile(lost.get(), kReadFile, &file), kFileNotFound);
    EXPECT_EQ(Names(), (std::vector<std::string>{"a", "b"}));
}

TEST_F(Files, AreReadAndWrittenAtTheirPosition) {
    Write("a", "0123456789");
    const Spec spec = Make("a");
    HostFile* file;
    ASSERT_EQ(files->OpenHostFile(spec.get(), kReadFile | kWriteFile, &file), kNoError);
    char text[16] = {};
    int32_t count = 4, position;
    EXPECT_EQ(files->SeekHostFile(file, kFromEnd, -3, &position), kNoError);
    EXPECT_EQ(position, 7);
    EXPECT_EQ(files->ReadHostFile(file, &count, text), kEndOfFile);
    EXPECT_EQ(count, 3);
    EXPECT_STREQ(text, "789");
    EXPECT_EQ(files->SeekHostFile(file, kFromPosition, -20, &position), kBadParameter);
    files->SeekHostFile(file, kFromStart, 2, nullptr);
    count = 2;
    EXPECT_EQ(files->WriteHostFile(file, &count, "ab"), kNoError);
    EXPECT_EQ(files->SetHostFileLength(file, 6), kNoError);
    EXPECT_EQ(files->GetHostFileSize(file, &position), kNoError);
    EXPECT_EQ(position, 6);
    EXPECT_EQ(files->CloseHostFile(file), kNoError);
    EXPECT_EQ(Read("a"), "01ab45");
}

TEST_F(Files, AWriteThatDoesntFitCanBeTriedAgain) {
    Write("a", "ab");
    const Spec spec = Make("a");
    HostFile* file;
    ASSERT_EQ(files->OpenHostFile(spec.get(), kWriteFile, &file), kNoError);
    files->SeekHostFile(file, kFromEnd, 0, nullptr);

    int32_t count = 8;
    {
        const LittleRoom room(5); // so that a part of the write succeeds
        EXPECT_EQ(files->WriteHostFile(file, &count, "01234567"), kDiskFull);
    }
    EXPECT_EQ(Read("a"), "ab");

    count = 8;
    EXPECT_EQ(files->WriteHostFile(file, &count, "01234567"), kNoError);
    files->CloseHostFile(file);
    EXPECT_EQ(Read("a"), "ab01234567");
}

TEST_F(Files, CopiesAreWholeOrNotThere) {
    Write("a", std::string(200'000, 'x'));
    const Spec source = Make("a"), copy = Make("b");
    EXPECT_EQ(files->CopyHostFile(source.get(), copy.get(), nullptr, 0), kNoError);
    EXPECT_EQ(Read("b"), Read("a"));
    EXPECT_EQ(files->CopyHostFile(source.get(), source.get(), nullptr, 0), kBadParameter);
    const auto stop = [](int32_t done, int32_t total) { return int16_t(done * 2 > total); };
    EXPECT_EQ(files->CopyHostFile(source.get(), copy.get(), stop, 0), kUserCanceled);
    EXPECT_EQ(Names(), (std::vector<std::string>{"a"}));
}

TEST_F(Files, AFinishedOneMayComeFromAnotherDisk) {
    const fs::path elsewhere = "/dev/shm/" + folder.filename().string();
    std::ofstream(elsewhere) << "new";
    struct stat here, there;
    if (stat(folder.c_str(), &here) || stat(elsewhere.c_str(), &there) || here.st_dev == there.st_dev)
        GTEST_SKIP() << "There is only one.";
    Write("a", "old");
    const Spec finished(NewSpecFor(elsewhere));
    EXPECT_EQ(files->ReplaceHostFile(finished.get(), (folder / "a").c_str()), kNoError);
    EXPECT_EQ(Read("a"), "new");
    EXPECT_FALSE(fs::exists(elsewhere));
    EXPECT_EQ(files->ReplaceHostFile(finished.get(), (folder / "a").c_str()), kFileNotFound);
    EXPECT_EQ(Names(), (std::vector<std::string>{"a"}));
}

TEST_F(Files, OutputTakesTheirPlaceOnlyWhenItIsComplete) {
    Write("a", "old");
    fs::create_symlink("a", folder / "link");
    const Spec spec = Make("link");
    for (const Status soFar : {kUserCanceled, kNoError}) {
        StreamRef stream;
        ASSERT_EQ(host->CreateOutputFile(spec.get(), &stream, 0), kNoError);
        EXPECT_EQ(WriteStreamBytes(stream, "new", 3), kNoError);
        EXPECT_EQ(Read("a"), "old");
        EXPECT_EQ(CloseOutputFile(stream, soFar), soFar);
        DisposeFileReference(stream);
        EXPECT_EQ(Read("a"), soFar ? "old" : "new");
    }
    EXPECT_TRUE(fs::is_symlink(folder / "link"));
    EXPECT_EQ(Names(), (std::vector<std::string>{"a", "link"})) << "nothing temporary is left";

    const Spec full(NewSpecFor("/dev/full"));
    StreamRef stream;
    ASSERT_EQ(host->CreateOutputFile(full.get(), &stream, 0), kNoError);
    WriteStreamBytes(stream, "new", 3);
    EXPECT_EQ(CloseOutputFile(stream, kNoError), kDiskFull);
    DisposeFileReference(stream);
}

TEST_F(Files, DialogsAnswerWhatTheUserChose) {
    FileSpec* chosen;
    OpenFileDialogRecord open{};
    EXPECT_EQ(files->RunOpenFileDialog(&open, &chosen), kUserCanceled);
    EXPECT_EQ(chosen, nullptr);

    State<FileChoices>().answers = {
        {{folder / "curve"}}, {{folder / "x.crv"}, 2}, {{"1.tif", "2.tif"}, 3, true}};
    SaveFileDialogRecord save{};
    save.extension = ".crv";
    save.type = FourCC("8BPS");
    save.creator = FourCC("KTV7");
    ASSERT_EQ(files->RunSaveFileDialog(&save, &chosen), kNoError);
    const Spec saved(chosen);
    StreamRef stream;
    ASSERT_EQ(host->CreateOutputFile(chosen, &stream, save.creation), kNoError);
    EXPECT_EQ(CloseOutputFile(stream, kNoError), kNoError);
    DisposeFileReference(stream);
    char codes[9] = {};
    getxattr((folder / "curve.crv").c_str(), "user.orvane.type", codes, 8);
    EXPECT_STREQ(codes, "8BPSKTV7");

    State<FileChoices>().answers.push_front({{folder / "Curve.crv"}});
    EXPECT_EQ(files->RunSaveFileDialog(&save, &chosen), kUserCanceled) << "curve.crv isn't meant";

    ASSERT_EQ(files->RunOpenFileDialog(&open, &chosen), kNoError);
    const Spec opened(chosen);
    EXPECT_EQ(open.chosenFilter, 2);

    FileList* list;
    files->NewFileList(&list);
    int32_t filter;
    uint8_t option;
    EXPECT_EQ(files->RunOpenFilesDialogWithOption({}, list, "", "", 1, &filter, "", &option), kNoError);
    EXPECT_EQ(filter, 3);
    EXPECT_EQ(option, 1);
    ASSERT_EQ(files->CountFileList(list), 2);
    char name[20];
    files->GetFileSpecName(files->GetNthFileListSpec(list, 2), name, sizeof name);
    EXPECT_STREQ(name, "2.tif");
    files->DisposeFileList(list);
    ResetHostState();
}
