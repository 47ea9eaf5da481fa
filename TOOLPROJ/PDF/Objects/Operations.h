// The operations of a page's content: an operator behind its operands.
#pragma once

#include "TOOLPROJ/PDF/Objects/Objects.h"

#include <array>

// An operator with its operands' signature: F a real, I an integer, N a name; the last one may be an object,
// S a string, A an array, O any.
struct Operator {
    std::string_view text, signature;
};

// clang-format off
namespace op {
inline constexpr Operator
    kSave{"q", ""}, kRestore{"Q", ""}, kConcat{"cm", "FFFFFF"}, kDrawObject{"Do", "N"},

    kMove{"m", "FF"}, kLine{"l", "FF"}, kClose{"h", ""},
    kCurve{"c", "FFFFFF"}, kCurveFromStart{"v", "FFFF"}, kCurveToEnd{"y", "FFFF"},

    kStroke{"S", ""}, kCloseStroke{"s", ""}, kEndPath{"n", ""},
    kFill{"f", ""}, kFillStroke{"B", ""}, kCloseFillStroke{"b", ""}, kClip{"W", ""},
    kFillOdd{"f*", ""}, kFillOddStroke{"B*", ""}, kCloseFillOddStroke{"b*", ""}, kClipOdd{"W*", ""},

    kFillGray{"g", "F"}, kFillRgb{"rg", "FFF"}, kFillCmyk{"k", "FFFF"},
    kStrokeGray{"G", "F"}, kStrokeRgb{"RG", "FFF"}, kStrokeCmyk{"K", "FFFF"},
    kLineWidth{"w", "F"}, kLineJoin{"j", "I"}, kLineCap{"J", "I"}, kMiterLimit{"M", "F"}, kFlatness{"i", "F"},

    kBeginText{"BT", ""}, kEndText{"ET", ""}, kTextMatrix{"Tm", "FFFFFF"}, kFont{"Tf", "NF"},
    kCharSpacing{"Tc", "F"}, kWordSpacing{"Tw", "F"}, kLeading{"TL", "F"}, kHorizScale{"Tz", "F"},
    kRenderMode{"Tr", "I"}, kMoveText{"Td", "FF"}, kNextLine{"T*", ""},
    kShow{"Tj", "S"}, kShowKerned{"TJ", "A"}, kShowOnNextLine{"'", "S"},

    kMarkPoint{"MP", "N"}, kBeginMarked{"BDC", "NO"}, kEndMarked{"EMC", ""};
} // namespace op
// clang-format on

// A plain value, not an object of the file: a page may have millions.
struct CPdfOperation {
    const Operator* what;
    std::array<double, 6> numbers; // reals, integers and names, in the order of the signature
    PdfObjectPointer object;

    bool Is(const Operator& other) const { return what == &other; }
    bool IsMark() const { return Is(op::kMarkPoint) || Is(op::kBeginMarked) || Is(op::kEndMarked); }
    bool WriteBody(TextOutput& out) const;
};
