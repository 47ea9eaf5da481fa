#include "Platform/Windows/Kernel.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "Platform/Windows/Kernel/Crashes.h"
#include "Platform/Windows/Kernel/Ghostscript.h"
#include "Platform/Windows/Kernel/Paths.h"

#include <climits>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <sys/mman.h>
#include <unistd.h>

using testing::ElementsAre;

namespace {
// A folder of its own, where the settings of the user lie too; the program is in it meanwhile.
class InFolder : public testing::Test {
protected:
    InFolder() : before(std::filesystem::current_path()) {
        std::string name = testing::TempDir() + "KernelXXXXXX";
        folder = mkdtemp(name.data());
        setenv("ORVANE_SETTINGS", (folder + "/orvane").c_str(), 1);
        std::filesystem::current_path(folder);
    }
    ~InFolder() {
        unsetenv("ORVANE_SETTINGS");
        std::filesystem::current_path(before);
        std::filesystem::remove_all(folder);
    }

    std::vector<std::string> Find(const char* pattern) {
        std::vector<std::string> names;
        WIN32_FIND_DATAA found;
        const HANDLE search = FindFirstFileA(pattern, &found);
        for (BOOL more = search != INVALID_HANDLE_VALUE; more; more = FindNextFileA(search, &found))
            names.push_back(found.cFileName);
        FindClose(search);
        return names;
    }
    static void Write(const std::string& path, const std::string& text) { std::ofstream(path) << text; }
    static std::string Read(const std::string& path) {
        std::ifstream stream(path);
        return {std::istreambuf_iterator<char>(stream), {}};
    }

    std::string folder;

private:
    std::filesystem::path before;
};
using KernelFiles = InFolder;
using KernelRegistry = InFolder;
} // namespace

TEST(KernelMemory, BlocksGrow) {
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE | GMEM_DDESHARE, 0);
    EXPECT_EQ(GlobalLock(block), nullptr);

    EXPECT_EQ(GlobalReAlloc(block, 4, GMEM_MOVEABLE | GMEM_ZEROINIT), block);
    std::strcpy(static_cast<char*>(GlobalLock(block)), "abc");
    EXPECT_FALSE(GlobalReAlloc(block, 100, 0)) << "a locked block stays where it is";
    EXPECT_EQ(GlobalReAlloc(block, 100, GMEM_MOVEABLE | GMEM_ZEROINIT), block);
    EXPECT_FALSE(GlobalUnlock(block));
    EXPECT_EQ(GlobalSize(block), 100u);
    const char* text = static_cast<char*>(GlobalLock(block));
    EXPECT_STREQ(text, "abc");
    EXPECT_EQ(text[99], 0);

    EXPECT_FALSE(GlobalFree(block));
    EXPECT_EQ(GlobalFree(block), block);
    EXPECT_EQ(GetLastError(), ERROR_INVALID_HANDLE);
}

TEST(KernelMemory, HeapTakesWhatIsLeftInItAlong) {
    const HANDLE heap = HeapCreate(HEAP_NO_SERIALIZE, 0, 0);
    void* first = HeapAlloc(heap, 0, 10);
    EXPECT_NE(HeapAlloc(heap, HEAP_ZERO_MEMORY, 0), nullptr);
    EXPECT_TRUE(HeapFree(heap, 0, first));
    EXPECT_FALSE(HeapFree(heap, 0, first));
    EXPECT_TRUE(HeapDestroy(heap));
    EXPECT_FALSE(HeapDestroy(heap));
}

TEST_F(KernelFiles, PathsFollowTheChangesOfALargeFolder) {
    std::filesystem::create_directory("many");
    for (int i = 0; i < 120; ++i) Write("many/File" + std::to_string(i), "");
    EXPECT_EQ(NativePath("many/new"), "many/new");
    EXPECT_EQ(NativePath("many/FILE7"), "many/File7");
    Write("many/New", "");
    std::filesystem::rename("many/File7", "many/Moved");
    EXPECT_EQ(NativePath("many/new"), "many/New");
    EXPECT_EQ(NativePath("many/moved"), "many/Moved");
    EXPECT_EQ(NativePath("many/FILE7"), "many/FILE7");

    std::filesystem::remove_all("many");
    std::filesystem::create_directory("many");
    Write("many/Other", "");
    EXPECT_EQ(NativePath("many/other"), "many/Other");
}

TEST_F(KernelFiles, PathsOfWindowsFindTheFile) {
    std::filesystem::create_directories("Dictionaries/Sp\xC3\xA9"
                                        "cial");
    Write("Dictionaries/Sp\xC3\xA9"
          "cial/User.dic",
          "");
    EXPECT_EQ(NativePath("dictionaries\\sp\xE9"
                         "cial\\\\USER.DIC"),
              "Dictionaries/Sp\xC3\xA9"
              "cial/User.dic");
    EXPECT_EQ(NativePath("C:" + folder + "\\new.txt"), folder + "/new.txt");
    EXPECT_EQ(NativePath(".\\dictionaries\\"), "./Dictionaries/");
    EXPECT_EQ(ModuleText("Sp\xC3\xA9"
                         "cial"),
              "Sp\xE9"
              "cial");
    EXPECT_EQ(ModuleText("\xE6\x97\xA5"), "\xE6\x97\xA5");
}

TEST_F(KernelFiles, NamesThatWindowsWouldReadOtherwiseFindTheirFile) {
    std::filesystem::create_directory("S\xE9");
    for (const std::string name : {"S\xE9/a\\b", "\xE9", "\xC3\xA9", "\xC3\x83\xC2\xBC"}) {
        Write(name.c_str(), "");
        EXPECT_EQ(NativePath(ModuleText(name)), name);
    }
    EXPECT_EQ(NativePath("S\xE9\\\xE9"), "S\xE9/\xC3\xA9");
}

TEST_F(KernelFiles, FindNamesByPattern) {
    for (const char* name : {"b.DIC", "a.dic", "notes", "x.dict", "[1].txt"}) Write(name, "123");
    EXPECT_THAT(Find("*.dic"), ElementsAre("a.dic", "b.DIC"));
    EXPECT_THAT(Find((folder + "\\A.?IC").c_str()), ElementsAre("a.dic"));
    EXPECT_THAT(Find("*.*"), ElementsAre(".", "..", "[1].txt", "a.dic", "b.DIC", "notes", "x.dict"));
    EXPECT_THAT(Find("[1].txt"), ElementsAre("[1].txt"));
    EXPECT_THAT(Find("nowhere\\*.dic"), ElementsAre());
    EXPECT_EQ(GetLastError(), ERROR_FILE_NOT_FOUND);

    WIN32_FIND_DATAA found;
    FindClose(FindFirstFileA("notes", &found));
    EXPECT_EQ(found.nFileSizeLow, 3u);
    EXPECT_EQ(found.dwFileAttributes, FILE_ATTRIBUTE_NORMAL);
}

TEST_F(KernelFiles, OneThatIsCutOffWhileItIsReadEndsTheProgramWithASentence) {
    Write("read", "0123456789");
    const int file = open("read", O_RDONLY);
    const auto* const bytes = static_cast<char*>(mmap(nullptr, 10, PROT_READ, MAP_PRIVATE, file, 0));
    close(file);
    std::filesystem::resize_file("read", 0);
    const auto readOn = [bytes] {
        CatchCrashes();
        std::exit(*const_cast<const volatile char*>(bytes));
    };
    EXPECT_EXIT(readOn(), testing::ExitedWithCode(1), "A file became shorter while it was read");
    munmap(const_cast<char*>(bytes), 10);
}

TEST_F(KernelFiles, APostScriptProgramWithoutEndIsEnded) {
    std::ofstream(Ghostscript::kProgram) << "%!PS\n{} loop\n";
    Ghostscript program(folder, {"-sDEVICE=nullpage"}, std::chrono::seconds(1));
    while (!program.Result()) usleep(10'000);
    EXPECT_FALSE(*program.Result());
    EXPECT_TRUE(program.TookTooLong());
}

TEST_F(KernelFiles, CurrentFolder) {
    std::filesystem::create_directory("Inner");
    char path[300];
    std::filesystem::current_path("Inner");
    EXPECT_EQ(GetCurrentDirectoryA(sizeof path, path), folder.size() + 6);
    EXPECT_EQ(path, folder + "/Inner");
    EXPECT_EQ(GetCurrentDirectoryA(5, path), folder.size() + 7);
}

TEST_F(KernelRegistry, ReadsItsFile) {
    std::filesystem::create_directories("orvane");
    Write("orvane/registry.ini",
          "; made by hand\n[HKEY_CURRENT_USER\\Software\\Maker\\Program]\nFolder = \"C:\\Texts\"\n");
    HKEY software, key;
    EXPECT_EQ(RegOpenKeyExA(HKEY_CURRENT_USER, "Software\\Other", 0, KEY_QUERY_VALUE, &key),
              ERROR_FILE_NOT_FOUND);
    ASSERT_EQ(RegOpenKeyExA(HKEY_CURRENT_USER, "Software", 0, KEY_QUERY_VALUE, &software), ERROR_SUCCESS);
    ASSERT_EQ(RegOpenKeyExA(software, "maker\\program", 0, KEY_QUERY_VALUE, &key), ERROR_SUCCESS);

    DWORD type = 0, size = 3;
    BYTE text[20];
    EXPECT_EQ(RegQueryValueExA(key, "folder", nullptr, &type, text, &size), ERROR_MORE_DATA);
    EXPECT_EQ(size, 9u);
    EXPECT_EQ(RegQueryValueExA(key, "folder", nullptr, &type, text, &size), ERROR_SUCCESS);
    EXPECT_STREQ(reinterpret_cast<char*>(text), "C:\\Texts");
    EXPECT_EQ(RegQueryValueExA(key, "other", nullptr, &type, text, &size), ERROR_FILE_NOT_FOUND);
    RegCloseKey(key);
    EXPECT_EQ(RegQueryValueExA(key, "folder", nullptr, &type, text, &size), ERROR_INVALID_HANDLE);
    RegCloseKey(software);
}

TEST(KernelTexts, CodePages) {
    WCHAR wide[10];
    EXPECT_EQ(MultiByteToWideChar(CP_ACP, 0, "\x80\xE9", -1, wide, 10), 3);
    EXPECT_EQ(std::u16string(wide), u"€é");
    EXPECT_EQ(MultiByteToWideChar(932, 0, "\x93\xFA", 2, wide, 10), 1);
    EXPECT_EQ(wide[0], u'日');
    EXPECT_EQ(MultiByteToWideChar(1251, 0, "\xC4\xE0", 2, nullptr, 0), 2);
    EXPECT_EQ(MultiByteToWideChar(1252, 0, "abc", -1, wide, 3), 0);
    EXPECT_EQ(GetLastError(), ERROR_INSUFFICIENT_BUFFER);
    EXPECT_FALSE(IsValidCodePage(7));
    EXPECT_EQ(FromUnicode(u"Ж€"), "?\x80");
    EXPECT_EQ(FromUnicode(u"Жx日", 1251), "\xC6x?");
}

TEST(KernelSystem, MulDivRoundsToTheNearest) {
    const struct {
        int value, numerator, denominator, result;
    } kCases[] = {{7, 1, 2, 4},
                  {-7, 1, 2, -4},
                  {7, 1, -2, -4},
                  {5, 1, 4, 1},
                  {6, 1, 0, -1},
                  {INT_MAX, 2, 1, -1},
                  {INT_MAX, INT_MAX, INT_MAX, INT_MAX}};
    for (const auto& test : kCases)
        EXPECT_EQ(MulDiv(test.value, test.numerator, test.denominator), test.result) << test.value;
}

TEST(KernelSystem, NetworkUserName) {
    char name[260];
    DWORD size = 1;
    EXPECT_EQ(WNetGetUserA("", name, &size), ERROR_MORE_DATA);
    EXPECT_EQ(WNetGetUserA("", name, &size), NO_ERROR);
    EXPECT_EQ(size, std::strlen(name) + 1);
}
