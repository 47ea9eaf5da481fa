#include "Platform/Host/Ground/Undo/Undo.h"

#include "Platform/Host/Application.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Listeners.h"
#include "Platform/Host/Ground/Undo/Difference.h"

#include <gtest/gtest.h>
#include <random>

namespace {
std::string journal;

// A step that writes down its name and what it is called for.
int32_t WriteStep(UndoRef step, UndoAction action, void* params) {
    const char name = *static_cast<char*>(GetUndoStepData(step));
    constexpr const char* kNames[] = {"", "undo ", "redo ", "drop-done ", "drop-undone "};
    if (action == kStepRefersTo) {
        static_cast<UndoQuery*>(params)->answer = static_cast<UndoQuery*>(params)->object.value == name;
    } else {
        journal += name + std::string(":") + kNames[action];
    }
    return 0;
}

uint8_t WriteEntry(ListenerRef entry, void*, uint32_t message, void*) {
    int32_t* value = static_cast<int32_t*>(GetListenerData(entry));
    if (message == kMsgUndo || message == kMsgRedo) {
        journal += std::to_string(*value) + " ";
        *value = -*value; // the exchange in place that undo and redo share
        EXPECT_EQ(hostGlobals->internalTextChange, 1);
    }
    if (message == kMsgDropUndone) journal += "drop-undone ";
    if (message == kMsgDropDone) journal += "drop-done ";
    return 1;
}

class UndoList : public testing::Test {
protected:
    UndoList() { journal.clear(); }
    static void Record(char name, Status status = kNoError) {
        UndoRef step;
        ASSERT_EQ(NewUndoStep(&step, WriteStep, 1, 0), kNoError);
        *static_cast<char*>(GetUndoStepData(step)) = name;
        CommitUndoStep(step, status);
    }
    // A change with one step before and one after a change within it, which ends with a status.
    static void RecordNested(Status inner) {
        BeginUndoableChange();
        SetUndoTexts("Undo Outer", "Redo Outer");
        Record('a');
        BeginUndoableChange();
        SetUndoTexts("Undo Inner", "Redo Inner");
        Record('b');
        Record('c');
        EXPECT_EQ(EndUndoableChange(inner), inner);
        Record('d');
        EndUndoableChange(kNoError);
    }
    Application application;
};
} // namespace

TEST_F(UndoList, AChangeIsUndoneBackwardsAndAsAWhole) {
    RecordNested(kNoError);
    EXPECT_EQ(UndoText(), "Undo Outer");
    EXPECT_TRUE(Undo());
    EXPECT_FALSE(Undo());
    EXPECT_EQ(RedoText(), "Redo Outer");
    EXPECT_TRUE(Redo());
    EXPECT_EQ(journal, "d:undo c:undo b:undo a:undo a:redo b:redo c:redo d:redo ");
}

TEST_F(UndoList, AFailedChangeIsTakenBackAlone) {
    RecordNested(-1);
    EXPECT_EQ(journal, "c:undo b:undo c:drop-undone b:drop-undone ");
    journal.clear();
    Undo();
    EXPECT_EQ(journal, "d:undo a:undo ");
}

TEST_F(UndoList, ANewChangeDropsWhatWasUndone) {
    Record('a');
    Record('x', kUserCanceled);
    Undo();
    Record('b');
    EXPECT_EQ(journal, "a:undo a:drop-undone ");
    EXPECT_FALSE(Redo());
    EXPECT_TRUE(IsObjectKeptForUndo({'b'}));
    EXPECT_FALSE(IsObjectKeptForUndo({'a'}));
    ForgetUndo();
    EXPECT_EQ(journal, "a:undo a:drop-undone b:drop-done ");
}

TEST_F(UndoList, EachDocumentHasItsOwn) {
    const DocumentRef first = NewDocumentOfKind(kDocumentIllustration);
    BeginUndoableChange();
    Record('a');
    const DocumentRef scratch = NewDocumentOfKind(kDocumentIllustration);
    Record('s');
    CloseDocument(scratch);
    Record('b');
    EndUndoableChange(kNoError);
    EXPECT_EQ(journal, "s:drop-done ");

    NewDocumentOfKind(kDocumentIllustration);
    EXPECT_FALSE(Undo());
    SetFrontDocument(first);
    EXPECT_TRUE(Undo());
    EXPECT_EQ(journal, "s:drop-done b:undo a:undo ");
}

TEST_F(UndoList, EntriesExchangeTheirDataInPlace) {
    const ListenerRef entry = host->AddUndoEntry(NewHandler(WriteEntry), 0);
    ASSERT_EQ(host->CommitUndoEntry(entry, 0), kNoError);
    ASSERT_EQ(ResizeListenerData(entry, 4), kNoError);
    *static_cast<int32_t*>(GetListenerData(entry)) = 5;
    Undo();
    Redo();
    Undo();
    host->ForgetLastChange(); // it is undone, so nothing is left to forget
    Record('b');
    EXPECT_EQ(journal, "5 -5 5 drop-undone ");
}

TEST_F(UndoList, TheLastChangeCanBeTakenBackOrLeftStanding) {
    Record('a');
    Record('b');
    host->TakeBackLastChange();
    host->TakeBackLastChange(); // only the last one
    EXPECT_EQ(journal, "b:undo b:drop-undone ");
    EXPECT_FALSE(Redo());

    Record('c');
    const EditStamp before = GetEditStamp();
    host->ForgetLastChange();
    EXPECT_EQ(journal, "b:undo b:drop-undone c:drop-done ");
    Undo();
    EXPECT_EQ(journal, "b:undo b:drop-undone c:drop-done a:undo ");
    EXPECT_FALSE(GetEditStamp() == before);
}

TEST_F(UndoList, AnEmptyChangeLeavesTheOneBeforeItAlone) {
    Record('a');
    BeginUndoableChange();
    EndUndoableChange(kNoError);
    host->TakeBackLastChange();
    EXPECT_EQ(journal, "");
}

TEST_F(UndoList, AStepIsPerformedEvenWhenNothingIsRecorded) {
    UndoRef step;
    NewUndoStep(&step, WriteStep, 1, 0);
    *static_cast<char*>(GetUndoStepData(step)) = 'q';
    BeginQuietChange();
    PerformUndoStep(step, kNoError);
    EndQuietChange();
    EXPECT_EQ(journal, "q:redo q:drop-done ");
    EXPECT_FALSE(Undo());
}

// As of pixels that float and are put down: the picture between the two is a state to pass through.
TEST_F(UndoList, TwoChangesThatBelongTogetherAreRedoneWithoutTheLaterOnes) {
    struct Half : UndoRecord {
        Half(char name) : name(name) {}
        void Undo() override { SetUndoHalfway(name == 'b'); }
        void Redo() override { SetUndoHalfway(name == 'a'); }
        const char* Name() const override { return &name; }
        char name, end = 0;
    };
    for (const char name : {'a', 'b', 'c', 'd'}) RecordUndo(std::make_unique<Half>(name));
    for (const char* const next : {"Undo c", "Undo b", ""}) {
        EXPECT_TRUE(Undo());
        EXPECT_EQ(UndoText(), next);
    }
    for (const char* const next : {"Undo b", "Undo c", "Undo d"}) {
        EXPECT_TRUE(Redo());
        EXPECT_EQ(UndoText(), next);
    }
}

TEST(Difference, GivesTheOwnBytesBack) {
    std::mt19937 random(1);
    std::string own(3000, 0);
    for (char& byte : own) byte = char(random());
    for (int round = 0; round < 200; ++round) {
        std::string other = own;
        for (size_t changes = random() % 4; changes > 0; --changes)
            other.replace(random() % other.size(), random() % 9, random() % 9, 'x');
        if (round % 20 == 0) other.resize(random() % 40);
        EXPECT_EQ(Difference(own, other).Apply(other), own);
        EXPECT_EQ(Difference(other, own).Apply(own), other);
        if (other.size() > 1000) own = other;
    }
}

TEST_F(UndoList, TheOldestChangesGoWhenAllAreTooLarge) {
    struct Large : UndoRecord {
        Large(char name, size_t megabytes) : name(name), megabytes(megabytes) {}
        ~Large() override { journal += name; }
        void Undo() override { SetUndoHalfway(name == 'x'); }
        void Redo() override { SetUndoHalfway(false); }
        size_t Size() const override { return megabytes << 20; }
        char name;
        size_t megabytes;
    };
    for (const char name : {'a', 'b', 'c'}) RecordUndo(std::make_unique<Large>(name, 400));
    EXPECT_EQ(journal, "a");
    RecordUndo(std::make_unique<Large>('d', 100));
    EXPECT_EQ(journal, "a");
    RecordUndo(std::make_unique<Large>('e', 5000));
    EXPECT_EQ(journal, "abcd");
    EXPECT_TRUE(Undo());
    EXPECT_FALSE(Undo());
    EXPECT_TRUE(Redo());
    // One that can't be undone alone stays, once what led to it is gone.
    RecordUndo(std::make_unique<Large>('x', 100));
    EXPECT_EQ(journal, "abcde");
    EXPECT_FALSE(Undo());
    EXPECT_EQ(UndoText(), "Undo");
    EXPECT_EQ(RedoText(), "");
}
