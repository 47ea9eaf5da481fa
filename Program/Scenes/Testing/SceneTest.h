// Tests that work a module as a person does: they play scenes in their own process and look at the document.
// The test program links OrvaneScenes.
//
//     struct KnifeTest : SceneTest {
//         KnifeTest() : SceneTest({"Knife"}) {}
//     };
//     TEST_F(KnifeTest, CutsAnOvalInTwo) {
//         Play("oval 100,100 300,250\n tool Knife\n drag 80,120 330,180");
//         EXPECT_EQ(Objects().size(), 2u);
//     }
//
// MakeReport (Platform/Host/Output/Report/Report.h) tells all that the document holds, as values that
// compare.
#pragma once

#include "Platform/Host/Application.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Output/Report/Report.h"

#include <cstdlib>
#include <functional>
#include <gtest/gtest.h>
#include <memory>

class Player;

// For tests of other kinds: gives these answers, as `answer` does in scenes, to what the work asks. One that
// isn't asked for fails the test.
void Answering(const std::vector<std::string>& answers, const std::function<void()>& work);

// Points of the page; equal within a hundredth.
struct SceneBounds {
    double left, top, right, bottom;
    bool operator==(const SceneBounds& other) const;
};
std::ostream& operator<<(std::ostream& stream, const SceneBounds& bounds);

// Makes a Japanese system while it stands. A test has it as its first base.
struct JapaneseSystem {
    JapaneseSystem() { setenv("ORVANE_DOUBLE_BYTE", "1", 1); }
    ~JapaneseSystem() { unsetenv("ORVANE_DOUBLE_BYTE"); }
};
// With testing::Bool() a test runs on an ordinary system and on a Japanese one.
class OnEachSystem : public testing::WithParamInterface<bool> {
    const std::unique_ptr<JapaneseSystem> japanese{GetParam() ? new JapaneseSystem : nullptr};
};

class SceneTest : public testing::Test {
protected:
    // Loads the modules, named as their targets are, and begins a document of 612 x 792 points.
    explicit SceneTest(const std::vector<std::string>& modules = {});
    ~SceneTest() override;

    // An act that can't be done fails the test. An answer must be asked for within the same text.
    void Play(const std::string& text);
    void PlayFile(const std::string& path);

    // Why the text can't be played, without file and line; empty when it can.
    std::string FailureOf(const std::string& text);

    // An act of the test's own, which may also come in the middle of a drag.
    void AddAct(const char* name, const std::function<void()>& act);

    // The path of a file that a scene writes; the folder goes with the test.
    std::string Written(const std::string& name) const;

    // Of the current page, the lowest first; and in the order in which they were selected.
    static std::vector<ObjectRef> Objects();
    static std::vector<ObjectRef> Selected();
    static SceneBounds BoundsOf(ObjectRef object);

    // What the view shows, with handles and feedback, as 0xRRGGBB: at a point of the page, and all of it.
    static uint32_t PixelAt(double x, double y);
    static std::vector<uint32_t> ViewPixels();

    Application application;

private:
    std::string folder;
    std::unique_ptr<Player> player;
};
