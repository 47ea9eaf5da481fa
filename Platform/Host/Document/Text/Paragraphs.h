// The paragraph formats and tab sets of a text.
//
// A paragraph's format is carried by the run that holds the carriage return before it; the first paragraph
// has the record's own. A run that carries none leaves the format of the paragraph before in force.
#pragma once

#include "Platform/Host/Document/Text/Records.h"

struct Paragraphs {
    std::vector<ParagraphFormat> formats;      // number 1 is the first
    std::vector<std::vector<uint8_t>> tabSets; // the same; each holds a TabSet

    const ParagraphFormat* Format(int32_t number) const;
    const TabSet* Tabs(int32_t number) const;
};

// Damaged tables are cut short.
Paragraphs ReadParagraphs(const ParagraphTable* table, int64_t size);
Paragraphs ReadParagraphs(const TextRecord& text);
bool WriteParagraphs(TextRecord& text, const Paragraphs& paragraphs);

// The number of the format in force at a position, 0 for the default one, and of the run that carries it.
int16_t FormatInForce(const TextRecord& text, const TextRuns& runs, int32_t position,
                      size_t* carrier = nullptr);

// The same for the ascending starts of paragraphs, in one pass.
std::vector<int16_t> FormatsInForce(const TextRecord& text, const TextRuns& runs,
                                    const std::vector<int32_t>& starts);

// The default format for a number that the table hasn't got.
const ParagraphFormat& FormatNumber(const Paragraphs& paragraphs, int16_t number);

// The start of the paragraph that holds a position, and the carriage return that ends it (the length for the
// last).
int32_t ParagraphStart(std::string_view characters, int32_t position);
int32_t ParagraphEnd(std::string_view characters, int32_t position);

// Whether a paragraph begins or ends at a position. In a linked frame it may go on beyond the frame's text.
bool BeginsParagraph(const TextRecord& text, int32_t position);
bool EndsParagraph(const TextRecord& text, int32_t position);

const ParagraphFormat& DefaultFormat();

// Takes the attributes that the mask names.
void CopyFormat(uint32_t mask, ParagraphFormat& destination, const ParagraphFormat& source);
// The same as the user's change: what is given directly no longer follows the paragraph style.
void ChangeFormat(uint32_t mask, ParagraphFormat& format, const ParagraphFormat& source);
uint32_t DifferingFormat(const ParagraphFormat& first, const ParagraphFormat& second);

// The number of an equal format in the text's table, which takes it in when there is none; 0 without memory.
int16_t StoreFormat(TextRecord& text, const ParagraphFormat& format);

// Gives the paragraph that starts there a format; the runs are written back by the caller.
void CarryFormat(TextRecord& text, TextRuns& runs, int32_t paragraph, int16_t number);

// The same for many paragraphs by their ascending starts; a number of 0 leaves one as it is.
void CarryFormats(TextRecord& text, TextRuns& runs, const std::vector<int32_t>& starts,
                  const std::vector<int16_t>& numbers);

// Gives the selected paragraphs formats by their numbers, as CarryFormats takes them, and writes the runs
// back.
void GiveFormats(TextRecord& text, TextRuns& runs, const std::vector<int32_t>& starts,
                 const std::vector<int16_t>& numbers);

// The paragraphs that the selection meets, by their starts.
std::vector<int32_t> SelectedParagraphs(const TextRecord& text);

// Gives an empty text the format and tabs for new texts.
void StartParagraphs(TextRecord& text);

// Whether as many bytes hold all the stops that the set says it has.
bool IsWhole(const void* tabs, int64_t size);

void BuildParagraphFormats(TypeStyleProcs& procs);
void BuildTabs(TypeStyleProcs& procs);
