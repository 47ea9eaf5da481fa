#include "Program/Scenes/Testing/SceneTest.h"

#include "Platform/Host/Desk/Commands/Reach.h"
#include "Platform/Host/Desk/Input/ViewInput.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Preferences/Preferences.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Testing/Screen.h"
#include "Program/Scenes/Windows.h"

#include <cmath>
#include <fstream>
#include <iterator>

void Answering(const std::vector<std::string>& answers, const std::function<void()>& work) {
    Player player;
    player.AddAct({"work", "", 0, 0, Act::kAtStart, [&](Player&, const Words&) { work(); }});
    std::string scene;
    for (const std::string& answer : answers) scene += "answer " + answer + '\n';
    try {
        player.Play(scene + "work", "scene");
    } catch (const Failure& failure) {
        ADD_FAILURE() << failure.what() << "\nin\n" << scene;
    }
}

bool SceneBounds::operator==(const SceneBounds& other) const {
    const auto near = [](double first, double second) { return std::abs(first - second) < 0.01; };
    return near(left, other.left) && near(top, other.top) && near(right, other.right) &&
           near(bottom, other.bottom);
}

std::ostream& operator<<(std::ostream& stream, const SceneBounds& bounds) {
    return stream << bounds.left << ',' << bounds.top << ' ' << bounds.right << ',' << bounds.bottom;
}

SceneTest::SceneTest(const std::vector<std::string>& modules) : folder(testing::TempDir() + "scene-XXXXXX") {
    EXPECT_TRUE(mkdtemp(folder.data()));
    LeavePreferencesAlone();
    const std::filesystem::path beside = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    std::vector<std::string> paths;
    for (const std::string& module : modules) paths.push_back(beside / (module + ".ZVT"));
    player = std::make_unique<Player>(folder);
    application.LoadModules(paths);
    Play("new");
}

SceneTest::~SceneTest() {
    FailureOf("new"); // the modules see their document close
    player.reset();
    std::filesystem::remove_all(folder);
}

void SceneTest::Play(const std::string& text) {
    try {
        player->Play(text, "scene");
    } catch (const Failure& failure) {
        ADD_FAILURE() << failure.what() << "\nin\n" << text;
    }
}

void SceneTest::PlayFile(const std::string& path) {
    std::ifstream file(path);
    ASSERT_TRUE(file) << path;
    try {
        player->Play({std::istreambuf_iterator<char>(file), {}}, path);
    } catch (const Failure& failure) {
        ADD_FAILURE() << failure.what();
    }
}

std::string SceneTest::FailureOf(const std::string& text) {
    try {
        player->Play(text, "");
        return "";
    } catch (const Failure& failure) {
        ForgetFailures();
        const std::string whole = failure.what();
        return whole.substr(whole.find(": ") + 2);
    }
}

void SceneTest::AddAct(const char* name, const std::function<void()>& act) {
    player->AddAct({name, "", 0, 0, Act::kAnyTime, [act](Player&, const Words&) { act(); }});
}

std::string SceneTest::Written(const std::string& name) const {
    return player->FileToWrite(name);
}

std::vector<ObjectRef> SceneTest::Objects() {
    return PageObjects();
}

std::vector<ObjectRef> SceneTest::Selected() {
    return SelectedObjects();
}

SceneBounds SceneTest::BoundsOf(ObjectRef object) {
    FixedRect bounds;
    host->GetObjectPlacedBounds(object, &bounds);
    return {ToPoints(bounds.left), ToPoints(bounds.top), ToPoints(bounds.right), ToPoints(bounds.bottom)};
}

uint32_t SceneTest::PixelAt(double x, double y) {
    const person::Place place = InView({x, y});
    PaintForPicture();
    UpdateWindow(place.window);
    const HDC context = GetDC(place.window);
    const COLORREF color = GetPixel(context, int(place.x), int(place.y));
    ReleaseDC(place.window, context);
    return uint32_t(GetRValue(color)) << 16 | uint32_t(GetGValue(color)) << 8 | GetBValue(color);
}

std::vector<uint32_t> SceneTest::ViewPixels() {
    PaintForPicture();
    return WindowPixels(DocumentView());
}
