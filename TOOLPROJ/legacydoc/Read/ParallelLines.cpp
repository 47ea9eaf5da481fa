// Parallel lines: a path along their middle, with a line style of the module 'plin'.
#include "TOOLPROJ/legacydoc/Read/Reader.h"

#include <cstdlib>

namespace {
constexpr OwnerCode kToolCodeParallels = FourCC("plin");

struct PlinRecord {
    int32_t tag = 223, version = 0x600;
    Fixed lineCount = 0;
    uint8_t isValid = 1, isStraight = 0, setting = 0;
    uint8_t unused15[45] = {};
};
struct PlinLine {
    ColorSpec color{};
    char colorName[32] = {};
    PenRecord pen{0, 0, 0, 0, 0, 0, 1, 0};
    DashRecord dash{};
    uint8_t hasDash = 0, unused153[3] = {};
    Fixed distance = 0; // from the line before
    int32_t unused160 = 0;
};
static_assert(sizeof(PlinRecord) == 60 && sizeof(PlinLine) == 164 && offsetof(PlinLine, distance) == 156);

struct Parallels {
    int16_t vertexCount, shape, lineCount, isUniform;
    uint8_t setting;
    std::vector<PlinLine> lines;
    std::vector<ZVFixedPoint> path; // fractions of the bounds
};

// Answers how far the line lies from the path.
int64_t ReadLine(FieldReader entry, bool isMacFile, PlinLine& line) {
    const auto side = entry.Get<int16_t>();
    if (isMacFile) {
        const auto join = [&](int whole, int fraction) {
            return Fixed(entry.Get<uint16_t>(whole) * 65536u + entry.Get<uint16_t>(fraction) * 256u);
        };
        line.pen.width = join(4, 170);
        line.pen.height = join(168, 172);
    } else {
        entry.At(4)(line.pen.width, line.pen.height);
    }
    const int64_t offset = entry.Get<Fixed>(isMacFile ? 6 : 12);
    line.color = ToColor(entry.Get<LegacyColorRecord>().rgb);
    line.dash = ConvertDashRecord(entry.Get<LegacyDash>(isMacFile ? 110 : 124));
    line.hasDash = line.dash.count != 0;
    return side ? offset : -offset;
}

std::optional<Parallels> ReadParallels(FieldReader data, bool isMacFile) {
    constexpr int16_t kIgnoredFlag = 16;
    const int32_t entrySize = isMacFile ? 174 : 182;
    Parallels read{};
    ZVFixedPoint ends[2];
    data.Skip(isMacFile ? 0 : 2)(read.vertexCount, read.shape, read.lineCount, read.isUniform);
    data.Skip(2)(read.setting).Skip(1)(ends);
    read.shape &= ~kIgnoredFlag;
    if (!data.IsWhole() || read.vertexCount < 0 || read.lineCount < 0 ||
        int64_t(read.lineCount) * entrySize + read.vertexCount * int64_t(sizeof(ZVFixedPoint)) > data.Left())
        return std::nullopt;
    std::vector<int64_t> offsets;
    read.lines.resize(size_t(read.lineCount));
    for (PlinLine& line : read.lines) offsets.push_back(ReadLine(data.Part(entrySize), isMacFile, line));
    const auto distance = [&](size_t i) {
        return Fixed(std::min<int64_t>(std::abs(offsets[i] - offsets[i - 1]), INT32_MAX));
    };
    const Fixed uniform = read.isUniform && read.lineCount > 1 ? distance(1) : 0;
    for (size_t i = 0; i < offsets.size(); ++i)
        read.lines[i].distance = uniform || i == 0 ? uniform : distance(i);

    for (int16_t i = 0; i < read.vertexCount; ++i) read.path.push_back(data.Get<ZVFixedPoint>());
    if (read.path.empty())
        read.path = {ends[0], ends[1]};
    else if (read.shape == 3 || read.shape == 5) // closed
        read.path.push_back(read.path.front());
    return read;
}

// In whole points.
bool SetParallelLinePath(const Parallels& parallels, const FixedRect& bounds, ObjectRef object) {
    const auto place = [](Fixed fraction, Fixed from, Fixed to) {
        return int16_t((from >> 16) + host->MultiplyFixed(fraction, (to >> 16) - (from >> 16)) % 0x10000) *
               kFixedOne;
    };
    std::vector<ZVFixedPoint> points;
    for (const auto& [v, h] : parallels.path)
        points.push_back({place(v, bounds.top, bounds.bottom), place(h, bounds.left, bounds.right)});
    return parallels.vertexCount ? SetPoints(object, points)
                                 : host->SetObjectPrivateData(object, points.data(), sizeof(LineData)) == 0;
}

FieldWriter BuildPlinRecord(const Parallels& parallels, bool isStraight) {
    PlinRecord header;
    header.lineCount = parallels.lineCount * kFixedOne;
    header.isStraight = isStraight;
    header.setting = parallels.setting;
    FieldWriter style;
    style.Put(BytesOf(header));
    for (const PlinLine& line : parallels.lines) style.Put(BytesOf(line));
    return style;
}
} // namespace

Converted ConvertParallelLines(Reader& reader, const ObjectRecord& record) {
    const auto parallels = ReadParallels(reader.state.GetLegacyObjectData(record), reader.state.isMacFile);
    if (!parallels) return Outcome::Unrecognised;
    const ObjectRef object =
        NewObjectOfRecord(reader, record, parallels->vertexCount ? kObjKindPolygon : kObjKindLine);
    if (object == kNoObject) return Outcome::Failed;
    ObjectRecord exchanged = record;
    std::swap(exchanged.penPattern, exchanged.fillPattern);
    std::swap(exchanged.penColor, exchanged.fillColor);
    if (const Outcome outcome = ApplyPenAndFill(reader, exchanged, object); outcome != Outcome::Done)
        return KeepIfDone(object, outcome);
    host->SetObjectFill(object, kFillNone, nullptr, 0, "");
    const bool isStraight = parallels->shape <= 3;
    if (!isStraight) host->SetObjectFlags(object, host->GetObjectFlags(object) | kObjectClosed);
    reader.NeedTool(kToolCodeParallels);
    const FieldWriter style = BuildPlinRecord(*parallels, isStraight);
    return KeepIfDone(object,
                      DoneIf(SetParallelLinePath(*parallels, reader.state.GetRecordBounds(record), object) &&
                             host->SetObjectLineStyle(object, kToolCodeParallels, style.Written().data(),
                                                      int32_t(style.Written().size()))));
}
