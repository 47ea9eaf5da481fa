// Written files are changed before they are read.
#include "Platform/Host/Document/Documents/Documents.h"
#include "TOOLPROJ/legacydoc/Tests/Fixture.h"

#include <cstring>

namespace {
using testing::ElementsAre;
using testing::HasSubstr;

constexpr size_t kDocRecord = 56 + 128, kRecords = kDocRecord + 2100 + 48;

constexpr size_t Field(size_t record, size_t offset) {
    return kRecords + 86 * record + offset;
}

struct Damage : LegacyTest {
    // Records 3 and 4 in the group 5, then 6.
    std::vector<uint8_t> Drawing() {
        Play("new\n rectangle 10,10 50,50\n polygon 60,10 90,10 70,50\n select all\n menu Group\n"
             "text 20,100 \"Words\"\n save out.zvs");
        return BytesOfFile(Written("out.zvs"));
    }
    static std::vector<uint8_t> With(std::vector<uint8_t> file, size_t offset, int16_t value) {
        std::memcpy(&file[offset], &value, sizeof value);
        return file;
    }
    static void Close() { CloseDocument(hostGlobals->hostServices->documents->GetCurrentDocument()); }
};

TEST_F(Damage, ADamagedObjectIsLeftOutWithOneNotice) {
    const std::vector<uint8_t> file = Drawing();
    const struct {
        size_t offset;
        int16_t value;
        size_t objects, members;
    } cases[] = {
        {Field(3, 8), 12, 2, 1},     // no such type
        {Field(4, 22), 16, 2, 1},    // fewer points than it counts
        {Field(4, 20), 9, 2, 1},     // no such block
        {Field(6, 22), 60, 1, 2},    // a text cut short
        {Field(5, 18), 30000, 1, 0}, // a group's data outside its block
    };
    for (const auto& [offset, value, objects, members] : cases) {
        const size_t alerts = MakeReport().alerts.size();
        ASSERT_TRUE(Open(With(file, offset, value)).Succeeded());
        const Report report = MakeReport();
        ASSERT_EQ(report.pages[0].objects.size(), objects) << offset;
        EXPECT_EQ(report.pages[0].objects[0].members.size(), members) << offset;
        ASSERT_EQ(report.alerts.size(), alerts + 1);
        EXPECT_THAT(report.alerts.back(), HasSubstr("unrecognizable data"));
    }
}

TEST_F(Damage, ADamagedSectionFailsTheReading) {
    const std::vector<uint8_t> file = Drawing();
    for (const auto& [offset, value] : {std::pair<size_t, int16_t>{kDocRecord, 2},
                                        {kDocRecord + 170, 8},
                                        {kDocRecord + 208, 2},
                                        {kDocRecord + 112, -1},
                                        {58, 0x7FFF},
                                        {58, -1}})
        EXPECT_EQ(Open(With(file, offset, value)).result, kFileFailed) << offset;
    for (size_t size = 0; size < file.size(); size += 97)
        EXPECT_EQ(Open({file.begin(), file.end() - ptrdiff_t(size) - 1}).result, kFileFailed) << size;
    EXPECT_THAT(Open(With(file, 52, 104 << 8 | 1)).message, HasSubstr("version is unsupported"));
    EXPECT_EQ(Open(With(file, 52, 108 << 8 | 1)).result, kFileNotRecognised);
    EXPECT_EQ(host->CountDocuments(), 1);
}

TEST_F(Damage, RingsOfGroupsAndChainsEnd) {
    std::vector<uint8_t> file = With(With(Drawing(), Field(3, 36), 4), Field(4, 36), 3);
    const uint8_t members[] = {2, 0, 3, 0, 4, 0};
    std::search(file.begin() + Field(7, 0), file.end(), members, members + 6)[4] = 5;
    ASSERT_TRUE(Open(file).Succeeded());
    EXPECT_THAT(Kinds(), ElementsAre("group", "text"));
    EXPECT_EQ(host->CountMembers(Objects()[0]), 1);
}

// The sanitizers judge.
TEST_F(Damage, NoByteOfRecordsOrDataDoesHarm) {
    const std::vector<uint8_t> file = Drawing();
    for (size_t at = Field(3, 0); at < Field(7, 0) + 420; ++at) {
        std::vector<uint8_t> changed = file;
        changed[at] = at % 2 ? 0x7F : 0xFF;
        if (Open(changed).Succeeded()) Close();
    }
    EXPECT_EQ(host->CountDocuments(), 1);
}
} // namespace
