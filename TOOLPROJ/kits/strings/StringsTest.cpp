#include "Core/API/ZVTOOL.h"
#include "Platform/Host/Application.h"
#include "TOOLPROJ/kits/strings/DoubleByte.h"
#include "TOOLPROJ/kits/strings/FixedString.h"

#include <gtest/gtest.h>

#include <string>

HINSTANCE moduleInstance; // the shell of a module has it

namespace {
// The second byte of the pair is the letter a.
const std::string kPair = "\x83\x61";

class Strings : public testing::Test {
    Application application;
};

TEST_F(Strings, WhatDoesNotFitIsLeftUndone) {
    CFixedString text;
    text.Fill('x', 257);
    EXPECT_EQ(text.Length(), 0);
    text.Fill('x', 250);
    text.Append("0123456789");
    text.InsertText(3, "0123456789");
    text.ReplaceAllText("xxxx", "0123456789012");
    EXPECT_EQ(text.Text(), std::string(250, 'x'));

    hostGlobals->doubleByteSystem = 1;
    text.Append((kPair + kPair + kPair + kPair).c_str(), 0, 4);
    EXPECT_EQ(text.Length(), 250);
    text.Append((kPair + kPair + kPair + kPair).c_str(), 0, 3);
    EXPECT_EQ(text.ByteLength(), 256);
}

TEST_F(Strings, SearchesAndEditsBytes) {
    CFixedString text = "  banana ";
    text.Trim(' ');
    EXPECT_EQ(text.FindCharReverse('a', 100), 5);
    EXPECT_EQ(text.FindCharReverse('a', 2), 1);
    EXPECT_EQ(text.Find("na", 3), 4);
    EXPECT_EQ(text.FindFirstNotOf("ab"), 2);
    EXPECT_EQ(text.FindAnyOf("n", 7), -1);
    text.ReplaceAllText("an", "o");
    text.InsertText(1, text);
    EXPECT_STREQ(text, "bbooaooa");
    text.AssignSubstring(text, 3, 100);
    text.SetLength(7, '.');
    text.Overwrite(6, 9, '!');
    EXPECT_STREQ(text, "oaooa.!");
}

TEST_F(Strings, PairsStayWholeOnADoubleByteSystem) {
    hostGlobals->doubleByteSystem = 1;
    CFixedString text = (kPair + "a" + kPair).c_str();
    EXPECT_EQ(text.Length(), 3);
    EXPECT_EQ(text.FindChar('a'), 2);
    EXPECT_EQ(text.FindCharReverse('a'), 2);
    EXPECT_EQ(text.Find("a", 3), -1);
    text.TrimRightSet("a");
    text.ToUpper();
    EXPECT_EQ(text.Text(), kPair + "A" + kPair);
    text.AssignSubstring(text, 0, 2);
    text.Reverse();
    EXPECT_EQ(text.Text(), "A" + kPair);
}

TEST(DoubleByte, ALeadByteAtTheEndIsNoCharacter) {
    char text[8] = "a\x83";
    EXPECT_EQ(CountChars(text), 1);
    EXPECT_EQ(FindCharCode(text, 0), nullptr);
    EXPECT_EQ(FindLastCharCode(text, 'z'), text + 2);
    EXPECT_EQ(FindSubstring(text, "b"), nullptr);
    EXPECT_EQ(CompareMbcsStrings(text, "a"), 0);
    AppendChars(text, (kPair + "\x83").c_str(), 5);
    EXPECT_EQ(text, "a" + kPair);
    EXPECT_EQ(ByteTypeAt(text, 1), kByteLead);
    EXPECT_EQ(ByteTypeAt(text, 2), kByteTrail);
    EXPECT_EQ(ByteTypeAt(text, 3), kBytePastEnd);
    EXPECT_EQ(CompareMbcsStrings(text, "az"), 1);
    EXPECT_EQ(CompareMbcsStrings("abc", "abd"), -1);
}
} // namespace
