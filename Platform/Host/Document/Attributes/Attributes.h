// Attributes as the host keeps them. The host's own code reads them through this; it makes them with
// host->...
#pragma once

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

// What makes a line style, without its uses.
Attribute CopyLineStyle(const Attribute& style);

// LineEndRecord.flags: 1 there when the size is meant for a pen of one point, and grows with it.
constexpr int kGrowsWithPen = 2;

// How many times the size of its record a line end has.
double LineEndScale(const LineEndRecord& end, Fixed penWidth);

// The parts that BuildAttributes puts together.
void BuildColors(ColorProcs& procs);
void BuildFills(AttributeProcs& procs);
void BuildLineStyles(AttributeProcs& procs);
