// A file that is written where something is already: the whole new one is there afterwards, or the earlier
// one.
#include "Platform/Host/Application.h"
#include "Platform/Host/Testing/Hindrances.h"
#include "TOOLPROJ/kits/owners/Files.h"

#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <functional>
#include <gtest/gtest.h>
#include <sys/stat.h>

namespace fs = std::filesystem;

namespace {
const std::string kEarlier = "earlier", kNew = "longer than the earlier one";

struct Drafts : testing::Test {
    Drafts() {
        fs::remove_all(folder);
        fs::create_directories(folder);
        Give(folder);
    }
    ~Drafts() override { fs::remove_all(folder); }

    // To the plain user; where the tests run as one, all is his already.
    static void Give(const fs::path& path) {
        const bool isGiven = chown(path.c_str(), PlainUser::kNobody, PlainUser::kNobody) == 0;
        EXPECT_TRUE(isGiven || geteuid() != 0);
    }
    static void Put(const fs::path& path, const std::string& text) { std::ofstream(path) << text; }
    static std::string Read(const fs::path& path) {
        std::ifstream file(path);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    static Status Begin(FileDraft& draft, const fs::path& path, const std::string& text) {
        FileSpecOwner spec;
        Status status = MakeFileSpec(path.c_str(), spec);
        if (!status) status = draft.Open(spec.get());
        auto count = int32_t(text.size());
        return status ? status : FileSystem().WriteHostFile(draft.File(), &count, text.data());
    }
    static Status Write(const fs::path& path) {
        FileDraft draft;
        const Status status = Begin(draft, path, kNew);
        return status ? status : draft.PutInPlace();
    }

    Application application;
    // Where the plain user gets to, too; the project may lie in a private folder.
    const fs::path folder = fs::temp_directory_path() / ("orvane-drafts-" + std::to_string(getpid())),
                   file = folder / "file", other = folder / "other";
};

TEST_F(Drafts, ReplaceWhatIsThereOrLeaveItAsItWas) {
    const auto perms = [&](const fs::path& path) { return fs::status(path).permissions(); };
    const auto forbid = [&](const fs::path& path, int mode) { chmod(path.c_str(), mode_t(mode)); };
    int pipe = -1;
    const struct {
        const char* what;
        std::function<void()> prepare;
        Status status;
        std::function<bool()> holds;
    } kCases[] = {
        {"nothing", [] {}, kNoError, [&] { return Read(file) == kNew; }},
        {"a file", [&] { Put(file, kEarlier); }, kNoError, [&] { return Read(file) == kNew; }},
        {"a longer one", [&] { Put(file, kNew + kNew); }, kNoError, [&] { return Read(file) == kNew; }},
        {"a link", [&] { Put(other, kEarlier), fs::create_symlink("other", file); }, kNoError,
         [&] { return fs::is_symlink(file) && Read(other) == kNew; }},
        {"a link to what isn't there yet", [&] { fs::create_symlink("other", file); }, kNoError,
         [&] { return fs::is_symlink(file) && Read(other) == kNew; }},
        {"a file of two names", [&] { Put(other, kEarlier), fs::create_hard_link(other, file); }, kNoError,
         [&] { return Read(file) == kNew && Read(other) == kEarlier; }},
        {"a private file", [&] { Put(file, kEarlier), forbid(file, 0600); }, kNoError,
         [&] { return Read(file) == kNew && perms(file) == fs::perms(0600); }},
        {"a file that others may write", [&] { Put(file, kEarlier), forbid(file, 0666); }, kNoError,
         [&] { return perms(file) == fs::perms(0666); }},
        {"a protected file", [&] { Put(file, kEarlier), forbid(file, 0444); }, kNoPermission,
         [&] { return Read(file) == kEarlier; }},
        {"a file in a protected folder", [&] { Put(file, kEarlier), forbid(folder, 0555); }, kNoError,
         [&] { return Read(file) == kNew; }},
        {"a longer one there", [&] { Put(file, kNew + kNew), forbid(folder, 0555); }, kNoError,
         [&] { return Read(file) == kNew; }},
        {"nothing in a protected folder", [&] { forbid(folder, 0555); }, kNoPermission,
         [&] { return !fs::exists(file); }},
        {"a folder", [&] { fs::create_directory(file); }, kBadFileName,
         [&] { return fs::is_directory(file); }},
        {"a device", [&] { fs::create_symlink("/dev/full", file); }, kDiskFull,
         [&] { return fs::is_character_file("/dev/full"); }},
        {"a pipe",
         [&] {
             mkfifo(file.c_str(), 0600);
             pipe = open(file.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
         },
         kNoError,
         [&] {
             std::string read(100, 0);
             read.resize(size_t(std::max<ssize_t>(::read(pipe, read.data(), read.size()), 0)));
             close(pipe);
             return fs::is_fifo(file) && read == kNew;
         }},
    };
    const PlainUser user;
    for (const auto& each : kCases) {
        each.prepare();
        const auto count = std::distance(fs::directory_iterator(folder), {});
        EXPECT_EQ(Write(file), each.status) << each.what;
        EXPECT_TRUE(each.holds()) << each.what;
        EXPECT_LE(std::distance(fs::directory_iterator(folder), {}), count + 1) << each.what;
        forbid(folder, 0755);
        for (const fs::path& path : std::vector<fs::path>(fs::directory_iterator(folder), {})) {
            EXPECT_TRUE(path == file || path == other) << path << " was left by " << each.what;
            fs::remove_all(path);
        }
    }
}

TEST_F(Drafts, LeaveTheEarlierFileWhereThereIsNoRoom) {
    const PlainUser user;
    for (const int mode : {0755, 0555}) {
        Put(file, kEarlier);
        chmod(folder.c_str(), mode_t(mode));
        {
            const LittleRoom room(kEarlier.size() + 2);
            EXPECT_EQ(Write(file), kDiskFull);
        }
        FileDraft draft;
        EXPECT_EQ(Begin(draft, file, kNew), kNoError);
        const LittleRoom room(kEarlier.size() + 2); // from now on
        EXPECT_EQ(draft.PutInPlace(), mode == 0755 ? kNoError : kDiskFull) << "only a copy needs more";
        EXPECT_EQ(Read(file), mode == 0755 ? kNew : kEarlier);
        chmod(folder.c_str(), 0755);
        EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 1);
    }
}

TEST_F(Drafts, OfOneFileDontMix) {
    FileDraft first, second, third;
    EXPECT_EQ(Begin(first, file, "first"), kNoError);
    EXPECT_EQ(Begin(second, file, "the second"), kNoError);
    EXPECT_EQ(Begin(third, file, "3"), kNoError);
    EXPECT_EQ(second.PutInPlace(), kNoError);
    EXPECT_EQ(first.PutInPlace(), kNoError);
    third.Discard();
    EXPECT_EQ(Read(file), "first");
}

TEST_F(Drafts, MayComeFromAnotherDisk) {
    const fs::path memory = "/dev/shm", start = fs::exists(memory) ? memory : folder,
                   finished = start / folder.filename() += "-finished";
    for (const char* what : {"a new file", "an earlier one"}) {
        Put(finished, kNew);
        FileSpecOwner spec;
        ASSERT_EQ(MakeFileSpec(finished.c_str(), spec), kNoError);
        EXPECT_EQ(FileSystem().ReplaceHostFile(spec.get(), file.c_str()), kNoError) << what;
        EXPECT_EQ(Read(file), kNew) << what;
        EXPECT_FALSE(fs::exists(finished)) << what;
        Put(file, kEarlier);
    }
    EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 1);
}

TEST_F(Drafts, TakeTheLongestNamesAndKeepTheOwner) {
    const fs::path longest = folder / std::string(255, 'n');
    Put(longest, kEarlier);
    Give(longest);
    struct stat before, after;
    stat(longest.c_str(), &before);
    EXPECT_EQ(Write(longest), kNoError);
    stat(longest.c_str(), &after);
    EXPECT_EQ(Read(longest), kNew);
    EXPECT_EQ(after.st_uid, before.st_uid);
    EXPECT_EQ(after.st_gid, before.st_gid);
}
} // namespace
