// Attributes as the host keeps them.
#pragma once

#include "Core/API/Attributes.h"
#include "Core/API/Colors.h"
#include "Core/API/HostProcs.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

struct Attribute {
    uint32_t kind = 0; // as in Fills.h
    std::vector<uint8_t> data;
    std::string name;
    // Of line styles only.
    std::optional<DashRecord> dash;
    std::vector<uint8_t> startArrow, endArrow;
    // Of object styles only.
    std::unique_ptr<ObjectStyleRecord> style;
    int32_t uses = 0;
};

// Null for none and for one that is gone.
Attribute* FindAttribute(AttributeRef reference);

// Gives it a reference and one use. Plain ones that are alike become one.
AttributeRef AddAttribute(Attribute attribute);

// Something that may have named attributes of KeepWhileNamed is gone; those that nothing names any more go
// when the host has finished what it is doing.
void NoteNamesGone();
void GiveUpUnnamedAttributes();

// What makes a line style, without its uses.
Attribute CopyLineStyle(const Attribute& style);

// LineEndRecord.flags: 1 there when the size is meant for a pen of one point, and grows with it.
constexpr int kGrowsWithPen = 2;

// How many times the size of its record a line end has.
double LineEndScale(const LineEndRecord& end, Fixed penWidth);

// Operations that modules get too: Core/API/Attributes.h tells what they do.
void RetainAttribute(AttributeRef attribute);
void ReleaseAttribute(AttributeRef attribute);
void KeepWhileNamed(AttributeRef attribute);
AttributeRef NewFill(uint32_t kind, const void* data, int32_t size, const char* name);
uint32_t GetFillKind(AttributeRef fill);
void* GetFillRecord(AttributeRef fill);
int32_t GetFillRecordSize(AttributeRef fill);
void GetAttributeName(AttributeRef attribute, char* name);
bool IsAttributeVisible(AttributeRef attribute);
AttributeRef NewLineStyle(const LineStyleDescription* description);
AttributeRef NewPlainLineStyle(const PenRecord* pen);
void GetLineStylePenSize(AttributeRef lineStyle, Fixed* width, Fixed* height);
void DisposeLineStyleDescription(LineStyleDescription* description);
Status GetLineStyleDescription(AttributeRef lineStyle, LineStyleDescription* description);
Block<DashRecord> GetDashPatterns(int32_t* count);
uint32_t GetLineStyleKind(AttributeRef lineStyle);

// Operations that modules get too: Core/API/Colors.h tells what they do.
void MakeColorFromRGB(RGBColor color, ColorSpec* result);
void MakeCMYKColor(CMYKColor color, ColorSpec* result);
void MakeGrayColor(uint16_t level, ColorSpec* result);
void RGBToCMYK(RGBColor color, CMYKColor* result);
void ColorToRGB(const ColorSpec* color, RGBColor* result);
void ColorToCMYK(const ColorSpec* color, CMYKColor* result);
int16_t GetColorModel(const ColorSpec* color);
void DescribeColor(const ColorSpec* color, char* text);

// The parts that BuildAttributes puts together.
void BuildColors(ColorProcs& procs);
void BuildFills(AttributeProcs& procs);
void BuildLineStyles(AttributeProcs& procs);
