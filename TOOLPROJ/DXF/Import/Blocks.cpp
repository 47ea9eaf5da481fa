#include "TOOLPROJ/DXF/Import/Blocks.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/Import/Drawing.h"
#include "TOOLPROJ/DXF/Import/Entities.h"
#include "TOOLPROJ/DXF/Import/Layers.h"
#include "TOOLPROJ/DXF/Import/Objects.h"
#include "TOOLPROJ/DXF/Import/Tables.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {
constexpr int32_t kMostInserts = 1'000'000; // blocks that name each other, which the survey counts too low

// Blocks name others, and damaged files themselves.
class OpenBlock {
public:
    explicit OpenBlock(DxfBlockEntry& block) : block(block) {
        block.isOpen = true;
        ++depth;
    }
    ~OpenBlock() {
        block.isOpen = false;
        --depth;
    }
    OpenBlock(const OpenBlock&) = delete;
    OpenBlock& operator=(const OpenBlock&) = delete;

    static bool CanOpen(const DxfBlockEntry& block) { return !block.isOpen && depth < kDeepestDxfInsert; }

private:
    DxfBlockEntry& block;
    static inline int depth = 0;
};

// The colour that entities of the block get by naming colour 0.
class BlockColor {
public:
    explicit BlockColor(int16_t color) : former(dxfDrawing.blockColor) {
        dxfDrawing.blockColor = DxfEntityColor(color);
    }
    ~BlockColor() { dxfDrawing.blockColor = former; }
    BlockColor(const BlockColor&) = delete;
    BlockColor& operator=(const BlockColor&) = delete;

private:
    RGBColor former;
};

// One group with all that the block holds; none when that is nothing. What lies on a hidden layer stays
// there.
void ReadDxfBlockContents(const DxfBlockTransform& insert, DxfObjects& objects) {
    const KeptDxfLayer keptByInsert;
    const DxfEntity block(&insert);
    const DxfVector base = DxfArbitraryAxis(block.Point(10), block.extrusion);
    const DxfBlockTransform transform = MultiplyDxfTransforms({.m6 = -base.x, .m7 = -base.y}, insert);
    const ObjectRef group = NewObjectOfKind(kObjKindGroup);
    DxfObjects members;
    for (std::string name(ReadDxfValue()); name != "ENDBLK"; name = ReadDxfValue()) {
        const KeptDxfLayer keptByBlock;
        members.clear();
        ReadDxfEntity(name, &transform, members);
        for (const ObjectRef member : members)
            if (IsHiddenBesideOther(member, group))
                objects.push_back(member);
            else
                AddToDxfGroup(group, member);
    }
    if (host->CountMembers(group) == 0)
        host->DisposeObject(group);
    else
        objects.push_back(group);
}

void InsertDxfBlock(const std::string& name, const DxfBlockTransform& transform, int16_t color,
                    DxfObjects& objects) {
    const auto found = dxfDrawing.blocks.find(name);
    if (found == dxfDrawing.blocks.end()) throw DxfFailure{kBadDxfData};
    if (++dxfDrawing.insertCount > kMostInserts) throw DxfFailure{kTooManyObjects};
    if (dxfDrawing.insertCount % 256 == 0) AdvanceDxfProgress(0); // the user may want to stop
    if (!OpenBlock::CanOpen(found->second)) return;
    const OpenBlock open(found->second);
    const BlockColor blockColor(color);
    const int32_t home = DxfPosition();
    SeekDxf(found->second.position);
    ReadDxfBlockContents(transform, objects);
    SeekDxf(home);
}

// Attributes make no objects.
void SkipAttributes(const DxfEntity& entity) {
    constexpr int16_t kInvisibleAttribute = 1;
    if (entity.Integer(66, 0) == 0) return;
    std::string name(ReadDxfValue());
    for (; name == "ATTRIB"; name = ReadDxfValue())
        if (!(DxfEntity(nullptr, false).Integer(70, 0) & kInvisibleAttribute))
            dxfDrawing.hasAttributes = true;
    if (name != "SEQEND") throw DxfFailure{kBadDxfData};
    SkipDxfEntity();
}

} // namespace

DxfCopies CopiesOf(const DxfEntity& insert) {
    return {std::max<int>(insert.Integer(70, 1), 1), std::max<int>(insert.Integer(71, 1), 1)};
}

DxfBlockTransform InsertTransform(const DxfEntity& entity, int column, int row) {
    const double right = column * entity.Real(44, 0), up = row * entity.Real(45, 0);
    const double angle = entity.Real(50, 0) * std::numbers::pi / 180;
    const double cosine = std::cos(angle), sine = std::sin(angle);
    const double scaleX = entity.Real(41, 1), scaleY = entity.Real(42, 1);
    const auto turned = [&](double x, double y) { return DxfArbitraryAxis({x, y, 0}, entity.extrusion); };
    const DxfVector x = turned(scaleX * cosine, scaleX * sine);
    const DxfVector y = turned(-scaleY * sine, scaleY * cosine);
    const DxfVector& first = entity.Point(10);
    const DxfVector origin = DxfArbitraryAxis(
        {first.x + right * cosine - up * sine, first.y + right * sine + up * cosine, first.z},
        entity.extrusion);
    const DxfBlockTransform own{x.x, x.y, y.x, y.y, origin.x, origin.y};
    return entity.transform ? MultiplyDxfTransforms(own, *entity.transform) : own;
}

void ReadDxfBlocksSection() {
    ExpectDxfGroup(0);
    for (std::string word(ReadDxfValue()); word != "ENDSEC"; word = ReadDxfValue()) {
        if (word != "BLOCK") {
            SkipDxfEntity();
            continue;
        }
        const int32_t position = DxfPosition();
        std::string name;
        for (int16_t code = ReadDxfGroupCode(); code != 0; code = ReadDxfGroupCode()) {
            const std::string value = ReadDxfValue();
            if (code == 2) name = value;
        }
        dxfDrawing.blocks.try_emplace(std::move(name), DxfBlockEntry{position});
    }
    AdvanceDxfProgress(25);
}

void ReadDxfInsert(const DxfBlockTransform* transform, DxfObjects& objects) {
    const KeptDxfLayer kept;
    const DxfEntity entity(transform);
    SkipAttributes(entity);
    const auto [columns, rows] = CopiesOf(entity);
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
            InsertDxfBlock(entity.Text(2), InsertTransform(entity, column, row), entity.Color(), objects);
}

// The block of a dimension holds its lines and text where they belong. Some programs leave it to others to
// make.
void ReadDxfDimEntity(const DxfBlockTransform* transform, DxfObjects& objects) {
    const KeptDxfLayer kept;
    const DxfEntity entity(transform);
    SkipAttributes(entity);
    if (entity.Text(2).empty())
        dxfDrawing.unknownKinds.insert("DIMENSION");
    else
        InsertDxfBlock(entity.Text(2), transform ? *transform : DxfBlockTransform{}, entity.Color(), objects);
}
