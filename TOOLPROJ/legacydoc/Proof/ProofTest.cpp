// Reader and writer, each held against code that knows the format but not the module.
#include "Core/API/Connectors.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Program/Scenes/Testing/SceneTest.h"
#include "TOOLPROJ/legacydoc/Proof/Drawing.h"
#include "TOOLPROJ/legacydoc/Proof/Parser.h"

#include <fstream>
#include <gmock/gmock.h>
#include <iterator>

namespace proof {
namespace {
using testing::ElementsAre;

struct Proof : SceneTest {
    Proof() : SceneTest({"legacydoc", "Gradient", "measure", "connectors", "pathtext", "textkit"}) {}

    std::string SavedOval() {
        Play("oval 0,0 30,10");
        AnyBlock block = nullptr;
        host->SerializeObject(Objects().back(), &block);
        std::string bytes(static_cast<const char*>(static_cast<void*>(block)),
                          size_t(host->GetBlockSize(block)));
        host->DisposeBlock(block);
        return bytes;
    }

    void Open(const Builder& builder, const std::string& answers = {}) {
        const std::string path = Written("built.zvs");
        std::ofstream(path, std::ios::binary) << builder.File();
        Play(answers + "\nopen \"" + path + '"');
    }

    ParsedFile Saved() {
        Play("save written.zvs");
        std::ifstream file(Written("written.zvs"), std::ios::binary);
        return ParsedFile({{std::istreambuf_iterator<char>(file), {}}});
    }

    static ObjectRef ObjectAt(double left, double top) {
        for (const ObjectRef object : Objects())
            if (const SceneBounds bounds = BoundsOf(object); bounds.left == left && bounds.top == top)
                return object;
        throw std::out_of_range("No object begins there.");
    }

    static void ExpectAttributes();
};

std::string KindOf(const ReportedObject& object) {
    return object.kind == "tool" ? object.owner : object.kind;
}

std::string DetailOf(const ReportedObject& object) {
    if (object.members.empty()) return object.text.value_or(object.outline);
    std::string kinds;
    for (const ReportedObject& member : object.members)
        kinds += KindOf(member) + (member.members.empty() ? "" : '(' + DetailOf(member) + ')');
    return kinds;
}

void ExpectStated(const std::vector<ReportedObject>& objects, const std::vector<Stated>& stated) {
    EXPECT_EQ(objects.size(), stated.size());
    for (size_t i = 0; i < std::min(objects.size(), stated.size()); ++i) {
        SCOPED_TRACE(testing::Message() << "object " << i << ": " << objects[i]);
        ASSERT_EQ(KindOf(objects[i]), stated[i].kind);
        if (stated[i].box) {
            EXPECT_THAT(objects[i].bounds, testing::Pointwise(testing::DoubleNear(0.01), *stated[i].box));
        }
        if (!stated[i].detail.empty()) {
            EXPECT_EQ(DetailOf(objects[i]), stated[i].detail);
        }
    }
}

std::vector<Fixed> DashOf(ObjectRef object) {
    LineStyleDescription style{};
    host->GetLineStyleDescription(host->GetObjectLineStyle(object), &style);
    std::vector<Fixed> lengths(style.dash.lengths,
                               style.dash.lengths + (style.hasDash ? style.dash.count : 0));
    host->DisposeLineStyleDescription(&style);
    return lengths;
}

// What the report doesn't tell.
void Proof::ExpectAttributes() {
    Fixed width = 0, height = 0;
    host->GetObjectPenSize(ObjectAt(10.25, 20.5), &width, &height);
    EXPECT_EQ(width, 0x48000);
    EXPECT_THAT(DashOf(ObjectAt(150, 20)), ElementsAre(6 << 16, 3 << 16));
    EXPECT_THAT(DashOf(ObjectAt(80, 80)), ElementsAre(5 << 16, 2 << 16));
    EXPECT_TRUE(host->GetEndArrowhead(ObjectAt(80, 80)));
    EXPECT_FALSE(host->GetStartArrowhead(ObjectAt(80, 80)));
    EXPECT_TRUE(host->GetEndArrowhead(ObjectAt(150, 80)));

    const auto* paired =
        static_cast<const ColorSpec*>(host->GetFillRecord(host->GetObjectFill(ObjectAt(290, 20))));
    CMYKColor inks{};
    host->ColorToCMYK(paired, &inks);
    EXPECT_THAT((std::array{inks.cyan, inks.magenta, inks.yellow, inks.black}), ElementsAre(0xFFFF, 0, 0, 0));

    const AttributeRef ramp = host->GetObjectFill(ObjectAt(150, 140));
    ASSERT_EQ(host->GetFillKind(ramp), kFillGradient);
    const auto& gradient = *static_cast<const GradientFillRecord*>(host->GetFillRecord(ramp));
    EXPECT_THAT((std::array{gradient.kind, gradient.stopCount, gradient.stops[1].position}),
                ElementsAre(5, 3, 50));
    EXPECT_EQ(host->GetFillKind(host->GetObjectFill(ObjectAt(220, 140))), kFillHatch);
    for (const int member : {0, 1})
        EXPECT_EQ(host->GetFillKind(host->GetObjectFill(host->GetMember(ObjectAt(290, 140), member))),
                  kFillGradient);

    ASSERT_EQ(host->CountStyles(), 1);
    const TypeStyleRecord& heading = *host->GetStyleRecord(host->GetFirstStyle());
    EXPECT_STREQ(heading.name, "Heading");
    EXPECT_EQ(heading.style.size, 22);
    ASSERT_EQ(CurrentDocument()->scales.size(), 1u);
    EXPECT_STREQ(CurrentDocument()->scales[0].name, "Quarter");
    EXPECT_EQ(CurrentDocument()->scales[0].vertical, 0x4000);

    EXPECT_THAT(ChainOf(ObjectAt(10, 270)), testing::Contains(ObjectAt(160, 270)));

    const auto& connector = *static_cast<const ConnectorRecord*>(host->GetObjectData(ObjectAt(50, 380)));
    EXPECT_EQ(connector.startObject, ObjectAt(10, 360));
    EXPECT_EQ(connector.endObject, ObjectAt(110, 380));
    EXPECT_THAT((std::array{connector.startAnchor, connector.endAnchor}), ElementsAre(5, 3));
}

struct EveryForm : Proof, testing::WithParamInterface<Form> {};

TEST_P(EveryForm, GivesTheStatedObjects) {
    const Drawing drawing(GetParam(), SavedOval());
    Open(drawing);
    const Report report = MakeReport();
    EXPECT_THAT(report.alerts, testing::IsEmpty());
    ASSERT_EQ(report.pages.size(), 1u);
    ExpectStated(report.pages[0].objects, drawing.stated);
    for (const Spot& spot : drawing.spots)
        EXPECT_EQ(PixelAt(spot.x, spot.y), spot.color) << spot.x << ',' << spot.y;
    ExpectAttributes();

    FixedRect size;
    hostGlobals->hostServices->pages->GetPageFrame({}, &size);
    EXPECT_EQ(size.right - size.left, Builder::kPageWidth << 16);
    EXPECT_EQ(size.bottom - size.top, Builder::kPageHeight << 16);
    const Page& page = *CurrentDocument()->pages.back();
    std::vector<std::string> layers;
    for (const PageLayer& shown : page.layers)
        if (!shown.layer->isGrid && !shown.layer->isGuides)
            layers.push_back(shown.layer->name + (shown.layer->color ? " in colour" : ""));
    EXPECT_THAT(layers, ElementsAre("Shapes", "Others in colour"));
    std::vector<std::pair<int, Fixed>> guides;
    for (const Guide& guide : page.guides) guides.emplace_back(guide.kind, guide.position);
    EXPECT_THAT(guides, ElementsAre(std::pair(2, 0x248000), std::pair(1, 700 << 16)));
}

TEST_P(EveryForm, HandsOnWhatATextBrings) {
    const Drawing drawing(GetParam(), SavedOval());
    Open(drawing);
    TextObjectInfo text;
    ASSERT_TRUE(host->GetTextObjectInfo(ObjectAt(10, 240), &text));
    ASSERT_EQ(text.paragraphs->tabSetCount, 1);
    const auto& tabs =
        reinterpret_cast<const TabSetEntry*>(text.paragraphs->formats + text.paragraphs->formatCount)->tabs;
    ASSERT_EQ(tabs.stopCount, 1);
    EXPECT_THAT((std::array<int, 3>{tabs.stops[0].position, tabs.stops[0].kind, tabs.stops[0].leader[0]}),
                ElementsAre(Drawing::kTabStop << 16, kTabDecimal, '.'));

    Play("save written.zvs");
    std::ifstream file(Written("written.zvs"), std::ios::binary);
    const std::string written{std::istreambuf_iterator<char>(file), {}};
    const Bytes windows{false};
    const std::string entries = Bytes(windows)
                                    .Fixeds({Drawing::kTabStop})
                                    .Shorts({'.' << 8 | 3})
                                    .Longs({Drawing::kCarried})
                                    .Shorts({0});
    EXPECT_NE(written.find(entries), std::string::npos);
    EXPECT_NE(written.find(Bytes(windows).Shorts({Drawing::kCarried}).At(14).Shorts({0x7071})),
              std::string::npos);
}

TEST_P(EveryForm, GivesSlidesThatShareTheMasterLayer) {
    Builder builder(GetParam());
    for (const int type : {4, 5, 6}) {
        builder.layers.push_back({"Layer"});
        builder.Put({.type = type, .box = {10, 10, 50, 50}});
    }
    if (builder.form.isMac) {
        builder.Add({.type = 59, .data = builder.New().Shorts({2}).At(18), .owner = "Peep"});
    } else {
        builder.resourceIndex = builder.New().Raw("PeepData").Shorts({1}).At(38).Longs({4}).At(64);
        builder.resourceData = builder.New().At(4 + 2).Fixeds({3}).Shorts({1, 1}).At(4 + 22);
    }
    Open(builder);
    ASSERT_EQ(ShownAlerts().size(), 1u) << "nobody would know what the dialog has asked";
    EXPECT_THAT(ShownAlerts()[0].message, testing::HasSubstr("can be imported as a Presentation document."));
    Open(builder, "answer 105=yes");
    EXPECT_EQ(ShownAlerts().size(), 1u);
    std::vector<std::vector<std::string>> slides;
    for (const ReportedPage& page : MakeReport().pages) {
        slides.emplace_back();
        for (const ReportedObject& object : page.objects) slides.back().push_back(object.kind);
    }
    using testing::UnorderedElementsAre;
    EXPECT_THAT(slides, ElementsAre(UnorderedElementsAre("rectangle", "rounded rectangle"),
                                    UnorderedElementsAre("rectangle", "oval")));
}

std::vector<Form> AllForms() {
    std::vector<Form> forms;
    for (const bool isCompressed : {false, true}) {
        for (const int version : {103, 104, 105}) forms.push_back({true, version, isCompressed});
        for (const int version : {105, 106, 107}) forms.push_back({false, version, isCompressed});
    }
    return forms;
}

INSTANTIATE_TEST_SUITE_P(Proof, EveryForm, testing::ValuesIn(AllForms()), [](const auto& test) {
    return (test.param.isMac ? "Mac" : "Windows") + std::to_string(test.param.version) +
           (test.param.isCompressed ? "Compressed" : "");
});

TEST_F(Proof, PointsOfA75thInchShrinkEveryObject) {
    Drawing drawing({true, 104, false}, SavedOval());
    drawing.hasSmallPoints = true;
    Open(drawing);
    for (Stated& object : drawing.stated) {
        object.detail.clear();
        if (object.box)
            for (double& side : *object.box) side *= 72.0 / 75;
    }
    ExpectStated(MakeReport().pages.at(0).objects, drawing.stated);
}

TEST_F(Proof, WritesEverySectionAcrossSegments) {
    constexpr int kCount = 800;
    Builder builder({true, 103, false});
    builder.layers.push_back({"Many"});
    for (int i = 0; i < kCount; ++i) builder.Put({.type = 4, .box = {double(i), 5, i + 9.0, 20}});
    Open(builder);
    const ParsedFile file = Saved();
    EXPECT_EQ(file.rest, std::string(8, '\0'));
    EXPECT_EQ(
        file.header.bytes,
        Bytes{false}.Longs({65536 + (kCount + 3 - 762) * 86, 16, 42}).At(52).Chars({1, 105}).At(56).data);
    EXPECT_THAT(file.document.Shorts(144, 3), ElementsAre(2, Builder::kPageWidth, Builder::kPageHeight));
    EXPECT_THAT(file.document.Shorts(170, 3), ElementsAre(kCount + 3, kCount + 3, kCount + 1));
    EXPECT_THAT(file.document.Shorts(178, 7), ElementsAre(1, 29, 1, -1, 0, 12, 14));
    EXPECT_EQ(file.document.Long(2052), Builder::kPageHeight << 16);
    EXPECT_THAT((std::array{file.Record(0).Byte(8), file.Record(1).Byte(8), file.Record(2).Byte(8)}),
                ElementsAre(4, 99, 100));
    EXPECT_EQ(file.patterns.Cut(0, 8).bytes, std::string(8, '\xFF'));
    EXPECT_EQ(file.patterns.Cut(size_t(8) * (kBlank - 1), 8).bytes, std::string(8, '\0'));
    EXPECT_EQ(file.defaultDashes.Cut(60, 58).bytes, Bytes{false}.Shorts({2}).Fixeds({10, 4}).At(58).data);
    ASSERT_THAT(file.lists, ElementsAre(testing::SizeIs(kCount)));
    for (int i = 0; i < kCount; ++i) {
        const Piece record = file.Record(file.lists[0][size_t(i)]);
        ASSERT_THAT(record.Shorts(0, 4), ElementsAre(i, 5, i + 9, 20));
        ASSERT_EQ(record.Short(34), i + 1);
    }
}

TEST_F(Proof, WritesEachKindOfRecord) {
    Open(Drawing({true, 105, true}, SavedOval()));
    const ParsedFile file = Saved();
    EXPECT_EQ(file.rest, std::string(8, '\0'));
    ASSERT_EQ(file.layers.size(), 2u);
    EXPECT_EQ(file.layers[1].Color(16), kRed);

    const Piece rectangle = file.Find(4, 10, 20);
    EXPECT_EQ(rectangle.Cut(8, 8).bytes, Bytes{false}.Chars({4, 4, 4, 128, 128, 8, kSolid, kBlank}).data);
    EXPECT_EQ(
        rectangle.Cut(46, 24).bytes,
        Bytes{false}.Color(kBlue).Color(kRed).Longs({0}).Corners(10.25, 20.5, 70.75, 60.125, true).data);
    EXPECT_THAT(file.Find(5, 80, 20).Shorts(26, 2), ElementsAre(20, 20));
    const Piece oval = file.Find(6, 150, 20);
    EXPECT_EQ(oval.Short(16), 0x1000);
    EXPECT_EQ(file.tables[0].Cut(size_t(oval.Short(30) - 1) * 60, 60).bytes,
              Bytes{false}.Shorts({2}).Fixeds({6, 3}).At(60).data);
    const Piece arc = file.Find(7, 220, 20);
    EXPECT_THAT(arc.Shorts(26, 2), testing::AnyOf(ElementsAre(0, 90), ElementsAre(90, -90)));
    EXPECT_EQ(arc.Long(22), 48);

    const Piece line = file.Find(3, 10, 80);
    EXPECT_EQ(line.Short(26), 1); // drawn to the left
    EXPECT_THAT(file.DataOf(line).Shorts(0, 12),
                ElementsAre(70, 80, 10, 120, 0, 0, -0x8000, 0x4000, 1, 20, 12, 3));
    EXPECT_EQ(file.DataOf(file.Find(10, 220, 80)).bytes,
              Bytes{false}.Longs({0, 4}).Fixeds({80, 220, 80, 250, 100, 280, 120, 280}).data);

    const Piece member = file.Find(4, 30, 150), group = file.Record(member.Short(32));
    EXPECT_THAT(group.Shorts(0, 4), ElementsAre(10, 140, 70, 180));
    EXPECT_EQ(group.Long(22), 2 * 2 + 12);
    EXPECT_EQ(file.Record(file.DataOf(group).Short(4)).bytes, member.bytes);

    const Piece ramp = file.Record(file.Find(4, 150, 140).Short(36));
    EXPECT_EQ(ramp.Cut(82, 4).bytes, "ObFl");
    EXPECT_EQ(file.DataOf(ramp).Color(2), kRed);
    EXPECT_EQ(file.DataOf(ramp).Color(48), kBlue);
    EXPECT_THAT(file.DataOf(ramp).Shorts(92, 4), ElementsAre(5, 2, 1, 2)); // there and back

    const Piece image = file.DataOf(file.Find(55, 90, 200));
    EXPECT_THAT(image.Shorts(0, 14), ElementsAre(52, 0, 96, 0, 0, 0, 40, 0, 32, 0, 16, 0, 1, 24));
    EXPECT_EQ(image.Cut(52 + 15 * 96, 3).bytes, "\x30\x20\x10");

    const Piece text = file.DataOf(file.Find(2, 10, 240));
    EXPECT_EQ(text.Short(14), 0x7071);
    EXPECT_EQ(text.Cut(38, text.Long(18)).bytes, "Gr\xFC\xDF"
                                                 "e");
    const size_t styles = 38 + 6 + size_t(text.Long(26));
    const size_t style = styles + 50 * size_t(text.Short(38 + 6 + 20 + 4));
    EXPECT_EQ(text.Short(style + 10), 14);
    EXPECT_EQ(text.Color(style + 12), kBlue);
    EXPECT_EQ(file.tables[4].Counted(size_t(text.Short(style + 6) - 1) * 132 + 4), "DejaVu Serif");
    EXPECT_EQ(text.Cut(styles + size_t(text.Long(34) + text.Long(30)) + 2, 4).bytes, "DeR2");

    EXPECT_EQ(file.DataOf(file.Find(52, 200, 310)).Counted(320), "DejaVu Serif");
    const Piece grid = file.Find(52, 150, 500);
    EXPECT_EQ(grid.Cut(82, 4).bytes, "grid");
    EXPECT_THAT(grid.Shorts(26, 2), ElementsAre(3, 4));
}
} // namespace
} // namespace proof
