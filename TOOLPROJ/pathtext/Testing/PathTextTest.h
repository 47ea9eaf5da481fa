#pragma once

#include "Program/Scenes/Testing/SceneTest.h"
#include "TOOLPROJ/pathtext/Testing/Streams.h"

#include <cstring>
#include <gmock/gmock.h>
#include <set>
#include <span>

struct PathTextTest : SceneTest {
    PathTextTest() : SceneTest({"pathtext", "pdfwriter", "rasterio"}) { Play("fill none"); }

    // Leaves the text being edited.
    void TypeOn(const std::string& path, const std::string& place, const std::string& text) {
        Play(path + "\ntool \"Path Text\"\nclick " + place + "\ntype \"" + text + "\"");
    }

    // A finished, selected text from 100,100 to the right.
    ObjectRef OnLine(const std::string& text, int length = 300) {
        TypeOn("line 100,100 " + std::to_string(100 + length) + ",100", "100,100", text);
        Play("key escape\ntool ARRW");
        return Texts().back();
    }

    // Binds a text to the selected path; what doesn't fit overflows.
    ObjectRef Bind(const std::string& text) {
        const ObjectRef path = Selected().at(0);
        Play("text 10,700 \"" + text + "\"");
        BindTextParams params{Selected().at(0), path, -1};
        host->CallTool(host->FindToolIndex(kToolCodePathtext), nullptr, kMsgBindTextToPath, &params);
        return {params.result};
    }

    static std::vector<ObjectRef> Texts() {
        std::vector<ObjectRef> texts = Objects();
        std::erase_if(texts, [](ObjectRef object) { return host->GetObjectKind(object) != kObjKindTool; });
        return texts;
    }

    static CurveTextData& Record(ObjectRef object) {
        return *static_cast<CurveTextData*>(host->GetObjectData(object));
    }

    static const TextStyle& StyleAt(ObjectRef object, int index) {
        return Record(object).Styles()[Record(object).Characters()[index].styleIndex].style;
    }

    static std::string TextOf(ObjectRef object) {
        std::string text;
        for (const CurveCharacter& character :
             std::span(Record(object).Characters(), size_t(Record(object).numOfCharacters))) {
            text += char(character.txt);
            if (character.count == 2) text += char(character.trailByte);
        }
        return text;
    }

    // The texts of an object and of those that follow in its chain, with bars between them.
    static std::string ChainOf(ObjectRef object) {
        CurveFlowInfo info{};
        CurveFlow().GetCurveFlowInfo(object, &info);
        return TextOf(object) + (info.next ? "|" + ChainOf(info.next) : "");
    }

    static ObjectRef PathOf(ObjectRef object) {
        return host->GetObjectLinkMember(host->FindObjectLink(object, kToolCodePathtext, 0), 1);
    }

    static double Points(Fixed value) { return double(value) / kFixedOne; }

    // A place near a point of a character's box, as it lies on an unturned text.
    static std::string At(ObjectRef object, ZVFixedPoint point, double right = 0, double down = 0) {
        const ZVFixedPoint origin = Record(object).refOrigin;
        return " " + std::to_string(Points(origin.h + point.h) + right) + "," +
               std::to_string(Points(origin.v + point.v) + down);
    }
    static std::string OnCharacter(ObjectRef object, int index) {
        return At(object, Record(object).Characters()[index].theLoc, 1, -5);
    }
    static std::string OnMark(ObjectRef object) {
        return At(object, Record(object).Characters()[Record(object).numOfCharacters - 1].center, 0, 8);
    }

    // All that can be seen, and what the chains hide.
    static auto State() {
        std::vector<std::string> chains;
        for (const ObjectRef text : Texts())
            chains.push_back(ChainOf(text) + testing::PrintToString(BoundsOf(PathOf(text))));
        return std::pair(MakeReport().pages, chains);
    }

    // Plays acts that make one step.
    void PlayUndoably(const std::string& acts) {
        const auto before = State();
        Play(acts);
        const auto after = State();
        for (int round = 0; round < 2; ++round) {
            Play("undo");
            EXPECT_EQ(State(), before) << acts;
            Play("redo");
            EXPECT_EQ(State(), after) << acts;
        }
    }
};
