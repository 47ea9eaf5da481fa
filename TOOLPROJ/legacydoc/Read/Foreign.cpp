// Objects whose content came from elsewhere.
#include "Core/API/ObjectMessages.h"
#include "Platform/Windows/Gdi.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/legacydoc/Read/Reader.h"

#include <algorithm>
#include <cmath>

namespace {
Bytes AllData(const Reader& reader, const ObjectRecord& record) {
    FieldReader data = reader.state.GetLegacyObjectData(record);
    return data.Take(data.Left());
}

// What the metafile draws in the size of the frame, at the zero point of the current layer. In another size
// letters and lines would be set for that one.
std::vector<ObjectRef> MetafileToObjects(Bytes bits, const FixedRect& frame) {
    const auto hundredths = [](Fixed points) {
        return std::max(LONG(std::lround(double(points) / kFixedOne / 72 * 2540)),
                        LONG(1)); // of a millimetre
    };
    const METAFILEPICT picture{
        MM_ANISOTROPIC, hundredths(frame.right - frame.left), hundredths(frame.bottom - frame.top), {}};
    const std::vector<uint8_t> aligned(bits.begin(), bits.end());
    const HENHMETAFILE metafile = SetWinMetaFileBits(UINT(aligned.size()), aligned.data(), {}, &picture);
    if (!metafile) return {};
    const OnExit free([&] { DeleteEnhMetaFile(metafile); });
    const RecordingRef recording = host->NewRecording();
    if (!recording) return {};
    Status status = host->StartRecording(recording);
    if (!status) {
        const Status played = host->PlayEnhancedMetafile(metafile, recording);
        status = host->EndRecording(recording);
        if (played) status = played;
    }
    if (status) {
        host->DisposeBlock(host->CloseRecording(recording));
        return {};
    }
    int32_t count = 0;
    const OwnedBlock<ObjectRef> made(host->RecordingToObjects(recording, &count));
    const ObjectRef* const objects = made;
    return {objects, objects + count};
}
} // namespace

Converted ConvertSavedObject(Reader& reader, const ObjectRecord& record) {
    const Bytes data = AllData(reader, record);
    OwnedBlock<uint8_t> saved;
    if (saved.Allocate(int64_t(data.size()))) return Outcome::Failed;
    std::ranges::copy(data, static_cast<uint8_t*>(saved));
    const FixedRect bounds = reader.state.GetRecordBounds(record);
    const ObjectRef object = host->NewObjectFromData(saved.Get(), &bounds);
    return object == kNoObject ? Converted(Outcome::Unrecognised) : object;
}

Converted ConvertMetafile(Reader& reader, const ObjectRecord& record) {
    constexpr int32_t kBitsOffset = 22; // behind the size of a preview
    if (reader.state.isMacFile || record.dataLength == 0) return NewPlaceholder(reader, record);
    FieldReader data = reader.state.GetLegacyObjectData(record);
    if (!data.At(kBitsOffset).IsWhole()) return Outcome::Unrecognised;
    const FixedRect frame = reader.state.GetRecordBounds(record);
    const std::vector<ObjectRef> objects = MetafileToObjects(data.Take(data.Left()), frame);
    if (objects.empty()) return Outcome::Unrecognised;
    ObjectRef whole = objects.front();
    if (objects.size() > 1) {
        whole = NewObjectOfRecord(reader, record, kObjKindGroup);
        for (const ObjectRef member : objects)
            hostGlobals->hostServices->groups->InsertGroupMember(whole, member, -1);
        host->UpdateGroupBounds(whole);
    }
    host->MoveObjectBy(whole, frame.left, frame.top);
    return whole;
}

Converted ConvertPicturePlaceholder(Reader& reader, const ObjectRecord& record) {
    const Bytes picture = ModuleResource("PICT", 1);
    const ObjectRef object = host->NewPictureObject(picture.data(), int32_t(picture.size()));
    if (object == kNoObject) return Outcome::Failed;
    const FixedRect bounds = reader.state.GetRecordBounds(record);
    ShortRect rounded;
    host->FixedRectToRect(&bounds, &rounded);
    // One of about its own size is only moved; it lies at the zero point.
    const auto isSmall = [](int side) { return side >= 16 && side <= 18; };
    if (isSmall(rounded.right - rounded.left) && isSmall(rounded.bottom - rounded.top))
        host->MoveObjectBy(object, bounds.left, bounds.top);
    else
        host->SetObjectFrame(object, &bounds);
    return object;
}

Converted ConvertOleObject(Reader& reader, const ObjectRecord& record) {
    const int16_t tool = host->FindToolIndex(FourCC("OLE2"));
    if (reader.state.isMacFile || tool < 0) return NewPlaceholder(reader, record);
    const Bytes data = AllData(reader, record);
    const FixedRect bounds = reader.state.GetRecordBounds(record);
    ConvertOleObjectParams params{kNoObject, data.data(), int32_t(data.size()), bounds, kNoError};
    if (!data.empty()) host->CallTool(tool, nullptr, kMsgConvertOleObject, &params);
    if (params.status || params.result == kNoObject) return Outcome::Unrecognised;
    host->FitObjectToRect(params.result, &bounds);
    return params.result;
}
