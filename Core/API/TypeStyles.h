// Character and paragraph attributes of texts: reading, merging and applying them, and the document's named
// styles.
//
// A mask beside a TextStyle or ParagraphFormat names the attributes that a call reads, sets or reports (see
// TextRecords.h). Calls that read from a selection clear the bits of what differs in it.
#pragma once

#include "Core/API/TextRecords.h"

// A named type style or paragraph style. The host's own records, also written in place.
struct TypeStyleRecord {
    TextStyle style;
    TypeStyleRef basedOn;
    uint32_t flags; // kStyle...
    char name[32];
};
struct ParagraphStyleRecord {
    ParagraphFormat format; // tabSet is 1 when the style has tab data
    ParagraphStyleRef basedOn;
    uint32_t flags;
    char name[32];
};
static_assert(sizeof(TypeStyleRecord) == 100 && sizeof(ParagraphStyleRecord) == 168);
constexpr uint32_t kNamedStyleDeleted = 1; // kept for undo
constexpr uint32_t kNamedStyleSetsFill = 2;
constexpr uint32_t kNamedStyleSetsFrame = 4;

// Tab sets for several paragraphs: a count, then for each its tab set's number, a size and the new TabSet.
struct TabSetBatch {
    int32_t count;
    uint8_t entries[];
};

struct TypeStyleProcs {
    // The style of the selection or, without one, of what is typed next. `mask` names what is set;
    // kApplySetFlags and kApplyClearFlags change single flags.
    void (*SetTextStyle)(uint32_t mask, const TextStyle* style, int32_t unused, TextRecord* text);
    void (*GetTextStyleAt)(TextRecord* text, int32_t position, TextStyle* style);
    void (*GetSelectionTextStyle)(uint32_t* mask, TextStyle* style, TextRecord* text);

    uint32_t (*CompareTextStyles)(const TextStyle* first,
                                  const TextStyle* second); // kChar... of what differs
    void (*CopyTextAttributes)(TextStyle* destination, uint32_t mask, const TextStyle* source);

    // Takes a further style into an accumulated one: bits of what differs go from the mask.
    void (*MergeTextStyles)(TextStyle* accumulated, uint32_t* mask, const TextStyle* style);
    void (*MergeObjectTextStyle)(uint32_t* mask, TextStyle* accumulated, const TextObjectInfo* info,
                                 int16_t isFirst);

    // The style that HostGlobals.pendingTextStyle and its mask hold, to the selection or to an object.
    void (*ApplyPendingTextStyle)(int32_t kind, int32_t unused);
    void (*ApplyPendingStyleToText)(int32_t kind, void* settings, int32_t unused, TextRecord* text);
    void (*ApplyPendingStyleToObject)(ObjectRef object, int32_t kind);

    // The selected paragraphs; of a scratch record, all that its selection meets. Mask 0 is everything. What
    // comes back is an undo entry, 0 when none was made.
    UndoRef (*ApplyParagraphFormat)(TextRecord* text, uint32_t mask, const ParagraphFormat* format);
    void (*GetSelectionParagraphFormat)(TextRecord* text, uint32_t* mask, ParagraphFormat* format);
    void (*SetTextAlignment)(TextRecord* text, int16_t justification); // of the whole text

    // Numbers in the text's paragraph table; 0 for none. Storing a null format gives the default one.
    int16_t (*GetParagraphFormatIndex)(TextRecord* text, int32_t position, int16_t* run);
    int16_t (*StoreParagraphFormat)(TextRecord* text, const ParagraphFormat* format);
    ParagraphFormat* (*FindParagraphFormat)(const TextObjectInfo* info, int32_t position);

    uint32_t (*CompareParagraphFormats)(const ParagraphFormat* first, const ParagraphFormat* second);
    void (*CopyParagraphAttributes)(uint32_t mask, ParagraphFormat* destination,
                                    const ParagraphFormat* source);
    uint32_t (*MergeParagraphFormats)(uint32_t mask, ParagraphFormat* accumulated,
                                      const ParagraphFormat* format);
    void (*MergeObjectParagraphFormat)(const TextObjectInfo* info, uint32_t* mask,
                                       ParagraphFormat* accumulated, int16_t isFirst);

    // Tab sets. StoreTabData answers the number for ParagraphFormat.tabSet.
    int32_t (*StoreTabData)(TextRecord* text, const TabSet* tabs);
    TabSetEntry* (*GetTabSetData)(ParagraphTable* paragraphs, int32_t tabSet);
    const TabSet* (*GetFormatTabs)(const TextObjectInfo* info, const ParagraphFormat* format);
    AnyBlock (*GetSelectionTabSetRefs)(TextRecord* text); // an int32 a paragraph; the caller frees it
    void (*ReplaceParagraphTabSets)(TextRecord* text, const TabSetBatch* tabSets);

    // What new texts begin with.
    void (*GetCurrentTextStyle)(TextStyle* style);
    void (*SetDefaultTextStyle)(const TextStyle* style, uint32_t mask);
    uint8_t (*GetCurrentParagraphFormat)(ParagraphFormat* format);
    void (*SetDefaultParagraphFormat)(const ParagraphFormat* format, uint32_t mask);
    void (*LockCurrentTabData)();
    Block<TabSet> (*GetCurrentTabData)();
    void (*SetCurrentTabData)(const TabSet* tabs, int32_t size);
    void (*UnlockCurrentTabData)();

    // The document's type styles, deleted ones included, which stay until they are disposed. A new one is
    // filled in between PrepareNewStyle and FinishNewStyle.
    TypeStyleRef (*NewStyle)();
    void (*PrepareNewStyle)(TypeStyleRef style);
    void (*FinishNewStyle)(TypeStyleRef style);
    void (*DisposeTypeStyle)(TypeStyleRef style);
    int32_t (*CountStyles)();
    TypeStyleRef (*GetFirstStyle)();
    TypeStyleRef (*GetNextStyle)(TypeStyleRef style);
    TypeStyleRecord* (*GetStyleRecord)(TypeStyleRef style);

    ParagraphStyleRef (*NewParagraphStyle)();
    void (*DisposeParagraphStyle)(ParagraphStyleRef style);
    ParagraphStyleRef (*GetFirstParagraphStyle)();
    ParagraphStyleRef (*GetNextParagraphStyle)(ParagraphStyleRef style);
    ParagraphStyleRecord* (*GetParagraphStyleRecord)(ParagraphStyleRef style);
    TabSet* (*GetParagraphTabs)(ParagraphStyleRef style);
    int32_t (*GetParagraphTabsSize)(ParagraphStyleRef style);
    Status (*SetParagraphTabsSize)(ParagraphStyleRef style, int32_t size);
};

struct TypeStyleGlobals {
    // Waiting for ApplyPending... or the module that gets kMsgApplyTextStyle.
    TextStyle pendingTextStyle;
    uint32_t pendingTextStyleMask;

    // All faces and flags that occur in what GetSelectionTextStyle and its like looked at. Cleared by the
    // caller.
    uint8_t selectedTextFlags;
    uint32_t selectedTextStyle;

    // Faces and flags that the characters keep when a style is applied.
    uint8_t styleKeepBits;
    uint32_t flagsKeepBits;

    // Set while a fill or pen is meant for the frame round a text, not for its characters.
    int32_t textFrameAttribute;

    // Set while styles are applied to many objects or refreshed, so that linked texts flow once, at the end.
    int16_t applyingToObjects;
    int16_t objectsReflowNeeded;
    int16_t refreshingObjects;
    int16_t refreshingStyles;
    int16_t refreshingText;
};
