// Every sample scene is played by the program, with all modules, in a folder of its own.
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

namespace fs = std::filesystem;

namespace {
std::vector<std::string> SceneNames() {
    std::vector<std::string> names;
    for (const auto& file : fs::directory_iterator("Samples/Scenes"))
        if (file.path().extension() == ".scene") names.push_back(file.path().stem());
    std::ranges::sort(names);
    return names;
}

// Some are for a Japanese system, as their comments say.
std::string EnvironmentOf(const std::string& scene) {
    constexpr const char* kJapanese = "ORVANE_DOUBLE_BYTE=1 ";
    std::ifstream file(scene);
    const std::string text(std::istreambuf_iterator<char>(file), {});
    return text.find(kJapanese) == std::string::npos ? "" : kJapanese;
}

struct SampleScene : testing::TestWithParam<std::string> {};
} // namespace

TEST_P(SampleScene, PlaysAndWritesSomething) {
    std::string folder = testing::TempDir() + "sample-XXXXXX";
    ASSERT_TRUE(mkdtemp(folder.data()));
    const std::string program = fs::absolute(MODULE_FOLDER "/orvane");
    const std::string scene = fs::absolute("Samples/Scenes/" + GetParam() + ".scene");
    EXPECT_EQ(std::system(("cd '" + folder + "' && " + EnvironmentOf(scene) + "'" + program + "' play '" +
                           scene + "'")
                              .c_str()),
              0);
    EXPECT_FALSE(fs::is_empty(folder));
    fs::remove_all(folder);
}

INSTANTIATE_TEST_SUITE_P(Scenes, SampleScene, testing::ValuesIn(SceneNames()), [](const auto& scene) {
    std::string name = scene.param;
    std::ranges::replace_if(
        name, [](char character) { return !std::isalnum(uint8_t(character)); }, '_');
    return name;
});
