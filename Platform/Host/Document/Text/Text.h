#pragma once

#include "Core/API/Links.h"
#include "Core/API/Text.h"
#include "Core/API/TypeStyles.h"

// Operations that modules get too: Core/API/Text.h tells what they do.
void SetTextSelection(int32_t start, int32_t end, TextRecord* text);
void InsertText(const char* characters, int32_t count, TextRecord* text);
void SetTextRecordText(TextRecord* text, const char* characters, int32_t count);
void DeleteSelectedText(TextRecord* text);
void TypeTextKey(TextRecord* text, int32_t character);
void CopyTextSelection(TextRecord* text);
void PasteIntoTextRecord(TextRecord* text);
uint8_t CanPasteClipboard(void* request, void* clipboard);
void DrawSpellingSquiggle(ZVFixedPoint from, ZVFixedPoint to, int32_t unused, int32_t kind);
uint8_t IsVerticalWriting();
int32_t GetTextEditOffset();
void SelectFlowRange(int32_t start, int32_t end);
TextRecord* GetFrameTextRecord(ObjectRef frame);
void RefreshTextFlow();
int32_t FindLineOfPosition(TextRecord* text, int32_t position, int32_t unused);
int32_t AdjustTextPosition(TextRecord* text, int32_t position, int32_t direction);
void RelayoutTextFrom(TextRecord* text, int32_t position);
void RelayoutText(TextRecord* text);
void RelayoutScratchText(TextRecord* text);
void RelayoutTextObject(ObjectRef object, uint32_t mask);
uint8_t IsTextObject(ObjectRef object);
void GetEditedTextInfo(TextObjectInfo* info, TextRecord* text);
void SetTextObjectFill(ObjectRef object, AttributeRef fill);
void SetTextPenInk(ObjectRef object, AttributeRef ink);
int16_t GetTextWrapState(ObjectRef object);
TextFlowLinks* GetTextFlowRecord(TextExtension* extension);
uint8_t IsFlowedText(TextRecord* text);

// Operations that modules get too: Core/API/TypeStyles.h tells what they do.
TypeStyleRef NewStyle();
void DisposeTypeStyle(TypeStyleRef style);
TypeStyleRef GetFirstStyle();
TypeStyleRef GetNextStyle(TypeStyleRef style);
TypeStyleRecord* GetStyleRecord(TypeStyleRef style);
ParagraphStyleRef NewParagraphStyle();
void DisposeParagraphStyle(ParagraphStyleRef style);
ParagraphStyleRef GetFirstParagraphStyle();
ParagraphStyleRef GetNextParagraphStyle(ParagraphStyleRef style);
ParagraphStyleRecord* GetParagraphStyleRecord(ParagraphStyleRef style);
TabSet* GetParagraphTabs(ParagraphStyleRef style);
int32_t GetParagraphTabsSize(ParagraphStyleRef style);
Status SetParagraphTabsSize(ParagraphStyleRef style, int32_t size);
UndoRef ApplyParagraphFormat(TextRecord* text, uint32_t mask, const ParagraphFormat* format);
void GetSelectionParagraphFormat(TextRecord* text, uint32_t* mask, ParagraphFormat* format);
void SetTextStyle(uint32_t mask, const TextStyle* style, int32_t unused, TextRecord* text);
uint32_t CompareTextStyles(const TextStyle* first, const TextStyle* second);
void GetCurrentTextStyle(TextStyle* style);
void SetDefaultTextStyle(const TextStyle* style, uint32_t mask);
uint8_t GetCurrentParagraphFormat(ParagraphFormat* format);
void SetDefaultParagraphFormat(const ParagraphFormat* format, uint32_t mask);
int32_t StoreTabData(TextRecord* text, const TabSet* tabs);

// Operations that modules get too: Core/API/Links.h tells what they do.
LinkRef GetRepelLink();
