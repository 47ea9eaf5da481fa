#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Links/Links.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Testing/OpenDocument.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Storage.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"

#include <cstring>

namespace {
class SavedObjects : public OpenDocument {
protected:
    static ObjectRef MakePicture() {
        const ObjectRef clip = MakeShape(kObjKindOval, Rect(0, 0, 50, 50));
        const ObjectRef rect = MakeShape(kObjKindRect, Rect(0, 0, 100, 100));
        SetClipPathObject(rect, clip);
        ColorSpec color;
        MakeCMYKColor({1, 2, 3, 4}, &color);
        SetObjectFill(rect, kFillColor, &color, sizeof(color), "Sea");
        const DashRecord dash{kFixedOne, 2, 0, {3 * kFixedOne, kFixedOne}};
        host->SetObjectDash(rect, &dash);
        host->SetObjectName(rect, "Backdrop");
        ObjectStyleRecord style{"Sunny", {}, hostGlobals->processYellow, {}, kStyleFill, 0, {}};
        SetObjectStyle(rect, CreateObjectStyle(&style));
        SetObjectInfo(rect, kStyleFill, kInfoStyleMask);
        const ZVFixedPoint centre{0, 0};
        RotateObject(rect, 10 * kFixedOne, &centre);
        return GroupOf({clip, GroupOf({rect})});
    }
};
} // namespace

TEST_F(SavedObjects, ComeBackWhole) {
    const ObjectRef group = MakePicture();
    AnyBlock saved;
    ASSERT_EQ(SerializeObject(group, &saved), kNoError);
    const FixedRect bounds = PlacedAt(group);
    DisposeObject(group);

    const ObjectRef read = DeserializeObject(saved);
    ASSERT_NE(read, kNoObject);
    EXPECT_EQ(PlacedAt(read), bounds);
    const ObjectRef clip = GetMember(read, 0), rect = GetMember(GetMember(read, 1), 0);
    EXPECT_EQ(GetObjectKind(clip), kObjKindOval);
    EXPECT_EQ(GetClipPathObject(rect), clip);
    char name[32];
    GetAttributeName(GetObjectFill(rect), name);
    EXPECT_STREQ(name, "Sea");
    EXPECT_EQ(static_cast<const ColorSpec*>(GetFillRecord(GetObjectFill(rect)))->components[3], 4);
    EXPECT_TRUE(host->GetObjectName(rect, name, sizeof(name)));
    EXPECT_STREQ(name, "Backdrop");
    EXPECT_EQ(host->CountObjectStyles(), 1) << "the document has it still";
    EXPECT_EQ(GetObjectInfo(rect, kInfoStyle), host->FirstObjectStyle().value);
    EXPECT_EQ(GetObjectInfo(rect, kInfoStyleMask), int32_t(kStyleFill));
    LineStyleDescription line;
    GetLineStyleDescription(GetObjectLineStyle(rect), &line);
    EXPECT_EQ(line.dash.lengths[0], 3 * kFixedOne);
    DisposeLineStyleDescription(&line);

    SavedObjectInfo info;
    host->GetSavedObjectInfo(saved, &info);
    EXPECT_EQ(info.objectCount, 4);
    EXPECT_EQ(info.kind, kObjKindGroup);
    DisposeObject(read);

    NewDocumentOfKind(kDocumentIllustration);
    EXPECT_EQ(host->CountObjectStyles(), 0) << "each document has its own";
    DisposeObject(DeserializeObject(saved));
    ASSERT_EQ(host->CountObjectStyles(), 1);
    const ObjectStyleRecord& style = *GetObjectStyleRecord(host->FirstObjectStyle());
    EXPECT_STREQ(style.name, "Sunny");
    EXPECT_EQ(GetFillKind(style.fill), kFillColor);
    DisposeBlock(saved);
}

TEST_F(SavedObjects, BringTheirLinksAndTexts) {
    const ObjectRef text = MakeShape(kObjKindText, Rect(0, 0, 50, 200)),
                    rect = MakeShape(kObjKindRect, Rect(0, 0, 9, 9));
    InsertObject(text);
    ColorSpec red;
    MakeColorFromRGB({0xFFFF, 0, 0}, &red);
    const AttributeRef fill = NewFill(kFillColor, &red, sizeof(red), "Warning");
    TextStyle style{};
    style.fill = fill;
    TextRecord* const edited = hostGlobals->currentView->text;
    InsertText("in red", 6, edited);
    SetTextSelection(0, 6, edited);
    SetTextStyle(kCharFill, &style, 0, edited);
    DrawActiveText();
    const ObjectRef both[2] = {text, rect}, far[2] = {rect, InsertShape(kObjKindOval, Rect(0, 0, 1, 1))};
    NewObjectLink(2, both, FourCC("test"), kLinkMessages, nullptr, 5);
    NewObjectLink(2, far, FourCC("test"), kLinkMessages, nullptr, 6);

    const ObjectRef group = GroupOf({text, rect});
    AnyBlock saved;
    ASSERT_EQ(SerializeObject(group, &saved), kNoError);
    DisposeObject(group);
    ReleaseAttribute(fill);
    // Another attribute takes the number.
    const AttributeRef other = NewFill(kFillColor, &red, sizeof(red), "Other");

    const ObjectRef read = DeserializeObject(saved);
    ASSERT_NE(read, kNoObject);
    const ObjectRef readText = GetMember(read, 0), readRect = GetMember(read, 1);
    const LinkRef link = FindObjectLink(readRect, FourCC("test"), 5);
    EXPECT_EQ(GetObjectLinkMember(link, 0), readText);
    EXPECT_EQ(FindObjectLink(readRect, FourCC("test"), 6), kNoLink) << "its other member stayed behind";
    const OwnedRecord record = RecordOf(readText);
    EXPECT_EQ(CharactersOf(*record), "in red");
    char name[256];
    GetAttributeName(ReadRuns(*record)[0].style.fill, name);
    EXPECT_STREQ(name, "Warning");
    ReleaseAttribute(other);
    DisposeObject(read);
    DisposeBlock(saved);
}

// Blocks come unchecked from files: each is read or refused, and nothing stays behind.
TEST_F(SavedObjects, DamagedBlocksAreRefused) {
    const ObjectRef group = MakePicture();
    AnyBlock saved;
    ASSERT_EQ(SerializeObject(group, &saved), kNoError);
    const auto* const bytes = static_cast<const uint8_t*>(static_cast<void*>(saved));
    const std::vector<uint8_t> whole(bytes, bytes + GetBlockSize(saved));
    for (size_t size = 0; size < whole.size(); ++size) {
        ResizeBlock(&saved, int64_t(size));
        ASSERT_EQ(DeserializeObject(saved), kNoObject) << size;
    }
    ResizeBlock(&saved, int64_t(whole.size()));
    for (size_t i = 0; i < whole.size(); ++i) {
        std::memcpy(static_cast<void*>(saved), whole.data(), whole.size());
        static_cast<uint8_t*>(static_cast<void*>(saved))[i] ^= 0xFF;
        if (const ObjectRef read = DeserializeObject(saved); read != kNoObject) {
            PlacedAt(read);
            DisposeObject(read);
        }
    }
    DisposeBlock(saved);
    DisposeObject(group);
}
