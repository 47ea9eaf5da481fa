#include "Platform/Host/Objects/Testing/OpenDocument.h"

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
    LineStyleDescription line;
    host->GetLineStyleDescription(host->GetObjectLineStyle(rect), &line);
    EXPECT_EQ(line.dash.lengths[0], 3 * kFixedOne);
    host->DisposeLineStyleDescription(&line);

    SavedObjectInfo info;
    host->GetSavedObjectInfo(saved, &info);
    EXPECT_EQ(info.objectCount, 4);
    host->DisposeObject(read);
    host->DisposeBlock(saved);
}

// Blocks come unchecked from files: each is read or refused, and nothing stays behind.
TEST_F(SavedObjects, DamagedBlocksAreRefused) {
    const ObjectRef group = MakePicture();
    AnyBlock saved;
    ASSERT_EQ(host->SerializeObject(group, &saved), kNoError);
    const auto* const bytes = static_cast<const uint8_t*>(static_cast<void*>(saved));
    const std::vector<uint8_t> whole(bytes, bytes + host->GetBlockSize(saved));
    for (size_t size = 0; size < whole.size(); ++size) {
        host->ResizeBlock(&saved, int64_t(size));
        ASSERT_EQ(host->DeserializeObject(saved), kNoObject) << size;
    }
    host->ResizeBlock(&saved, int64_t(whole.size()));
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
