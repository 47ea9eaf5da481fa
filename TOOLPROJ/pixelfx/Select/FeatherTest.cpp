#include "Core/API/ToolRequests.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Undo/Undo.h"
#include "Platform/Windows/User/Person.h"
#include "TOOLPROJ/pixelfx/Commands.h"
#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

namespace {
class Feather : public FilterTest {
protected:
    // The left half of an image of 40 x 1100 pixels.
    Feather() : picture(Picture::Noise(kGrayMode, 40, 1100)) {
        selection.resize(40 * 1100);
        for (size_t i = 0; i < selection.size(); ++i) selection[i] = i % 1100 < 550 ? 255 : 0;
    }
    Picture picture;
};
} // namespace

TEST_F(Feather, SoftensTheSelectionsEdge) {
    constexpr int32_t kRadius = 101;
    const Plane soft = Select(kFeatherCommand, picture,
                              [](HWND dialog) { EXPECT_EQ(host->GetDialogItemValue(dialog, kRadius), 5); });
    EXPECT_EQ(UndoText(), "Undo Feather");
    ASSERT_EQ(soft.size(), selection.size());
    const uint8_t* row = &soft[20 * 1100];
    EXPECT_EQ(row[0], 255);
    EXPECT_EQ(row[500], 255);
    EXPECT_EQ(row[600], 0);
    for (int32_t i = 501; i < 600; ++i) EXPECT_LE(row[i], row[i - 1]) << i;
    EXPECT_NEAR(row[549] + row[550], 255, 2);
    EXPECT_NEAR(row[545], 255 * 0.858, 1); // 4.5 pixels inside, 1.07 deviations of the kernel
    for (size_t i = 0; i < soft.size(); ++i) ASSERT_EQ(soft[i], row[i % 1100]) << i;

    EXPECT_EQ(SelectByMessage(kMsgRunFeather, picture), soft) << "asked for by another module";

    EXPECT_EQ(Select(kFeatherCommand, picture, [](HWND dialog) { person::TypeInto(dialog, kRadius, "0"); }),
              selection);
}

TEST_F(Feather, ChangesNothingWithoutASelectionOrWhenCancelled) {
    EXPECT_EQ(Select(kFeatherCommand, picture, [](HWND dialog) { person::Click(dialog, kCancelItem); }),
              selection);
    selection.clear();
    EXPECT_EQ(Select(kFeatherCommand, picture, [](HWND) { ADD_FAILURE() << "a dialog for nothing"; }),
              Plane());
    EXPECT_TRUE(wasDimmed);
    SelectByMessage(kMsgRunFeather, picture, [](HWND) { ADD_FAILURE() << "a dialog for nothing"; });
}
