#include "Platform/Host/Document/Objects/Testing/OpenDocument.h"
#include "Platform/Host/Document/Text/Storage.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"

#include <cstring>

namespace {
class SavedObjects : public OpenDocument {
protected:
    static ObjectRef MakePicture() {
        const ObjectRef clip = MakeShape(kObjKindOval, Rect(0, 0, 50, 50));
        const ObjectRef rect = MakeShape(kObjKindRect, Rect(0, 0, 100, 100));
        host->SetClipPathObject(rect, clip);
        ColorSpec color;
        host->MakeCMYKColor({1, 2, 3, 4}, &color);
        host->SetObjectFill(rect, kFillColor, &color, sizeof(color), "Sea");
        const DashRecord dash{kFixedOne, 2, 0, {3 * kFixedOne, kFixedOne}};
        host->SetObjectDash(rect, &dash);
        host->SetObjectName(rect, "Backdrop");
        ObjectStyleRecord style{"Sunny", {}, hostGlobals->processYellow, {}, kStyleFill, 0, {}};
        host->SetObjectStyle(rect, host->CreateObjectStyle(&style));
        host->SetObjectInfo(rect, kStyleFill, kInfoStyleMask);
        const ZVFixedPoint centre{0, 0};
        host->RotateObject(rect, 10 * kFixedOne, &centre);
        return GroupOf({clip, GroupOf({rect})});
    }
};
} // namespace

TEST_F(SavedObjects, ComeBackWhole) {
    const ObjectRef group = MakePicture();
    AnyBlock saved;
    ASSERT_EQ(host->SerializeObject(group, &saved), kNoError);
    const FixedRect bounds = PlacedAt(group);
    host->DisposeObject(group);

    const ObjectRef read = host->DeserializeObject(saved);
    ASSERT_NE(read, kNoObject);
    EXPECT_EQ(PlacedAt(read), bounds);
    const ObjectRef clip = host->GetMember(read, 0), rect = host->GetMember(host->GetMember(read, 1), 0);
    EXPECT_EQ(host->GetObjectKind(clip), kObjKindOval);
    EXPECT_EQ(host->GetClipPathObject(rect), clip);
    char name[32];
    host->GetAttributeName(host->GetObjectFill(rect), name);
    EXPECT_STREQ(name, "Sea");
    EXPECT_EQ(static_cast<const ColorSpec*>(host->GetFillRecord(host->GetObjectFill(rect)))->components[3],
              4);
    EXPECT_TRUE(host->GetObjectName(rect, name, sizeof(name)));
    EXPECT_STREQ(name, "Backdrop");
    EXPECT_EQ(host->CountObjectStyles(), 1) << "the document has it still";
    EXPECT_EQ(host->GetObjectInfo(rect, kInfoStyle), host->FirstObjectStyle().value);
    EXPECT_EQ(host->GetObjectInfo(rect, kInfoStyleMask), int32_t(kStyleFill));
    LineStyleDescription line;
    host->GetLineStyleDescription(host->GetObjectLineStyle(rect), &line);
    EXPECT_EQ(line.dash.lengths[0], 3 * kFixedOne);
    host->DisposeLineStyleDescription(&line);

    SavedObjectInfo info;
    host->GetSavedObjectInfo(saved, &info);
    EXPECT_EQ(info.objectCount, 4);
    EXPECT_EQ(info.kind, kObjKindGroup);
    host->DisposeObject(read);

    host->NewDocumentOfKind(kDocumentIllustration);
    EXPECT_EQ(host->CountObjectStyles(), 0) << "each document has its own";
    host->DisposeObject(host->DeserializeObject(saved));
    ASSERT_EQ(host->CountObjectStyles(), 1);
    const ObjectStyleRecord& style = *host->GetObjectStyleRecord(host->FirstObjectStyle());
    EXPECT_STREQ(style.name, "Sunny");
    EXPECT_EQ(host->GetFillKind(style.fill), kFillColor);
    host->DisposeBlock(saved);
}

TEST_F(SavedObjects, BringTheirLinksAndTexts) {
    const ObjectRef text = MakeShape(kObjKindText, Rect(0, 0, 50, 200)),
                    rect = MakeShape(kObjKindRect, Rect(0, 0, 9, 9));
    host->InsertObject(text);
    ColorSpec red;
    host->MakeColorFromRGB({0xFFFF, 0, 0}, &red);
    const AttributeRef fill = host->NewFill(kFillColor, &red, sizeof(red), "Warning");
    TextStyle style{};
    style.fill = fill;
    TextRecord* const edited = hostGlobals->currentView->text;
    host->InsertText("in red", 6, edited);
    host->SetTextSelection(0, 6, edited);
    host->SetTextStyle(kCharFill, &style, 0, edited);
    host->DrawActiveText();
    const ObjectRef both[2] = {text, rect}, far[2] = {rect, InsertShape(kObjKindOval, Rect(0, 0, 1, 1))};
    host->NewObjectLink(2, both, FourCC("test"), kLinkMessages, nullptr, 5);
    host->NewObjectLink(2, far, FourCC("test"), kLinkMessages, nullptr, 6);

    const ObjectRef group = GroupOf({text, rect});
    AnyBlock saved;
    ASSERT_EQ(host->SerializeObject(group, &saved), kNoError);
    host->DisposeObject(group);
    host->ReleaseAttribute(fill);
    // Another attribute takes the number.
    const AttributeRef other = host->NewFill(kFillColor, &red, sizeof(red), "Other");

    const ObjectRef read = host->DeserializeObject(saved);
    ASSERT_NE(read, kNoObject);
    const ObjectRef readText = host->GetMember(read, 0), readRect = host->GetMember(read, 1);
    const LinkRef link = host->FindObjectLink(readRect, FourCC("test"), 5);
    EXPECT_EQ(host->GetObjectLinkMember(link, 0), readText);
    EXPECT_EQ(host->FindObjectLink(readRect, FourCC("test"), 6), kNoLink) << "its other member stayed behind";
    const OwnedRecord record = RecordOf(readText);
    EXPECT_EQ(CharactersOf(*record), "in red");
    char name[256];
    host->GetAttributeName(ReadRuns(*record)[0].style.fill, name);
    EXPECT_STREQ(name, "Warning");
    host->ReleaseAttribute(other);
    host->DisposeObject(read);
    host->DisposeBlock(saved);
}

// Blocks come unchecked from files: each is read or refused, and nothing stays behind.
TEST_F(SavedObjects, DamagedBlocksAreRefused) {
    const ObjectRef group = MakePicture();
    AnyBlock saved;
    ASSERT_EQ(host->SerializeObject(group, &saved), kNoError);
    const auto* const bytes = static_cast<const uint8_t*>(static_cast<void*>(saved));
    const std::vector<uint8_t> whole(bytes, bytes + GetBlockSize(saved));
    for (size_t size = 0; size < whole.size(); ++size) {
        ResizeBlock(&saved, int64_t(size));
        ASSERT_EQ(host->DeserializeObject(saved), kNoObject) << size;
    }
    ResizeBlock(&saved, int64_t(whole.size()));
    for (size_t i = 0; i < whole.size(); ++i) {
        std::memcpy(static_cast<void*>(saved), whole.data(), whole.size());
        static_cast<uint8_t*>(static_cast<void*>(saved))[i] ^= 0xFF;
        if (const ObjectRef read = host->DeserializeObject(saved); read != kNoObject) {
            PlacedAt(read);
            host->DisposeObject(read);
        }
    }
    host->DisposeBlock(saved);
    host->DisposeObject(group);
}
