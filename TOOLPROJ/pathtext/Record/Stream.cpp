#include "TOOLPROJ/pathtext/Record/Stream.h"

#include "Core/API/Fonts.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/pathtext/Drawing/Drawing.h"
#include "TOOLPROJ/pathtext/Objects/PathLink.h"

#include <cstring>

namespace pathtext {

namespace {
using Bytes = std::span<uint8_t>;

constexpr int32_t kTrailerTag = 100564;
constexpr int32_t kFirstWriteIndex = -100; // the others count down from it
constexpr size_t kLengthWord = sizeof(int32_t);

struct Trailer {
    int32_t tag;
    uint32_t pathSize;
    uint32_t fontTableOffset; // from the start of the record
    uint32_t fontCount;
};

template <class T> T ValueAt(Bytes bytes, size_t offset = 0) {
    T value;
    std::memcpy(&value, bytes.data() + offset, sizeof value);
    return value;
}

void Append(std::vector<uint8_t>& stream, const void* data, size_t size) {
    const auto* bytes = static_cast<const uint8_t*>(data);
    stream.insert(stream.end(), bytes, bytes + size);
}

std::optional<Trailer> TrailerOf(Bytes bytes) {
    if (bytes.size() < sizeof(Trailer)) return std::nullopt;
    const auto trailer = ValueAt<Trailer>(bytes.last(sizeof(Trailer)));
    return trailer.tag == kTrailerTag ? std::optional(trailer) : std::nullopt;
}

struct StreamParts {
    Bytes record, path, fonts;
    bool hasFontTable;
};

// Nothing when a part doesn't lie within the stream.
std::optional<StreamParts> Split(Bytes stream) {
    if (stream.size() < kLengthWord) return std::nullopt;
    const size_t recordSize = ValueAt<uint32_t>(stream);
    Bytes body = stream.subspan(kLengthWord);
    if (recordSize > body.size()) return std::nullopt;
    const std::optional<Trailer> trailer = TrailerOf(body.subspan(recordSize));
    if (!trailer) return StreamParts{body.first(recordSize), body.subspan(recordSize), {}, false};
    body = body.first(body.size() - sizeof(Trailer));
    const size_t fontsSize = size_t(trailer->fontCount) * sizeof(DocumentFont);
    if (recordSize + trailer->pathSize > body.size() || trailer->fontTableOffset + fontsSize > body.size())
        return std::nullopt;
    return StreamParts{body.first(recordSize), body.subspan(recordSize, trailer->pathSize),
                       body.subspan(trailer->fontTableOffset, fontsSize), true};
}

// With the fonts of this document. Null when it is damaged.
OwnedCurveText RecordOf(const StreamParts& parts) {
    OwnedCurveText record;
    if (!IsWholeRecord(parts.record.data(), int64_t(parts.record.size())) ||
        record.Allocate(int64_t(parts.record.size())))
        return {};
    host->MoveBytes(parts.record.data(), record, record.Size());
    for (CurveCharacter& character : CurveText(record).Characters()) {
        // Some older records have these two the other way round.
        if (character.count != 1 && character.count != 2)
            std::swap(character.count, character.inputAttribute);
        if (character.count != 2) character.count = 1;
    }
    for (int32_t i = 0; parts.hasFontTable && i < record->charArrayOffset; ++i) {
        int16_t& font = record->Styles()[i].style.font;
        if (size_t(font) >= parts.fonts.size() / sizeof(DocumentFont)) return {};
        auto entry = ValueAt<DocumentFont>(parts.fonts, size_t(font) * sizeof(DocumentFont));
        entry.name[0] = std::min<uint8_t>(entry.name[0], sizeof entry.name - 1);
        font = host->GetFontNumber(entry.name);
        if (!font) font = host->AddMissingFont(&entry);
    }
    return record;
}

// Renumbers the record's fonts. A missing font is written with the name that the text asks for.
std::vector<DocumentFont> BuildFontTable(CurveTextData& record) {
    std::vector<int16_t> numbers;
    std::vector<DocumentFont> table;
    const ArrayRef fonts = hostGlobals->currentView->fontList;
    for (CurveStyleElement& slot : std::span(record.Styles(), size_t(record.charArrayOffset))) {
        const size_t index = size_t(std::ranges::find(numbers, slot.style.font) - numbers.begin());
        if (index == numbers.size()) {
            numbers.push_back(slot.style.font);
            const auto* entry =
                static_cast<const DocumentFont*>(host->GetArrayItemPtr(fonts, slot.style.font));
            if (!entry) entry = static_cast<const DocumentFont*>(host->GetArrayItemPtr(fonts, 1));
            table.push_back(entry ? *entry : DocumentFont{});
            table.back().flags &= ~kFontMissing;
        }
        slot.style.font = int16_t(index);
    }
    return table;
}

// Empty when the path has no outline.
std::vector<uint8_t> PathDataOf(ObjectRef path) {
    std::vector<uint8_t> data;
    if (host->GetObjectKind(path) == kObjKindBezier)
        Append(data, host->GetObjectData(path), size_t(host->GetObjectInfo(path, kInfoDataSize)));
    else if (const OwnedBlock<PointList> points(host->GetObjectPoints(path, false)); points)
        Append(data, points, size_t(points.Size()));
    if (Matrix matrix; !data.empty() && host->GetObjectMatrix(path, &matrix)) {
        const Trailer inner{kTrailerTag, uint32_t(data.size()), 0, 0};
        Append(data, &matrix, sizeof matrix);
        Append(data, &inner, sizeof inner);
    }
    return data;
}

// A hidden Bezier path; none when the data is damaged.
OwnedObject PathFromData(Bytes data) {
    std::optional<Matrix> matrix;
    if (const std::optional<Trailer> inner = TrailerOf(data)) {
        if (inner->pathSize + sizeof(Matrix) + sizeof(Trailer) > data.size()) return {};
        matrix = ValueAt<Matrix>(data, inner->pathSize);
        data = data.first(inner->pathSize);
    }
    if (data.size() < sizeof(PointList)) return {};
    const auto count = ValueAt<int32_t>(data, offsetof(PointList, count));
    if (count < 1 || PointListSize(count) > data.size()) return {};
    OwnedObject path(host->NewObject());
    if (!path || host->SetObjectKind(kObjKindBezier, path.Get()) != kNoError ||
        host->SetObjectPrivateData(path.Get(), data.data(), int32_t(PointListSize(count))) < 0)
        return {};
    if (matrix) host->SetObjectMatrix(path.Get(), &*matrix);
    SetAside(path.Get());
    return path;
}

// Without a path the text could be neither edited nor saved, so a line stands in for a damaged one.
void RebuildPendingPath(ObjectRef object, Bytes data) {
    OwnedObject path = PathFromData(data);
    if (!path) {
        const FixedRect& frame = TextOf(object)->objRect;
        int32_t line[] = {0,
                          4,
                          frame.bottom,
                          frame.left,
                          frame.bottom,
                          frame.left,
                          frame.bottom,
                          frame.right,
                          frame.bottom,
                          frame.right};
        path = PathFromData({reinterpret_cast<uint8_t*>(line), sizeof line});
    }
    if (!path) return;
    if (const LinkRef link = FindPathLink(object); link != kNoLink) host->RemoveObjectLink(link);
    NewPathLink({object, path.Release()});
    TextOf(object)->pathVisible = 0;
}

void SwapLongs(Bytes bytes) {
    for (size_t i = 0; i + kLengthWord <= bytes.size(); i += kLengthWord) host->SwapLongBytes(&bytes[i]);
}

void WithStream(const ObjectDataParams& params, const std::function<void(const StreamParts&)>& use) {
    void* const range = host->LockObjectStreamRange(params.stream, 0, uint32_t(params.size), 1);
    if (!range) return;
    if (const auto parts = Split({static_cast<uint8_t*>(range), size_t(params.size)})) use(*parts);
    host->UnlockObjectStreamRange(params.stream, range);
}
} // namespace

void WriteCurveObjectData(ObjectDataParams& params) {
    const OwnedCurveText record = CopyCurveText(TextOf(params.object));
    const std::vector<uint8_t> path = PathDataOf(PathOf(params.object));
    params.status = kOutOfMemory;
    if (!record || path.empty()) return;
    WalkStyleAttributes(*record, [](AttributeRef& attribute, bool isLineStyle) {
        const int32_t index =
            (isLineStyle ? host->GetLineStyleWriteIndex : host->GetFillWriteIndex)(attribute);
        attribute = {index < 0 ? 0 : kFirstWriteIndex - index};
    });
    const std::vector<DocumentFont> fonts = BuildFontTable(*record);
    const auto recordSize = uint32_t(record.Size()), pathSize = uint32_t(path.size());
    const Trailer trailer{kTrailerTag, pathSize, recordSize + pathSize, uint32_t(fonts.size())};
    std::vector<uint8_t> stream;
    Append(stream, &recordSize, sizeof recordSize);
    Append(stream, record, recordSize);
    Append(stream, path.data(), pathSize);
    Append(stream, fonts.data(), fonts.size() * sizeof(DocumentFont));
    Append(stream, &trailer, sizeof trailer);
    params.status = host->WriteObjectStream(params.stream, stream.data(), uint32_t(stream.size()));
}

void ReadCurveObjectData(const ObjectDataParams& params) {
    WithStream(params, [&](const StreamParts& parts) {
        const OwnedCurveText record = RecordOf(parts);
        if (!record) return;
        WalkStyleAttributes(*record, [&](AttributeRef& attribute, bool isLineStyle) {
            const auto read = isLineStyle ? host->ReadLineStyleAttribute : host->ReadFillAttribute;
            const OwnedAttribute known(attribute.value <= kFirstWriteIndex
                                           ? read(params.stream, kFirstWriteIndex - attribute.value)
                                           : AttributeRef{});
            host->KeepWhileNamed(attribute = known.Get());
        });
        record->removePoint = 0;
        record->ownerObject = params.object;
        if (host->SetObjectPrivateData(params.object, record, record.Size()) < 0) return;
        auto& pending = ToolState().pendingPaths;
        if (pending.empty()) CallLater(EndPendingPaths); // nothing else tells when a pasted object is whole
        pending[params.object.value].assign(parts.path.begin(), parts.path.end());
    });
}

void DrawCurveObjectData(const ObjectDataParams& params) {
    WithStream(params, [](const StreamParts& parts) {
        OwnedCurveText record = RecordOf(parts);
        if (!record) return;
        // Its attributes belong to no document.
        WalkStyleAttributes(*record, [](AttributeRef& attribute, bool isLineStyle) {
            attribute = isLineStyle ? AttributeRef{} : hostGlobals->blackFill;
        });
        if (record->curveFlags & kCurveLineBoxes)
            DrawTextBands(CurveText(record), GetPathPoints(PathFromData(parts.path).Get()));
        DrawCurveText(CurveText(record), kNoObject, false);
    });
}

// All between the record and the fonts consists of 32-bit values.
void SwapCurveObjectData(const SwapDataParams& params) {
    const Bytes stream(static_cast<uint8_t*>(params.data), size_t(std::max(params.size, 0)));
    if (stream.size() < kLengthWord + sizeof(Trailer)) return;
    SwapLongs(stream.first(kLengthWord));
    SwapLongs(stream.last(sizeof(Trailer)));
    if (!TrailerOf(stream)) SwapLongs(stream.last(sizeof(Trailer)));
    const std::optional<StreamParts> parts = Split(stream);
    if (!parts) return;
    SwapCurveText(parts->record.data(), int64_t(parts->record.size()));
    SwapLongs(parts->path);
    static constexpr SwapTemplateEntry kFontEntry[] = {
        {kSwapShort, 4}, {kSwapByte, 128}, {kSwapLegacyEnd, 1}};
    for (size_t i = 0; i < parts->fonts.size(); i += sizeof(DocumentFont))
        host->SwapRecordBytes(&parts->fonts[i], kFontEntry);
}

void OnObjectLinkRead(const ObjectLinkReadParams& params) {
    if (PathTextOfLink(params.link) == kNoObject) host->RemoveObjectLink(params.link);
}

void EndPendingPaths() {
    for (auto& [object, data] : std::exchange(ToolState().pendingPaths, {}))
        if (IsPathText({object}) && PathOf({object}) == kNoObject) RebuildPendingPath({object}, data);
}

} // namespace pathtext
