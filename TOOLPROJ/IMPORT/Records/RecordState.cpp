#include "TOOLPROJ/IMPORT/Records/RecordState.h"

#include "Platform/GraphicsFilters/Records.h"

#include <algorithm>
#include <iterator>

namespace import {
namespace {
using enum CImportState::Flag;

constexpr uint32_t kDrawing = PictureBodyOpen | AnySegment;
constexpr uint32_t kCollecting = FigureOpen | CompoundOpen | ProtectionRegionOpen;
constexpr uint32_t kArea = FigureOpen | ProtectionRegionOpen;

// Records need one of some flags, and are refused by others unless a third kind is set too.
struct Rule {
    int32_t first, last;
    uint32_t needs, refusedBy = 0, unless = 0;
};

// In the order of their codes; what has no rule is always accepted.
constexpr Rule kRules[] = {
    {256, 511, MetafileOpen, kCollecting},
    {513, 513, PictureOpen},
    {514, 517, PictureOpen | kDrawing},
    {518, 527, PictureOpen},
    {528, 528, PictureOpen | kDrawing},
    {529, 531, PictureOpen},
    {769, 770, kDrawing, kDrawing, FigureOpen},
    {771, 772, kDrawing},
    {773, 777, kDrawing, kCollecting},
    {778, 778, kArea | TextBlockOpen},
    {779, 780, kDrawing, kCollecting},
    {785, 785, kDrawing, kCollecting},
    {786, 786, kDrawing, kArea, CompoundOpen},
    {787, 787, kDrawing, kCollecting},
    {788, 788, PictureOpen | kDrawing, kCollecting},
    {1018, 1023, 0, kCollecting},
    {1024, 1026, kDrawing},
    {1027, 1030, kDrawing, kCollecting},
    {1031, 1033, kDrawing, CompoundOpen, kArea},
    {1034, 1034, kDrawing},
    {1035, 1035, kDrawing | TextBlockOpen, CompoundOpen, kArea},
    {1036, 1036, kDrawing, CompoundOpen, kArea},
    {1037, 1037, kDrawing},
    {1038, 1038, kDrawing, CompoundOpen, kArea},
    {1039, 1039, kDrawing},
    {1040, 1041, kDrawing, CompoundOpen, kArea},
    {1042, 1042, kDrawing},
    {1043, 1043, kDrawing, CompoundOpen, kArea},
    {1044, 1044, kDrawing},
    {1045, 1045, kDrawing, CompoundOpen | ProtectionRegionOpen, FigureOpen},
    {1046, 1050, kDrawing},
    {1051, 1054, kDrawing, kCollecting},
    {1055, 1279, kDrawing},
    {1281, 1311, kDrawing, kCollecting},
    {1312, 1312, PictureBodyOpen | PictureOpen, kCollecting},
    {1313, 1313, kDrawing, kCollecting},
    {1314, 1314, PictureBodyOpen | PictureOpen, kCollecting},
    {1315, 1331, kDrawing, kCollecting},
    {1536, 1791, MetafileOpen | PictureOpen | kDrawing, kCollecting},
    {1792, 2047, MetafileOpen | PictureOpen | kDrawing},
    {2048, 2048, 0, kCollecting},
    {2049, 2051, kDrawing, kCollecting},
    {2052, 2055, AnySegment, kCollecting},
    {2056, 2300, 0, kCollecting},
    {2301, 2303, AnySegment, kCollecting},
};
} // namespace

bool CImportState::Change(uint32_t set, uint32_t cleared) {
    flags = (flags & ~cleared) | set;
    return true;
}

bool CImportState::Open(Flag flag, int64_t& depth) {
    ++depth;
    return Change(flag);
}

bool CImportState::Close(Flag flag, int64_t& depth) {
    return depth > 0 && (--depth > 0 || Change(0, flag));
}

bool CImportState::AcceptDelimiter(int32_t code) {
    switch (code) {
    case kBeginMetafile:
        return Change(MetafileBegun | MetafileOpen);
    case kEndMetafile:
        return Change(MetafileEnded, MetafileBegun | MetafileOpen);
    case kBeginPicture:
        return Change(PictureOpen, PictureEnded | PictureBodyOpen);
    case kBeginPictureBody:
        return Change(PictureBodyOpen);
    case kEndPicture:
        return Change(PictureEnded, PictureOpen | PictureBodyOpen);
    case kBeginSegment:
        if (Has(AnySegment) || !Has(PictureBodyOpen | PictureOpen | MetafileOpen)) return false;
        return Change(Has(PictureBodyOpen) ? SegmentInBody
                      : Has(PictureOpen)   ? SegmentInPicture
                                           : SegmentInMetafile);
    case kEndSegment:
        return Change(0, AnySegment);
    case kBeginFigure:
        return !Has(CompoundOpen | ProtectionRegionOpen) && Open(FigureOpen, figureDepth);
    case kEndFigure:
        return Close(FigureOpen, figureDepth);
    case kBeginProtectionRegion:
        return Open(ProtectionRegionOpen, regionDepth);
    case kEndProtectionRegion:
        return Close(ProtectionRegionOpen, regionDepth);
    case kBeginCompoundLine:
    case kEndCompoundLine:
    case kBeginCompoundTextPath:
        return !Has(CompoundOpen) && Change(CompoundOpen);
    case kEndCompoundTextPath:
        return Has(CompoundOpen) && Change(0, CompoundOpen);
    case kBeginTileArray:
    case kEndTileArray:
    case kBeginTextBlock:
        return !Has(TextBlockOpen) && Change(TextBlockOpen);
    case kEndTextBlock:
        return Has(TextBlockOpen) && Change(0, TextBlockOpen);
    case kBeginGroup:
        return Open(GroupOpen, groupDepth);
    case kEndGroup:
        return Close(GroupOpen, groupDepth);
    default:
        return true;
    }
}

bool CImportState::AcceptRecordType(int32_t code) {
    if (code < kRules[0].first) return AcceptDelimiter(code);
    const Rule* rule = std::ranges::lower_bound(kRules, code, {}, &Rule::last);
    if (rule == std::end(kRules) || code < rule->first) return true;
    return (!rule->needs || Has(rule->needs)) && (!Has(rule->refusedBy) || Has(rule->unless));
}

} // namespace import
