// The records of texts: styles, paragraphs, tabs, the text that is being edited, and how a text object keeps
// its text in a document.
//
// Text is bytes of code page 1252, or double-byte characters on systems that have them; positions count
// bytes. A carriage return ends a paragraph, byte 3 a line.
#pragma once

#include "Core/API/Types.h"

// A type style or a paragraph style of the document; 0 for none.
using TypeStyleRef = Reference<struct TypeStyleKind>;
using ParagraphStyleRef = Reference<struct ParagraphStyleKind>;

// TextStyle.face
constexpr uint8_t kFaceBold = 0x1;
constexpr uint8_t kFaceItalic = 0x2;
constexpr uint8_t kFaceUnderline = 0x4;
constexpr uint8_t kFaceOutline = 0x8;
constexpr uint8_t kFaceShadow = 0x10;
constexpr uint8_t kFaceStrikeout = 0x80;

// TextStyle.flags
constexpr uint32_t kTextSmallCaps = 0x1;
constexpr uint32_t kTextAllCaps = 0x2;
constexpr uint32_t kTextAllLower = 0x4;
constexpr uint32_t kTextTitleCase = 0x8;
constexpr uint32_t kTextFontLocked = 0x10;
constexpr uint32_t kTextStyleLocked = 0x20;
constexpr uint32_t kTextSizeLocked = 0x40;
constexpr uint32_t kTextLinked = 0x40000; // with linkId
constexpr uint32_t kTextMisspelled = 0x80000;
constexpr uint32_t kTextLinkStyle = 0x400000; // looks like a link

// How characters look. The attributes are counted once for each style that holds them.
struct TextStyle {
    int16_t useCount; // of runs that have the style; 0 marks a free entry of a text's table
    int16_t height;
    int16_t ascent;
    int16_t font; // number in the document's font list
    uint8_t face; // kFace...
    uint8_t applied;
    int16_t size; // whole points
    AttributeRef fill;
    int16_t paragraphFormat; // index in the text's paragraph table, 0 for the paragraph's own
    uint16_t sizeFraction;   // 1/65536 points
    Fixed kerning;           // points between the characters
    uint16_t scaleH, scaleV; // over the denominators
    uint16_t scaleHDenominator, scaleVDenominator;
    Fixed baselineShift; // downwards
    uint32_t flags;      // kText...
    int32_t linkId;
    TypeStyleRef typeStyle;
    uint32_t typeStyleMask; // kChar...: what the text takes from its type style, -1 for all
    AttributeRef frameColor;
    AttributeRef frameLineStyle;

    Fixed Size() const { return Fixed(uint32_t(uint16_t(size)) << 16 | sizeFraction); }
    void SetSize(Fixed points) {
        size = int16_t(points >> 16);
        sizeFraction = uint16_t(points);
    }
};
static_assert(sizeof(TextStyle) == 60 && offsetof(TextStyle, font) == 6 && offsetof(TextStyle, fill) == 12 &&
              offsetof(TextStyle, kerning) == 20 && offsetof(TextStyle, flags) == 36 &&
              offsetof(TextStyle, frameColor) == 52);

// What of a TextStyle a style defines or a text takes from it.
constexpr uint32_t kCharFont = 0x1;
constexpr uint32_t kCharSize = 0x4;
constexpr uint32_t kCharFill = 0x8;
constexpr uint32_t kCharCase = 0x100;
constexpr uint32_t kCharFrame = 0x200;
constexpr uint32_t kCharFontLock = 0x1000;
constexpr uint32_t kCharStyleLock = 0x2000;
constexpr uint32_t kCharSizeLock = 0x4000;
constexpr uint32_t kCharTypeStyle = 0x8000;
constexpr uint32_t kCharBaseline = 0x10000;
constexpr uint32_t kCharKerning = 0x100000;
constexpr uint32_t kCharScale = 0x400000;
constexpr uint32_t kCharBold = 0x1000000;
constexpr uint32_t kCharItalic = 0x2000000;
constexpr uint32_t kCharUnderline = 0x4000000;
constexpr uint32_t kCharOutline = 0x8000000;
constexpr uint32_t kCharShadow = 0x10000000;
constexpr uint32_t kCharStrikeout = 0x80000000;

// What a call sets, reads or reports of a TextStyle. Font, size, fill, type style, baseline, kerning and
// scale have the bits above.
constexpr uint32_t kApplyFace = 0x2; // all but HostGlobals.styleKeepBits
constexpr uint32_t kApplyBaselineReset = 0x40000;
constexpr uint32_t kApplyKerningChange = 0x80000; // added to what the characters have
constexpr uint32_t kApplyParagraphIndex = 0x800000;
constexpr uint32_t kApplyFlags = 0x11000000;    // all but HostGlobals.flagsKeepBits become those of the style
constexpr uint32_t kApplySetFlags = 0x12000000; // the style's flags are added to those of the text ...
constexpr uint32_t kApplyClearFlags = 0x14000000; // ... or taken from them
constexpr uint32_t kApplyFrameLine = 0x20000000;
constexpr uint32_t kApplyFrameColor = 0x40000000;

// ParagraphFormat.flags
constexpr uint32_t kParagraphKeepTogether = 0x1;
constexpr uint32_t kParagraphHyphenate = 0x2;
constexpr uint32_t kParagraphSkipCaps = 0x4;
constexpr uint32_t kParagraphKeepWithNext = 0x8;

// ParagraphFormat.justification
constexpr int16_t kAlignLeft = 0;
constexpr int16_t kAlignCenter = 1;
constexpr int16_t kAlignRight = -1;
constexpr int16_t kAlignFull = 4;

// How a paragraph is set. Lengths are points.
struct ParagraphFormat {
    int32_t useCount;      // 0 marks a free entry of a text's table
    int32_t tabSet;        // number of the text's tab set, 0 for none
    int16_t justification; // kAlign...
    Fixed fixedLeading;    // 0 when the leading follows the size
    Fixed scaledLeading;   // times the font's own, which 0 means as well
    int32_t reserved20[2];
    Fixed firstIndent; // from the frame, like leftIndent
    Fixed leftIndent;
    Fixed rightIndent;
    Fixed spaceBefore;
    Fixed spaceAfter;
    uint32_t flags; // kParagraph...
    Fixed wrapMargin;
    int32_t dropCaps; // -1 when on
    int16_t dropCapCharacters;
    int16_t dropCapLines;
    Fixed lastLine; // 100 less the percentage to which the last line is spread
    // Least, desired and most spacing, as the difference from normal: 0.5 is 150 percent.
    Fixed wordSpacing[3];
    Fixed letterSpacing[3];
    int16_t hyphenAfterStart; // least letters before and after a hyphen ...
    int16_t hyphenBeforeEnd;
    int16_t hyphenWord;  // ... and of a word that is hyphenated
    int16_t hyphenLines; // most hyphenated lines one after the other
    ParagraphStyleRef style;
    uint32_t styleMask; // kPara...: what the text takes from its paragraph style, -1 for all
    int32_t reserved108;
    Fixed minLineWidth;  // 100 less the percentage
    int16_t widowLines;  // least lines of the paragraph at the start of a frame, 0 for no rule
    int16_t orphanLines; // and at its end
    int32_t reserved120[2];
};
static_assert(sizeof(ParagraphFormat) == 128 && offsetof(ParagraphFormat, firstIndent) == 28 &&
              offsetof(ParagraphFormat, dropCapCharacters) == 60 && offsetof(ParagraphFormat, style) == 100 &&
              offsetof(ParagraphFormat, minLineWidth) == 112);

// What of a ParagraphFormat a call reads, sets or reports as the same for all paragraphs.
constexpr uint32_t kParaLeading = 0x2;
constexpr uint32_t kParaJustification = 0x4;
constexpr uint32_t kParaLeftIndent = 0x8;
constexpr uint32_t kParaRightIndent = 0x10;
constexpr uint32_t kParaFirstIndent = 0x20;
constexpr uint32_t kParaDropCaps = 0x40;
constexpr uint32_t kParaSpaceBefore = 0x80;
constexpr uint32_t kParaSpaceAfter = 0x100;
constexpr uint32_t kParaLastLine = 0x400;
constexpr uint32_t kParaWordSpacing = 0x800;    // least; desired and most are the next two bits
constexpr uint32_t kParaLetterSpacing = 0x4000; // the same
constexpr uint32_t kParaHyphenate = 0x20000;
constexpr uint32_t kParaSkipCaps = 0x40000;
constexpr uint32_t kParaHyphenNumbers = 0x80000; // the first of four bits
constexpr uint32_t kParaMinLineWidth = 0x800000;
constexpr uint32_t kParaWidows = 0x1000000;
constexpr uint32_t kParaOrphans = 0x2000000;
constexpr uint32_t kParaKeepWithNext = 0x4000000;
constexpr uint32_t kParaKeepTogether = 0x8000000;
constexpr uint32_t kParaTabs = 0x10000000;
constexpr uint32_t kParaWrapMargin = 0x20000000;
constexpr uint32_t kParaStyle = 0x40000000;

// TabStop.kind
constexpr int16_t kTabLeft = 0;
constexpr int16_t kTabCenter = 1;
constexpr int16_t kTabRight = 2;
constexpr int16_t kTabDecimal = 3;
constexpr int16_t kTabComma = 4;

struct TabStop {
    Fixed position; // from the edge where lines start
    int16_t kind;
    uint8_t leader[2]; // the character that fills the gap, 0 for none
    int32_t reserved;
};

// The tab stops of a paragraph, ascending.
struct TabSet {
    Fixed defaultInterval; // of the stops that follow those listed
    int16_t stopCount;
    int16_t reserved[3];
    TabStop stops[];
};
static_assert(sizeof(TabStop) == 12 && sizeof(TabSet) == 12);

constexpr size_t TabSetSize(int16_t stopCount) {
    return sizeof(TabSet) + size_t(stopCount) * sizeof(TabStop);
}

// The style runs of a text: run i goes from its start to that of the next, which the entry after the last
// also has (the text's length + 1).
struct TextRun {
    int32_t start;
    int16_t style; // index in the text's style table
    int16_t reserved;
};
struct TextRunTable {
    int16_t runCount;
    int16_t styleCount;
    int32_t reserved[4];
    TextRun runs[];
};
static_assert(sizeof(TextRun) == 8 && sizeof(TextRunTable) == 20);

// The paragraph formats and tab sets of a text. Paragraphs with equal ones share them. The formats are
// numbered from 1; the tab sets follow them without gaps, numbered from 1 too.
struct TabSetEntry {
    int32_t useCount;
    int32_t size; // of `tabs`
    int32_t reserved[2];
    TabSet tabs;
};
struct ParagraphTable {
    int32_t formatCount;
    int32_t tabSetCount;
    int32_t reserved[5];
    ParagraphFormat formats[];
};
static_assert(sizeof(ParagraphTable) == 28 && offsetof(TabSetEntry, tabs) == 16);

struct TextLineRecord {
    Fixed height; // from the line before to this one's base line, with what is below it
    Fixed ascent;
    int32_t reserved[6];
};
static_assert(sizeof(TextLineRecord) == 32);

// A frame's place in a chain of frames that share one story.
struct TextFlowLinks {
    int16_t extent; // of the frame along the flow
    int16_t reserved2;
    ObjectRef previous; // 0 for none, here alone
    ObjectRef next;
    int16_t overflows; // the text goes on behind the frame's end
    int16_t previousExtent;
    int32_t reserved16;
    ObjectRef frame; // the text object that this belongs to
};
static_assert(sizeof(TextFlowLinks) == 24);

// TextExtension.kind
constexpr uint16_t kTextWrapShape = 1;
constexpr uint16_t kTextFlows = 2; // a bit: the TextFlowLinks are in force, see GetTextFlowRecord
constexpr uint16_t kTextSlanted = 16;

// How a text's lines depart from its frame, made by the module that owns it; at least 50 bytes. Each kind has
// its own form of what follows.
struct TextExtension {
    uint16_t kind;
    int16_t width; // of the wrap area
    OwnerCode owner;
    int16_t bandHeight; // rows; a slanted frame has its former extent here
    int16_t slantEdge;
    Fixed firstRow; // of the rows that can take text; a slanted frame has its width here ...
    Fixed endRow;   // ... and its slope here
    int16_t bandCount;
    int16_t slopeSign;
    struct {
        Fixed indent, width;
    } bands[];
};
static_assert(sizeof(TextExtension) == 24);
constexpr int32_t kLeastExtensionSize = 50;

// TextRecord.flags and StoredTextLayout.flags
constexpr uint32_t kTextHasExtension = 0x2;
constexpr uint32_t kTextVertical = 0x400;
constexpr uint32_t kTextIgnoresWraps = 0x2000;

// A text in its working form: the text that is being edited, or a scratch record. Modules read and change it
// in place and have it laid out anew afterwards. Its blocks belong to it.
struct TextRecord {
    ShortRect frame; // whole points of the object's own space, and the fractions
    uint16_t frameFractions[4];
    int32_t reserved16[3];
    Block<int32_t> lineEnds; // where each line's characters end, without the blanks there
    AttributeRef defaultFill;
    AttributeRef defaultPen;
    int32_t selectionStart, selectionEnd;
    int32_t caretState;
    Block<TextStyle> styles;
    Block<TextLineRecord> lines;
    int16_t paragraphFormat; // for text typed next, 0 for the default
    int16_t reserved62;
    int32_t carriedSelection; // negated; 0 when none was carried into this frame
    int32_t reserved68[2];
    int32_t defaultSetting;
    int32_t length;
    Block<char> characters;
    int32_t reserved88[2];
    int32_t fitsWidth; // 1 while the frame grows with the text
    Block<TextRunTable> runs;
    int32_t reserved104[4];
    AnyBlock savedStyle; // an int16 1 and the style of what is typed next, or empty
    int32_t reserved124;
    Block<TabSet> defaultTabs;
    Block<ParagraphTable> paragraphs;
    Block<TextExtension> extension;
    Block<TextLineRecord> pendingLines;
    int32_t reserved144;
    AnyBlock layoutWork;
    int32_t reserved152[13];
    uint32_t layoutState;
    int32_t reserved208[3];
    uint32_t flags; // kText...
    int32_t reserved224;
    int32_t textKey;
    int32_t reserved232;
    int32_t layerPosition;
    int32_t reserved240[16];
    int32_t lineCount;
    Block<int32_t> lineStarts; // one more than lines
};
static_assert(offsetof(TextRecord, selectionStart) == 40 && offsetof(TextRecord, length) == 80 &&
              offsetof(TextRecord, runs) == 100 && offsetof(TextRecord, paragraphs) == 132 &&
              offsetof(TextRecord, layoutState) == 204 && offsetof(TextRecord, flags) == 220 &&
              offsetof(TextRecord, lineCount) == 304);

// The frame of a text object inside its bounds.
struct TextFrameRecord {
    int32_t hasInsets;
    Fixed left, right, top, bottom; // insets
    int16_t shape;                  // 1 rectangle, 2 rounded, 3 oval, 4 diamond
};

// A text as it lies in its object or in a text record. The pointers stay good while the object is locked, or
// until the text record changes.
struct TextObjectInfo {
    const char* characters;
    int32_t length;
    TextRunTable* runs;
    TextStyle* styles;
    ParagraphTable* paragraphs;
    TabSet* defaultTabs; // null when the text has none
    TextLineRecord* lines;
    int32_t* lineStarts;
    int16_t lineCount;
    int16_t paragraphFormat;
    TextExtension* extension;
    uint32_t flags;
    ShortRect frame;
    TextFrameRecord frameRecord;
};

// The data of a text object in a document: this header, the characters with a pad byte when their number is
// odd, the runs, the styles, the line records, and a StoredTextLayout with what it lists. A module may leave
// out everything from the line records on.
struct StoredTextHeader {
    int16_t values0[7];
    int16_t tag; // kStoredTextTag
    int16_t reserved16[2];
    int32_t textLength;
    int16_t reserved24[2];
    int32_t runsSize; // in bytes
    int32_t linesSize;
    int32_t stylesSize;
};
constexpr int16_t kStoredTextTag = 0x7071;
static_assert(sizeof(StoredTextHeader) == 40 && offsetof(StoredTextHeader, tag) == 14);

struct StoredTextLayout {
    int16_t version;
    int16_t reserved2;
    OwnerCode tag; // kStoredLayoutTag
    uint32_t flags;
    int16_t lineCount;
    int16_t reserved14;
    // Sizes of the blocks that follow, in this order.
    int32_t lineStarts;
    int32_t lineFlags; // an int16 a line
    int32_t lineWidths;
    int32_t entries[2]; // 12 bytes each
    int32_t extension;
    int32_t frame;
    int32_t values44[5];
    int16_t paragraphFormat; // of the first paragraph
    int16_t fitsWidth;
    int32_t paragraphs;
    int32_t defaultTabs;
    int32_t reserved76[12];
};
constexpr OwnerCode kStoredLayoutTag = FourCC("DeR3");
static_assert(sizeof(StoredTextLayout) == 124 && offsetof(StoredTextLayout, flags) == 8 &&
              offsetof(StoredTextLayout, lineStarts) == 16 && offsetof(StoredTextLayout, values44) == 44);

// What a text drawing procedure learns about the run and about its line; see Drawing.h.
struct TextRunLayout {
    const TextStyle* style;
    Fixed baselineShift;
    Fixed scaleH, scaleV;
    Fixed letterSpacing, extraSpacing, wordSpacing;
    int16_t spacingIsSet; // extraSpacing is part of the measured width already
    int32_t lastLine;     // of the object
    int32_t paragraph;    // number of the line's format
    Fixed leftIndent, rightIndent, firstIndent;
    Fixed firstAscent; // of the object's first line
    Fixed dropCapHeight;
    int32_t dropCapFirstLine, dropCapLastLine;
};

// TextLineLayout.flags
constexpr uint32_t kLineHasTabs = 0x2;
constexpr uint32_t kRunIsControl = 0x10; // a line end, tab or other character that isn't shown
constexpr uint32_t kRunIsBlank = 0x20;   // a single blank
constexpr uint32_t kRunEndsLine = 0x200;
constexpr uint32_t kLineIsHyphenated = 0x400; // its last run is a hyphen that is no part of the text

struct TextLineLayout {
    ObjectRef object;
    const TextRunTable* runs;
    const TextStyle* styles;
    const ParagraphTable* paragraphs;
    const TabSet* tabs;
    const TextFrameRecord* frame; // null when the object has no insets
    int32_t line;                 // from 0
    FixedRect bounds;
    Fixed height; // never 0
    Fixed firstBaseline;
    int16_t alignment;
    uint32_t flags;
};
