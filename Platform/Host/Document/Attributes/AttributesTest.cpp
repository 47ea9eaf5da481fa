#include "Platform/Host/Document/Attributes/Attributes.h"

#include "Platform/Host/Desk/Dialogs/Dialogs.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Objects/Testing/OpenDocument.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Windows/User/Person.h"

#include <cstdlib>

namespace {
class Attributes : public OpenDocument {};

void ExpectNear(RGBColor color, RGBColor expected, int error) {
    EXPECT_LE(std::abs(color.red - expected.red), error)
        << expected.red << ' ' << expected.green << ' ' << expected.blue;
    EXPECT_LE(std::abs(color.green - expected.green), error);
    EXPECT_LE(std::abs(color.blue - expected.blue), error);
}
} // namespace

TEST_F(Attributes, ColoursKeepTheirValuesThroughEveryModel) {
    const RGBColor colors[] = {
        {0, 0, 0},      {0xFFFF, 0xFFFF, 0xFFFF}, {0xFFFF, 0, 0},  {0, 0xFFFF, 0}, {0, 0, 0xFFFF},
        {0xFFFF, 0, 1}, {12345, 54321, 33333},    {100, 200, 300}, {7, 7, 7}};
    for (const RGBColor color : colors) {
        CMYKColor inks;
        HSVColor hsv;
        RGBColor back;
        RGBToCMYK(color, &inks);
        host->CMYKToRGB(inks, &back);
        ExpectNear(back, color, 0);
        host->RGBToHSV(color, &hsv);
        host->HSVToRGB(hsv, &back);
        ExpectNear(back, color, 8);
    }
    RGBColor color;
    host->HSVToRGB({0xFFFF / 3 * 2, 0xFFFF, 0xFFFF}, &color);
    ExpectNear(color, {0, 0, 0xFFFF}, 8);

    ColorSpec lab{};
    lab.model = kModelLab;
    lab.components[0] = 0xFFFF;
    lab.components[1] = lab.components[2] = 0x8000;
    ColorToRGB(&lab, &color);
    ExpectNear(color, {0xFFFF, 0xFFFF, 0xFFFF}, 300);

    ColorSpec spot;
    MakeCMYKColor({0xFFFF, 0, 0, 0}, &spot);
    spot.model = kModelPantone;
    spot.flags = kColorSpot;
    host->CompleteColorSpec(&spot, 0x8000);
    ColorToRGB(&spot, &color);
    ExpectNear(color, {0x7FFF, 0xFFFF, 0xFFFF}, 2);
}

TEST_F(Attributes, LiveAsLongAsTheyAreUsed) {
    ColorSpec color;
    MakeColorFromRGB({1, 2, 3}, &color);
    const AttributeRef fill = NewFill(kFillColor, &color, sizeof(color), "Own");
    const ObjectRef object = InsertShape(kObjKindRect, Rect(0, 0, 1, 1));
    EXPECT_TRUE(AssignObjectFill(object, fill));
    ReleaseAttribute(fill);
    const ObjectRef copy = host->DuplicateObject(object);
    DisposeObject(object);
    EXPECT_EQ(GetFillKind(fill), kFillColor);
    EXPECT_EQ(GetObjectFill(copy), fill);
    AssignObjectFill(copy, {});
    EXPECT_EQ(GetFillKind(fill), kFillNone);
    EXPECT_FALSE(AssignObjectFill(copy, fill)) << "it is gone";
    DisposeObject(copy);
}

TEST_F(Attributes, PlainColoursAreSharedUntilOneIsWrittenTo) {
    ColorSpec color;
    MakeColorFromRGB({1, 2, 3}, &color);
    const AttributeRef first = NewFill(kFillColor, &color, sizeof(color), "");
    EXPECT_EQ(NewFill(kFillColor, &color, sizeof(color), nullptr), first);
    static_cast<ColorSpec*>(GetFillRecord(first))->components[0] = 9;
    const AttributeRef other = NewFill(kFillColor, &color, sizeof(color), "");
    EXPECT_FALSE(other == first);
    EXPECT_EQ(static_cast<ColorSpec*>(GetFillRecord(other))->components[0], 1);

    // Written to and gone, its place may be free or hold a named one of the same colour.
    static_cast<ColorSpec*>(GetFillRecord(other))->components[0] = 9;
    ReleaseAttribute(other);
    const AttributeRef again = NewFill(kFillColor, &color, sizeof(color), "");
    EXPECT_EQ(static_cast<ColorSpec*>(GetFillRecord(again))->components[0], 1);
    static_cast<ColorSpec*>(GetFillRecord(again))->components[0] = 9;
    ReleaseAttribute(again);
    NewFill(kFillColor, &color, sizeof(color), "Named");
    char name[256];
    GetAttributeName(NewFill(kFillColor, &color, sizeof(color), ""), name);
    EXPECT_STREQ(name, "");
}

TEST_F(Attributes, PartsOfALineStyleChangeByThemselves) {
    const ObjectRef line = InsertShape(kObjKindLine, Rect(0, 0, 10, 10));
    const PenRecord pen{3 * kFixedOne, 2 * kFixedOne, 0, 0, 5 * kFixedOne, 1, 1, 0};
    SetObjectLineStyle(line, kFillColor, &pen, sizeof(pen));
    const DashRecord dash{kFixedOne, 2, 0, {kFixedOne, kFixedOne}};
    const LineEndRecord arrow{sizeof(LineEndRecord), -4 * kFixedOne, -12 * kFixedOne,
                              12 * kFixedOne,        {1, 1},         0};
    EXPECT_TRUE(host->SetObjectDash(line, &dash));
    EXPECT_TRUE(host->SetObjectEndArrowhead(line, &arrow, sizeof(arrow)));
    Fixed width, height;
    GetObjectPenSize(line, &width, &height);
    EXPECT_EQ(width, 3 * kFixedOne);
    EXPECT_EQ(GetStartArrowhead(line), nullptr);
    ASSERT_NE(GetEndArrowhead(line), nullptr);
    EXPECT_EQ(GetEndArrowhead(line)->length, 12 * kFixedOne);

    LineStyleDescription none{};
    SetObjectLineStylePart(line, kLineStyleArrows, &none);
    EXPECT_EQ(GetEndArrowhead(line), nullptr);
    EXPECT_TRUE(FindAttribute(GetObjectLineStyle(line))->dash);
    const PenRecord thin{};
    SetObjectLineStyle(line, kFillColor, &thin, sizeof(thin));
    EXPECT_FALSE(IsAttributeVisible(GetObjectLineStyle(line)));
}

TEST_F(Attributes, AStyleStaysWhileObjectsFollowIt) {
    ObjectStyleRecord record{};
    record.fill = hostGlobals->processCyan;
    record.mask = kStyleFill;
    const AttributeRef style = CreateObjectStyle(&record);
    const ObjectRef object = InsertShape(kObjKindRect, Rect(0, 0, 1, 1));
    SetObjectStyle(object, style);
    host->ReleaseObjectStyle(style);
    EXPECT_EQ(host->CountObjectStyles(), 1) << "it is visible";
    GetObjectStyleRecord(style)->hidden = 1;
    for (int again = 0; again < 3; ++again) host->ReleaseObjectStyle(style);
    EXPECT_EQ(host->CountObjectStyles(), 1) << "an object follows it";
    SetObjectStyle(object, {});
    host->ReleaseObjectStyle(style);
    EXPECT_EQ(host->CountObjectStyles(), 0);
}

TEST_F(Attributes, AnObjectThatTakesThoseOfAnotherKeepsNoneOfItsOwn) {
    const ObjectRef plain = InsertShape(kObjKindRect, Rect(0, 0, 1, 1)),
                    other = InsertShape(kObjKindRect, Rect(0, 0, 1, 1));
    AddToSelection(other);
    host->SetSelectionOpacity(100);
    host->SetObjectName(other, "Other");
    CopyObjectAttributes(plain, other);
    ObjectTransparency transparency;
    GetObjectTransparency(other, &transparency);
    EXPECT_EQ(transparency.opacity, 255);
    char name[16];
    EXPECT_FALSE(host->GetObjectName(other, name, sizeof(name)));
}

TEST_F(Attributes, AreChosenInPopups) {
    int command = 0;
    const person::Reaction before =
        person::SetReaction([&](HWND) { return command && person::ChooseMenuItem(command); });
    const HWND owner = GetDocumentWindow();
    EXPECT_EQ(ChooseColourPopup(owner, {}, 10, 10).value, -1) << "the menu is left";
    command = 1;
    EXPECT_EQ(ChooseColourPopup(owner, {}, 10, 10).value, 0);
    command = 2;
    const AttributeRef white = ChooseColourPopup(owner, {}, 10, 10);
    EXPECT_EQ(host->ColorToGray(static_cast<const ColorSpec*>(GetFillRecord(white))), 0xFFFF);
    const AttributeRef dashed = ChooseLineStylePopup(owner, 2, 10, 10);
    EXPECT_TRUE(FindAttribute(dashed) && FindAttribute(dashed)->dash);
    person::SetReaction(before);
}
