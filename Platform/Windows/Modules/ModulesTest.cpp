#include "Platform/Windows/Modules.h"

#include <cstring>
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

static constexpr char kModule[] = MODULE_FOLDER "/WindowsTestModule.DLL";

static std::string Text(HMODULE module, UINT id, int size = 100) {
    std::string text(100, 'x');
    const int length = LoadStringA(module, id, text.data(), size);
    EXPECT_EQ(text[size_t(length)], 0);
    return text.substr(0, size_t(length));
}

TEST(Modules, LoadedModuleKnowsItsHandleAndKeepsItWhenLoadedAgain) {
    const HMODULE module = LoadLibraryA(kModule);
    ASSERT_TRUE(module) << GetModuleLoadError();
    EXPECT_EQ(LoadLibraryA(kModule), module);
    const auto ownHandle = reinterpret_cast<uint32_t (*)()>(GetProcAddress(module, "OwnHandle"));
    ASSERT_NE(ownHandle, nullptr);
    EXPECT_EQ(ownHandle(), module.Number());
    EXPECT_FALSE(GetModuleBeingLoaded());
    EXPECT_EQ(GetProcAddress(module, "malloc"), nullptr) << "what its libraries export isn't its own";

    EXPECT_TRUE(FreeLibrary(module));
    EXPECT_EQ(Text(module, 15), "Last of its table") << "it was loaded twice";
    EXPECT_TRUE(FreeLibrary(module));
    EXPECT_FALSE(FreeLibrary(module));
    EXPECT_EQ(Text(module, 15), "");
    EXPECT_EQ(LoadLibraryA(kModule), module);
    FreeLibrary(module);
}

TEST(Modules, TextsOfTheStringTable) {
    const HMODULE module = LoadLibraryA(kModule);
    EXPECT_EQ(Text(module, 15), "Last of its table");
    EXPECT_EQ(Text(module, 16), "First of its table");
    EXPECT_EQ(Text(module, 17), "Caf\xE9 \x96 5 \x80");
    EXPECT_EQ(Text(module, 18), std::string("Dictionary\0*.dic\0", 17));
    EXPECT_EQ(Text(module, 16, 6), "First");
    EXPECT_EQ(Text(module, 19), "");
    EXPECT_EQ(Text(module, 1000), "");
    EXPECT_EQ(Text(HMODULE(), 16), "");
    FreeLibrary(module);
}

TEST(Modules, ResourcesByNameAndNumber) {
    const HMODULE module = LoadLibraryA(kModule);
    const HRSRC named = FindResourceA(module, "NUMBERS", "data");
    ASSERT_TRUE(named);
    EXPECT_EQ(SizeofResource(module, named), 6u);
    EXPECT_EQ(std::memcmp(LockResource(LoadResource(module, named)), "\1\0\2\0\3\0", 6), 0);
    EXPECT_EQ(FindResourceA(module, "#7", "DATA"), FindResourceA(module, MAKEINTRESOURCEA(7), "DATA"));
    EXPECT_FALSE(FindResourceA(module, MAKEINTRESOURCEA(8), "DATA"));
    EXPECT_FALSE(FindResourceA(HMODULE(), MAKEINTRESOURCEA(7), "DATA"));

    std::vector<std::string> names;
    const auto collect = [](HMODULE, const char*, char* name, LPARAM data) {
        const uintptr_t number = reinterpret_cast<uintptr_t>(name);
        reinterpret_cast<std::vector<std::string>*>(data)->push_back(number < 0x10000 ? std::to_string(number)
                                                                                      : name);
        return TRUE;
    };
    EXPECT_TRUE(EnumResourceNamesA(module, "DATA", collect, LPARAM(&names)));
    EXPECT_THAT(names, ElementsAre("NUMBERS", "5", "7"));
    EXPECT_FALSE(EnumResourceNamesA(module, "NONE", collect, LPARAM(&names)));
    FreeLibrary(module);
}

TEST(Modules, BadFilesAreRefusedWithOneSentence) {
    std::ifstream stream(kModule, std::ios::binary);
    const std::string good{std::istreambuf_iterator<char>(stream), {}};
    ASSERT_GT(good.size(), 10000u);
    const std::string path = testing::TempDir() + "Bad.ZVT";

    const size_t sizes[] = {0, 10, 64, 1000, good.size() / 2, good.size() - 1};
    for (const size_t size : sizes) {
        std::ofstream(path, std::ios::binary) << good.substr(0, size);
        EXPECT_FALSE(LoadLibraryA(path.c_str())) << size;
        EXPECT_EQ(GetModuleLoadError(), "The file " + path + " is no library, or it is damaged.") << size;
    }
    // Parts that never arrived, in a file of the right size.
    for (const size_t start : {0, 0x400}) {
        std::string holed = good;
        std::fill_n(holed.begin() + ptrdiff_t(start), 0x800, char(0));
        std::ofstream(path, std::ios::binary) << holed;
        EXPECT_FALSE(LoadLibraryA(path.c_str())) << start;
    }
    std::filesystem::remove(path);
    EXPECT_FALSE(LoadLibraryA(path.c_str()));
    EXPECT_EQ(GetModuleLoadError(), "The file " + path + " can't be read: No such file or directory.");
    EXPECT_FALSE(LoadLibraryA(testing::TempDir().c_str()));
    EXPECT_FALSE(AddResourceFile(kModule));
    EXPECT_THAT(GetModuleLoadError(), HasSubstr("holds no resources, or it is damaged."));
}
