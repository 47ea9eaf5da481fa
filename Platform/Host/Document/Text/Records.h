// Text records as the host's own code handles them.
//
// A text's style runs are taken apart into TextRuns, changed, and written back whole: the record's tables
// then hold each style once, and references of its attributes.
#pragma once

#include "Core/API/Text.h"
#include "Core/API/TypeStyles.h"

#include <memory>
#include <string_view>
#include <vector>

struct StyledRun {
    int32_t start;
    TextStyle style;
};
using TextRuns = std::vector<StyledRun>; // at least one; the first starts at 0

TextRuns ReadRuns(const TextRecord& text);
bool WriteRuns(TextRecord& text, const TextRuns& runs);

// A long text may have thousands, of which a change concerns a few: those from the run at a position to the
// one at another, by their places in the record's table.
struct RunPlaces {
    int16_t first, end;
};
RunPlaces PlacesOfRuns(const TextRecord& text, int32_t start, int32_t end);
TextRuns ReadRuns(const TextRecord& text, RunPlaces places);
// Writes others there; those behind them are moved by the shift.
bool ExchangeRuns(TextRecord& text, RunPlaces places, const TextRuns& runs, int32_t shift);

// The run that holds a position; that of the last character for the end of the text.
size_t RunAt(const TextRuns& runs, int32_t position);

// Makes a run begin at a position and answers its place.
size_t SplitRuns(TextRuns& runs, int32_t position, int32_t length);

// Styles that differ in nothing that is seen, nor in what they carry for a paragraph.
bool HaveSameLook(const TextStyle& first, const TextStyle& second);

void ForEachAttribute(const TextStyle& style, void (*visit)(AttributeRef));

// A record of an empty text in the current default style; null without memory.
TextRecord* NewRecord(const FixedRect& frame);
void FreeRecord(TextRecord* text);

struct RecordDeleter {
    void operator()(TextRecord* text) const { FreeRecord(text); }
};
using OwnedRecord = std::unique_ptr<TextRecord, RecordDeleter>;

FixedRect FrameOf(const TextRecord& text);
void SetFrame(TextRecord& text, const FixedRect& frame);

// The same as the lines of the text see it, which may run down, the first one at the right: they start at its
// left, and the first one lies at its top.
FixedRect LineFrameOf(const TextRecord& text);
void SetLineFrame(TextRecord& text, const FixedRect& frame);

std::string_view CharactersOf(const TextRecord& text);
std::string_view CharactersOf(const TextRecord& text, const TextRuns& runs, size_t run);

// Replaces characters, and shifts runs and selection; what is new gets the style, or that of what it
// replaces.
bool ReplaceCharacters(TextRecord& text, int32_t start, int32_t end, std::string_view characters,
                       const TextStyle* style);

// The style of what is typed at the selection's start.
TextStyle TypingStyle(const TextRecord& text);
void SetTypingStyle(TextRecord& text, const TextStyle* style); // null: that of the characters there

// What was chosen at the caret for what is typed next, with its attributes as long as somebody has it; null
// when it is the style of the characters there.
std::shared_ptr<const TextStyle> ChosenStyle(const TextRecord& text);

// Resizes one of the record's blocks; false without memory, the block is as it was then.
template <class T> bool Resize(Block<T>& block, int64_t size);
