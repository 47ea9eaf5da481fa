#include "TOOLPROJ/IMPORT/Picture/Tiles.h"

#include "TOOLPROJ/IMPORT/Suites.h"

#include <cstring>

namespace import {
namespace {
// The object goes from the document.
TileFill MakeTile(OwnerCode owner, TileFillRecord header, const obj::CObjBase& made) {
    const OwnedObject object(made.hostObject);
    OwnedBlock<uint8_t> saved;
    if (!object || host->SerializeObject(object.Get(), saved.Receive()) != kNoError || !saved) return {};
    header.scale = 100 * kFixedOne;
    header.objectSize = saved.Size();
    header.version = 1;
    TileFill tile{owner, std::vector<uint8_t>(sizeof header + size_t(header.objectSize))};
    std::memcpy(tile.record.data(), &header, sizeof header);
    std::memcpy(tile.record.data() + sizeof header, saved, size_t(header.objectSize));
    return tile;
}

gdp::CParallelogram Spanned(DoublePoint corner, DoublePoint first, DoublePoint second) {
    return {corner, corner + first + second, corner + first};
}

// A copy of the segment's objects on the background colour, both cut to the segment's bounds.
obj::CObjBase MakeTileGroup(const CSegmentDef& segment, const CColorDef& background) {
    const obj::CObjBase copy(host->DuplicateObject(segment.group.hostObject));
    if (!copy) return {};
    const FixedRect bounds = DoubleRectToFixed(NormalizeDoubleRect(segment.bounds));
    obj::CObjBase group = obj::CreateRectObject(bounds);
    const obj::CObjBase clip = obj::CreateRectObject(bounds);
    const ColorSpec color = background.ToColorSpec();
    group.SetFillRecursive(kFillColor, &color, sizeof color);
    host->SetClipPathObject(group.hostObject, clip.hostObject);
    host->SetClipPathObject(copy.hostObject, clip.hostObject);
    group.AddToGroup(copy);
    group.AddToGroup(clip);
    group.RecalculateHostObject(true);
    return group;
}
} // namespace

TileFill MakeTextureTile(const CPicture& picture) {
    const FillAttributes& fill = picture.fill;
    const auto found = picture.patternTable.find(fill.patternIndex);
    if (found == picture.patternTable.end() || !CToolGate::IsLoaded(kFillTexture)) return {};
    const auto& [cells, pixels] = found->second;
    gdp::CParallelogram place = Spanned({}, fill.patternWidth, fill.patternHeight);
    if (place.IsDegenerate()) place = Spanned({}, {double(cells.columns), 0}, {0, double(cells.rows)});
    CImageCellArray image(place, cells);
    image.ConvertCellArrayPixels(picture.colorTable, picture.auxiliaryColor, fill.colour);
    image.ReadCellArrayPixels(pixels.data());
    return MakeTile(kFillTexture, {}, image.FlushCellArrayImage());
}

TileFill MakeGeometricTile(const CPicture& picture) {
    const FillAttributes& fill = picture.fill;
    const auto definition = picture.patternDefinitionTable.find(fill.patternIndex);
    if (definition == picture.patternDefinitionTable.end()) return {};
    const auto found = picture.segmentTable.find(definition->second.segmentId);
    if (found == picture.segmentTable.end() || !found->second.group) return {};
    const CSegmentDef& segment = found->second;
    const OwnerCode owner = host->IsRasterObject(segment.group.hostObject) ? kFillTexture : kFillTile;
    const gdp::CParallelogram place =
        Spanned(fill.referencePoint, picture.mapping.MapDirection(fill.patternWidth),
                picture.mapping.MapDirection(fill.patternHeight));
    if (!CToolGate::IsLoaded(owner) || place.IsDegenerate()) return {};

    const obj::CObjBase group = MakeTileGroup(segment, LookupColorDef(picture.colorTable, 0));
    if (!group) return {};
    group.SetHostObjectBounds(DoubleRectToFixed(NormalizeDoubleRect(place.frame)));
    obj::Placement placement = obj::PlacementOf(place);
    placement.pivot = placement.offset;
    group.PlacePaintObject(placement);

    const TileParameters& settings = picture.geometricPatternSettings;
    TileFillRecord header{};
    header.tileValues[0] = DoubleToFixed(settings.patternValueB);
    header.tileValues[1] = DoubleToFixed(settings.patternValueD);
    header.tileKind = uint8_t(settings.patternValueA);
    return MakeTile(owner, header, group);
}

} // namespace import
