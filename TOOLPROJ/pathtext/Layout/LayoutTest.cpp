#include "TOOLPROJ/pathtext/Testing/PathTextTest.h"

#include <cmath>
#include <fstream>
#include <numbers>

namespace {

struct PathTextLayout : PathTextTest {
    struct Place {
        double x, y, degrees;
    };

    // `along` tells plain geometry's place at a distance from where the text comes.
    void ExpectPlaces(ObjectRef object, const std::function<Place(double)>& along) {
        const CurveTextData& record = Record(object);
        double distance = Points(record.settings.offsetAlongPath);
        ASSERT_GT(record.numOfCharacters, 5);
        for (const CurveCharacter& character :
             std::span(record.Characters(), size_t(record.numOfCharacters))) {
            const Place place = along(distance + Points(character.charLen) / 2);
            distance += Points(character.charLen);
            EXPECT_NEAR(Points(record.refOrigin.h + character.center.h), place.x, 0.25);
            EXPECT_NEAR(Points(record.refOrigin.v + character.center.v), place.y, 0.25);
            EXPECT_NEAR(std::remainder(Points(character.angle) - place.degrees, 360), 0, 1);
        }
    }

    void Set(ObjectRef object, bool isReversed, double aside) {
        Record(object).settings.reversed = isReversed;
        Record(object).settings.baselineOffset = Fixed(aside * kFixedOne);
        Record(object).settings.offsetAlongPath = 30 * kFixedOne;
        host->ReportObjectOperation(PathOf(object), kOperationGeometry);
    }
};

TEST_F(PathTextLayout, CharactersLieWherePlainGeometryPutsThem) {
    for (const double radius : {30, 200}) {
        Play("oval 100,100 " + std::to_string(100 + 2 * radius) + "," + std::to_string(100 + 2 * radius));
        const ObjectRef round = Bind("Round and round it");
        Play("line 100,100 400,500");
        const ObjectRef straight = Bind("Straight as an arrow");
        for (const int way : {1, -1})
            for (const double aside : {-8, 0, 8}) {
                SCOPED_TRACE(testing::Message() << radius << " " << way << " " << aside);
                Set(round, way < 0, aside);
                ExpectPlaces(round, [&](double distance) { // clockwise from the top
                    const double r = radius - aside, turn = way * distance / r;
                    return Place{100 + radius + r * std::sin(turn), 100 + radius - r * std::cos(turn),
                                 -turn * 180 / std::numbers::pi + (way < 0 ? 180 : 0)};
                });
                Set(straight, way < 0, aside);
                ExpectPlaces(straight, [&](double distance) {
                    const double along = way > 0 ? distance : 500 - distance;
                    return Place{100 + 0.6 * along - 0.8 * aside, 100 + 0.8 * along + 0.6 * aside,
                                 way > 0 ? -53.13 : 126.87};
                });
            }
    }
}

TEST_F(PathTextLayout, AlignmentsPlaceTheTextAroundItsAnchor) {
    TypeOn("line 100,100 400,100", "250,100", "anchored");
    Play("key escape");
    const ObjectRef text = Texts()[0];
    const double width = Points(Record(text).textLength),
                 letter = Points(Record(text).Characters()[0].charLen);
    for (const auto& [justification, left] : {std::pair{kAlignCenter, 250 - width / 2},
                                              {kAlignRight, 250 - width},
                                              {kAlignFull, 100 + (300.0 / 8 - letter) / 2},
                                              {kAlignLeft, 250.0}}) {
        ApplyTextStyleParams params{text, 11, {}};
        std::memcpy(params.attributes.reserved + 10, &justification, sizeof justification);
        host->SendObjectMessage(text, kMsgApplyTextStyle, &params);
        EXPECT_NEAR(BoundsOf(text).left, left, 0.01) << justification;
    }
}

TEST_F(PathTextLayout, EachLineIsAlignedByItself) {
    TypeOn("line 100,100 400,100", "250,100", "the first line\\nxx");
    Play("key control+a");
    hostGlobals->pendingTextStyle.kerning = kFixedOne / 2;
    hostGlobals->pendingTextStyleMask = kCharKerning;
    ApplyTextStyleParams loosen{{}, 64, {}};
    host->SendToolEvent(kMsgApplyTextStyle, &loosen);
    const auto edge = [](int index, double widths) {
        const CurveTextData& record = Record(Texts()[0]);
        const CurveCharacter& character = record.Characters()[index];
        return Points(record.refOrigin.h + character.theLoc.h) + widths * Points(character.charLen);
    };
    Play("menu \"Align > Center\"");
    EXPECT_NEAR((edge(0, 0) + edge(13, 1)) / 2, 250, 0.3); // behind the last letter there is its kerning
    EXPECT_NEAR((edge(15, 0) + edge(16, 1)) / 2, 250, 0.3);
    Play("menu \"Align > Justified\"");
    EXPECT_NEAR(edge(15, 0.5), 175, 0.2);
    EXPECT_NEAR(edge(16, 0.5), 325, 0.2);
    Play("menu \"Align > Right\"");
    EXPECT_NEAR(edge(13, 1), 250, 0.6);
    EXPECT_NEAR(edge(16, 1), 250, 0.6);
}

TEST_F(PathTextLayout, CentredTextKeepsWithinBothEndsOfItsPath) {
    for (const auto& [place, left] : {std::pair{"102,100", true}, {"398,100", false}}) {
        Play(std::string("new\nline 100,100 400,100\ntool \"Path Text\"\nclick ") + place +
             "\nmenu \"Align > Center\"\ntype \"near an end\"\nkey escape");
        const SceneBounds bounds = BoundsOf(Texts().at(0));
        EXPECT_NEAR(left ? bounds.left : bounds.right, left ? 100 : 400, 0.1);
    }
}

// The longest line tells how far from its anchor all of the text has to stand.
TEST_F(PathTextLayout, LinesNearAnEndOfTheirPathStayAlignedToEachOther) {
    for (const char* const place : {"102,100", "398,100"})
        for (const auto& [alignment, share] : {std::pair{"Center", 0.5}, {"Right", 1.0}}) {
            Play(std::string("new\nline 100,100 400,100\ntool \"Path Text\"\nclick ") + place +
                 "\nmenu \"Align > " + alignment +
                 "\"\ntype \"a long line\\nx\\nlonger by far\"\nkey escape");
            const CurveTextData& record = Record(Texts().at(0));
            const auto alignedAt = [&, share = share](int first, int last) {
                const CurveCharacter& end = record.Characters()[last];
                const double left = Points(record.Characters()[first].theLoc.h);
                return left + share * (Points(end.theLoc.h + end.charLen) - left);
            };
            EXPECT_NEAR(alignedAt(0, 10), alignedAt(12, 12), 0.1) << place << alignment;
            EXPECT_NEAR(alignedAt(0, 10), alignedAt(14, 26), 0.1) << place << alignment;
        }
}

TEST_F(PathTextLayout, JustifiedLettersStandOnTheirCircle) {
    TypeOn("oval 100,100 300,300", "200,100", "NEWS");
    Play("menu \"Align > Justified\"\nkey escape");
    const CurveTextData& record = Record(Texts()[0]);
    for (const CurveCharacter& character : std::span(record.Characters(), 4))
        EXPECT_NEAR(Points(character.theLoc.h + character.charLen / 2), Points(character.center.h), 0.01);
}

TEST_F(PathTextLayout, LaterLinesLieBelowTheFirstWhicheverWayThePathRuns) {
    for (const char* line : {"line 100,100 400,100", "line 400,100 100,100"}) {
        Play("new");
        TypeOn(line, "150,100", "a\\nb\\nc");
        const CurveTextData& record = Record(Texts()[0]);
        for (const int row : {0, 1, 2}) {
            const CurveCharacter& first = record.Characters()[2 * row];
            EXPECT_NEAR(Points(record.refOrigin.v + first.theLoc.v), 100 + row * Points(first.height), 0.01)
                << line;
            EXPECT_NEAR(Points(record.refOrigin.h + first.theLoc.h), 150, 0.01) << line;
        }
    }
}

TEST_F(PathTextLayout, PathsOfNoLengthAndFullCirclesKeepTheirText) {
    for (const char* path :
         {"line 50,50 50,50", "oval 50,50 50.1,50.1", "oval 50,50 60,60", "polygon 50,50 50,50"}) {
        Play(std::string("new\n") + path);
        std::string chain = ChainOf(Bind("more than there is room for"));
        EXPECT_EQ(std::erase(chain, '|'), 1u) << path;
        EXPECT_EQ(chain, "more than there is room for");
        Play("picture view.png\nsave small.orvane");
    }
}

TEST_F(PathTextLayout, CapitalsAreThoseOfEveryAlphabet) {
    const auto lengthOf = [&](const std::string& letters, uint32_t flags) {
        Play("new");
        const ObjectRef text = OnLine(letters);
        ApplyTextStyleParams params{text, 64, {}};
        hostGlobals->pendingTextStyle = {};
        hostGlobals->pendingTextStyle.flags = flags;
        hostGlobals->pendingTextStyleMask = kApplySetFlags;
        host->SendObjectMessage(text, kMsgApplyTextStyle, &params);
        return Points(Record(text).textLength);
    };
    for (const auto& [small, capital] :
         {std::pair("zażółćgęślą", "ZAŻÓŁĆGĘŚLĄ"), {"λύκοι", "ΛΎΚΟΙ"}, {"мягких", "МЯГКИХ"}, {"ça", "ÇA"}}) {
        EXPECT_NEAR(lengthOf(small, kTextAllCaps), lengthOf(capital, 0), 0.01) << small;
        EXPECT_NEAR(lengthOf(capital, kTextAllLower), lengthOf(small, 0), 0.01) << small;
        EXPECT_NEAR(lengthOf(small, kTextSmallCaps), lengthOf(capital, 0) * 0.75, 0.01) << small;
    }
    EXPECT_NEAR(lengthOf("ein ölbild\\nam meer", kTextTitleCase), lengthOf("Ein Ölbild\\nAm Meer", 0), 0.01);
}

struct Badge : SceneTest {
    Badge() : SceneTest({"pathtext", "pdfwriter", "rasterio", "typesheet"}) {}
};

TEST_F(Badge, HasItsLettersOnceInItsPdf) {
    PlayFile("Samples/Scenes/badge.scene");
    ASSERT_EQ(std::system(("pdftotext -raw " + Written("badge.pdf") + " " + Written("badge.txt")).c_str()),
              0);
    std::ifstream file(Written("badge.txt"));
    std::string letters;
    for (char letter; file >> letter;) letters += letter;
    EXPECT_EQ(letters, "ORVANESAILINGCLUBSINCENINETEENTWELVE");
}

} // namespace
