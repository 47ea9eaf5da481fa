#include "TOOLPROJ/Extrude/Testing/ExtrudeTest.h"

#include <gmock/gmock.h>

namespace extrude {
using testing::HasSubstr;

namespace {
struct PaletteTest : ExtrudeTest {
    PaletteTest() { Play("rectangle 200,200 400,300"); }

    static void ExpectAngles(const Vec3& expected) {
        const Vec3 found = MatrixToEuler(Extruded().header.view.orientation);
        const Vec3 apart = Vec3{Degrees(found.x), Degrees(found.y), Degrees(found.z)} - expected;
        EXPECT_LT(Dot3(apart, apart), 1e-6)
            << Degrees(found.x) << ", " << Degrees(found.y) << ", " << Degrees(found.z);
    }
};

TEST_F(PaletteTest, PresetsExtrudeAndTurn) {
    Play("answer click 100 35,60\n in Extrude press 506");
    ExpectAngles({-30, -30, 0});
    Play("answer key escape\n in Extrude press 506");
    ExpectAngles({-30, -30, 0});
    EXPECT_THAT(FailureOf("in Extrude press 507"), HasSubstr("dimmed"));
    Play("undo\n undo\n oval 0,0 50,90\n answer click 100 10,40\n in Extrude press 507");
    EXPECT_EQ(Extruded().header.style, kCircular);
    ExpectAngles({45, 0, 45});
}

TEST_F(PaletteTest, ButtonsTurnInSteps) {
    Play("in Extrude press Apply");
    ExpectAngles({12, 13, 2});
    Play("in Extrude 1120=0 1121=0 1122=0; press Apply; press 500; press 500; press 501");
    ExpectAngles({10, 0, 0});
    Play("in Extrude press 501; press 503");
    ExpectAngles({0, -10, 0});
    Play("in Extrude press 502; press 504");
    ExpectAngles({0, 0, 10});
}

TEST_F(PaletteTest, TheLightIsSetInEveryWay) {
    Play("in Extrude press Apply");
    const struct {
        const char* acts;
        Vec3 position;
    } steps[] = {{"in Extrude X=25 Y=50 Z=75; press Apply", {0.25, 0.5, 0.75}},
                 {"in Extrude drag 127 18,35 500,-20; Front=0; press Apply", {0.94, 0.07, 0}},
                 {"in Extrude click 127 36,70; press Apply", {0.5, 0.92, 0}},
                 {"answer click 100 65,40\n in Extrude press 508", {1, 0.5, 1}}};
    for (const auto& [acts, position] : steps) {
        Play(acts);
        const Vec3 apart = Extruded().header.light.position - position;
        EXPECT_LT(Dot3(apart, apart), 1e-4) << acts;
    }
    Play("answer #00ff00\n in Extrude press 132; \"Ambient light intensity\"=0.2; press Apply");
    EXPECT_EQ(Unpack(Extruded().header.light.color).channels, (std::array<double, 4>{0, 1, 0, 0}));
    EXPECT_NEAR(Extruded().header.material.ambient, 0.2, 1e-9);
}

TEST_F(PaletteTest, ApplyNeedsOneObjectAndTheWholePalette) {
    for (const char* acts :
         {"in Extrude More=no", "in Extrude More=yes\n oval 0,0 9,9\n select all", "select none"}) {
        Play(acts);
        EXPECT_THAT(FailureOf("in Extrude press Apply"), HasSubstr("dimmed")) << acts;
    }
    EXPECT_THAT(FailureOf("in Extrude More=no Style=Sweep"), HasSubstr("hidden"));
}
} // namespace
} // namespace extrude
