#include "Platform/Host/Document/Documents/File/DocumentFile.h"

#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Documents/File/SavedDocument.h"
#include "Platform/Host/Document/Documents/RulerUndo.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Document/Text/Chains.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Storage.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Files/FileErrors.h"
#include "Platform/Host/Ground/Files/FileWriter.h"
#include "Platform/Host/Ground/Streams/Streams.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <libdeflate.h>
#include <string>

namespace {
constexpr char kMark[] = "Orvane\r\n"; // the line end shows a transfer as text
constexpr uint16_t kVersion = 2;

FileOutcome Done() {
    return {kFileDone, kNoError, ""};
}

FileOutcome Failed(const std::string& message) {
    return {kFileFailed, kNoError, message};
}

FileOutcome Damaged() {
    return Failed("The document is damaged and can't be opened.");
}

FileOutcome FailedBy(OwnerCode owner, const std::string& verb) {
    return Failed("The module \"" + ModuleName(FindToolIndex(owner)) + "\" couldn't " + verb +
                  " its part of the document.");
}

// An open file, read up to the saved form.
struct SavedFile {
    std::ifstream stream;
    DocumentFileHeader header{};
    uint64_t size = 0; // of the saved form

    bool Read(std::span<uint8_t> bytes) {
        return bool(stream.read(reinterpret_cast<char*>(bytes.data()), std::streamsize(bytes.size())));
    }
    template <class T> bool Read(T& value) {
        return Read({reinterpret_cast<uint8_t*>(&value), sizeof value});
    }
    bool HasRightSum();
};

// Reads all of it once, so that no module sees damaged data.
bool SavedFile::HasRightSum() {
    const bool comesFirst = header.version == kSumComesFirst;
    uint64_t expected = 0;
    if (comesFirst && !Read(expected)) return false;
    const std::streampos start = stream.tellg();
    Checksum sum(header.version);
    std::vector<uint8_t> piece(1 << 18);
    for (uint64_t left = size; left > 0; left -= piece.size()) {
        piece.resize(size_t(std::min<uint64_t>(left, piece.size())));
        if (!Read(std::span(piece))) return false;
        sum.Add(piece);
    }
    return (comesFirst || Read(expected)) && sum.Value() == expected && stream.seekg(start);
}

FileOutcome OpenSaved(const std::string& path, SavedFile& file) {
    file.stream.open(path, std::ios::binary);
    if (!file.stream) return {kFileFailed, LatestFileError(), ""};
    const DocumentFileHeader& header = file.header;
    const bool hasHeader = file.Read(file.header);
    if (std::memcmp(header.mark, kMark, sizeof header.mark) != 0)
        return {kFileNotRecognised, kNoError, "The file isn't an Orvane document."};
    if (header.version > kVersion) return Failed("The document was saved by a newer version of Orvane.");
    constexpr size_t kSizeAround = sizeof header + sizeof(uint64_t);
    std::error_code error;
    const uintmax_t size = std::filesystem::file_size(path, error);
    const bool hasOrder = header.byteOrder == kLittleEndian || header.byteOrder == kBigEndian;
    if (!hasHeader || error || size < kSizeAround || !hasOrder) return Damaged();
    file.size = size - kSizeAround;
    return file.HasRightSum() ? Done() : Damaged();
}

// The objects of the current page as one; null when there are none.
const Object* PageAsObject() {
    std::vector<ObjectRef> objects;
    for (const PageLayer& shown : CurrentDocument()->currentPage->layers)
        if (shown.isVisible) ListObjects(shown.layer->objects, false, objects);
    if (objects.empty()) return nullptr;
    if (objects.size() == 1 && !IsChainFrame(*FindObject(objects[0]))) return FindObject(objects[0]);
    const ObjectRef group = NewGroupObject();
    for (const ObjectRef object : objects) InsertGroupMember(group, object, -1);
    PackOverflowFrames(*FindObject(group));
    return FindObject(group);
}

// Saves the objects of the current page as in a file, where pictures take less room. Empty when there are
// none.
FileOutcome CopyPage(std::vector<uint8_t>& copied) {
    const Object* const page = PageAsObject();
    if (!page) return Done();
    ObjectWriter writer(
        [&](std::span<const uint8_t> piece) { copied.insert(copied.end(), piece.begin(), piece.end()); });
    WriteObjectWithLinks(*page, writer);
    writer.PassOn();
    return writer.failedOwner ? FailedBy(writer.failedOwner, "copy") : Done();
}
} // namespace

FileFormatRecord DocumentFileFormat() {
    return {kDocumentFileOwner, 1, "*.orvane", 1, "Orvane document (*.orvane)", "", "orvane", 1,
            kFormatIsReadToo,   0, ""};
}

Checksum::Checksum(uint16_t version)
    : isOld(version == kSumComesFirst), sum(isOld ? 0xcbf29ce484222325 : 0) {}

void Checksum::Add(std::span<const uint8_t> bytes) {
    if (!isOld)
        sum = libdeflate_crc32(uint32_t(sum), bytes.data(), bytes.size());
    else
        for (const uint8_t byte : bytes) sum = (sum ^ byte) * 0x100000001b3; // FNV-1a
}

FileOutcome OpenDocumentFile(const std::string& path) {
    SavedFile file;
    if (const FileOutcome opened = OpenSaved(path, file); !opened.Succeeded()) return opened;
    ObjectReader reader(file.size, [&](std::span<uint8_t> bytes) { return file.Read(bytes); });
    reader.hasForeignOrder = file.header.byteOrder != GetNativeByteOrder();
    Document& document = *CurrentDocument();
    BeginQuietChange();
    ReadDocument(document, reader);
    EndQuietChange();
    if (!reader.IsGood()) return reader.failedOwner ? FailedBy(reader.failedOwner, "read") : Damaged();
    // Modules heard of the document while it was empty; now they find their data in it.
    SendNotification(kNotifyDocumentOpened, nullptr);
    document.isModified = false;
    return Done();
}

FileOutcome PlaceDocumentFile(const std::string& path) {
    const DocumentRef target = CurrentDocument() ? CurrentDocument()->reference : DocumentRef{};
    const DocumentRef source = target ? NewDocumentOfKind(kDocumentIllustration) : DocumentRef{};
    if (!source) return {kFileFailed, kBadParameter, ""};
    FileOutcome outcome = OpenDocumentFile(path);
    std::vector<uint8_t> copied;
    const size_t pages = outcome.Succeeded() ? CurrentDocument()->pages.size() : 0;
    if (outcome.Succeeded()) outcome = CopyPage(copied);
    const GridRecord grid = hostGlobals->currentDocument->grid;
    CloseDocument(source);
    SetCurrentDocument(target);
    const bool wasEmpty = std::ranges::all_of(CurrentDocument()->layers,
                                              [](const auto& layer) { return layer->objects.Count() == 0; });
    if (outcome.Succeeded() && wasEmpty) SetDocumentGrid(&grid);
    if (pages > 1 && outcome.Succeeded())
        ShowNotice(
            ("Of its " + std::to_string(pages) + " pages only the one that was in front is placed.").c_str(),
            "OK");
    if (copied.empty() || !outcome.Succeeded()) return outcome;
    ObjectReader reader(copied.size(), [next = copied.begin()](std::span<uint8_t> bytes) mutable {
        std::copy_n(next, bytes.size(), bytes.begin());
        next += ptrdiff_t(bytes.size());
        return true;
    });
    const ObjectRef object = ReadObjectWithLinks(reader);
    if (InsertObject(object) != 0) return Damaged();
    DrawActiveText();
    RecordObjectCreation(object);
    SelectObject(object, nullptr, false);
    TellOfOtherUnit(grid, {object});
    return outcome;
}

FileOutcome SaveDocumentFile(const std::string& path) {
    Document* document = CurrentDocument();
    if (!document) return {kFileNotBegun, kBadParameter, ""};
    if (const ViewRecord& view = *hostGlobals->currentView; view.text && view.editedObject != kNoObject)
        if (!StoreText(*view.text, view.editedObject)) return {kFileNotBegun, kOutOfMemory, ""};
    FileWriter file; // which remembers a failure
    if (const Status status = file.Open(path)) return {kFileFailed, status, ""};
    DocumentFileHeader header{{}, kVersion, GetNativeByteOrder(), 0};
    std::memcpy(header.mark, kMark, sizeof header.mark);
    file.Write(&header, sizeof header);
    Checksum sum(kVersion);
    ObjectWriter writer([&](std::span<const uint8_t> piece) {
        sum.Add(piece);
        file.Write(piece.data(), piece.size());
    });
    WriteDocument(*document, writer);
    writer.PassOn();
    if (writer.failedOwner) return FailedBy(writer.failedOwner, "save");
    const uint64_t total = sum.Value();
    file.Write(&total, sizeof total);
    if (const Status status = file.Finish()) return {kFileFailed, status, ""};
    document->isModified = false;
    return Done();
}
