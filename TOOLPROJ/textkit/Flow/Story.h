// A stretch of a story apart from any frame: its characters with their styles and paragraph formats.
#pragma once

#include "TOOLPROJ/textkit/Module/Module.h"

#include <map>
#include <string>

namespace textkit {

class Story {
public:
    using FormatIndex = uint32_t; // equal formats have the same

    Story() = default;
    Story(const Story&) = delete;
    Story& operator=(const Story&) = delete;
    ~Story();

    int32_t Length() const { return int32_t(letters.size()); }
    bool BeginsParagraph(int32_t position) const;
    int32_t FindParagraphEnd(int32_t position) const; // behind the return, or the story's end

    // Of the paragraph in which a position lies.
    FormatIndex FormatAt(int32_t position) const;
    FormatIndex FirstFormatOf(const TextRecord& text);
    void SetLastParagraphFormat(FormatIndex format);

    // A text that goes on with the story's last paragraph has its format.
    void AppendRuns(const TextRecord& text);

    // A blank and a return, in the style of the text's first character and with its format to follow.
    void AppendSeparator(const TextRecord& text);

    // Gives a record these characters in place of its own, and no lines. False without memory: it has its own
    // still.
    bool Write(int32_t start, int32_t end, TextRecord& text) const;

    // Whether the story begins within a paragraph whose start lies before it.
    bool beginsInParagraph = false;

private:
    struct Letter {
        char character;
        uint32_t style;
        FormatIndex format; // in force behind it
    };
    struct Format {
        ParagraphFormat format; // without the number of its tab set
        std::vector<char> tabs;
    };
    struct Tables;

    uint32_t StyleIndexOf(TextStyle style);
    FormatIndex FormatIndexOf(const TextRecord& text, int16_t number);
    int16_t StoreFormat(FormatIndex format, TextRecord& text) const;
    bool MakeTables(int32_t start, int32_t end, TextRecord& text, Tables& tables) const;

    std::vector<Letter> letters;
    FormatIndex firstFormat = 0;
    bool hasBegun = false;
    std::vector<TextStyle> styles; // their attributes are retained
    std::map<std::string, uint32_t> styleIndexes;
    std::vector<Format> formats;
};

} // namespace textkit
