#include "Platform/Host/Document/Documents/File/DocumentFile.h"

#include "Platform/Host/Document/Documents/File/SavedDocument.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Document/Text/Chains.h"
#include "Platform/Host/Document/Text/Storage.h"
#include "Platform/Host/Ground/Files/FileErrors.h"
#include "Platform/Host/Ground/Files/FileWriter.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Modules.h"

#include <filesystem>
#include <fstream>

namespace {
constexpr char kMark[] = "Orvane\r\n"; // the line end shows a transfer as text
constexpr uint16_t kVersion = 1;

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
    return Failed("The module \"" + ModuleName(host->FindToolIndex(owner)) + "\" couldn't " + verb +
                  " its part of the document.");
}

// FNV-1a.
uint64_t ChecksumOf(std::span<const uint8_t> bytes) {
    uint64_t sum = 0xcbf29ce484222325;
    for (const uint8_t byte : bytes) sum = (sum ^ byte) * 0x100000001b3;
    return sum;
}

FileOutcome ReadFile(const std::string& path, DocumentFileHeader& header, std::vector<uint8_t>& body) {
    std::ifstream file(path, std::ios::binary);
    if (!file) return {kFileFailed, LatestFileError(), ""};
    file.read(reinterpret_cast<char*>(&header), sizeof header);
    if (std::memcmp(header.mark, kMark, sizeof header.mark) != 0)
        return {kFileNotRecognised, kNoError, "The file isn't an Orvane document."};
    if (header.version > kVersion) return Failed("The document was saved by a newer version of Orvane.");
    std::error_code error;
    const uintmax_t size = std::filesystem::file_size(path, error);
    const bool hasOrder = header.byteOrder == kLittleEndian || header.byteOrder == kBigEndian;
    if (!file || error || size - sizeof header > INT32_MAX || !hasOrder) return Damaged();
    body.resize(size - sizeof header);
    file.read(reinterpret_cast<char*>(body.data()), std::streamsize(body.size()));
    return file && ChecksumOf(body) == header.checksum ? Done() : Damaged();
}

// A block with the objects of the current page as one, or null when there are none.
Status SerializePage(AnyBlock* saved) {
    *saved = nullptr;
    std::vector<ObjectRef> objects;
    for (const PageLayer& shown : CurrentDocument()->currentPage->layers)
        if (shown.isVisible) ListObjects(shown.layer->objects, false, objects);
    if (objects.empty()) return kNoError;
    if (objects.size() == 1 && !IsChainFrame(*FindObject(objects[0])))
        return host->SerializeObject(objects[0], saved);
    const ObjectRef group = host->NewGroupObject();
    for (const ObjectRef object : objects)
        hostGlobals->hostServices->groups->InsertGroupMember(group, object, -1);
    PackOverflowFrames(*FindObject(group));
    return host->SerializeObject(group, saved);
}
} // namespace

FileFormatRecord DocumentFileFormat() {
    return {kDocumentFileOwner, 1, "*.orvane", 1, "Orvane document (*.orvane)", "", "orvane", 1,
            kFormatIsReadToo,   0, ""};
}

DocumentFileHeader HeaderFor(std::span<const uint8_t> body) {
    DocumentFileHeader header{{}, kVersion, host->GetNativeByteOrder(), 0, ChecksumOf(body)};
    std::memcpy(header.mark, kMark, sizeof header.mark);
    return header;
}

FileOutcome OpenDocumentFile(const std::string& path) {
    DocumentFileHeader header{};
    std::vector<uint8_t> body;
    if (const FileOutcome read = ReadFile(path, header, body); !read.Succeeded()) return read;
    ObjectReader reader(body);
    reader.hasForeignOrder = header.byteOrder != host->GetNativeByteOrder();
    Document& document = *CurrentDocument();
    host->BeginQuietChange();
    ReadDocument(document, reader);
    host->EndQuietChange();
    if (!reader.IsGood()) return reader.failedOwner ? FailedBy(reader.failedOwner, "read") : Damaged();
    // Modules heard of the document while it was empty; now they find their data in it.
    host->SendNotification(kNotifyDocumentOpened, nullptr);
    document.isModified = false;
    return Done();
}

FileOutcome PlaceDocumentFile(const std::string& path) {
    const DocumentRef target = CurrentDocument() ? CurrentDocument()->reference : DocumentRef{};
    const DocumentRef source = target ? host->NewDocumentOfKind(kDocumentIllustration) : DocumentRef{};
    if (!source) return {kFileFailed, kBadParameter, ""};
    FileOutcome outcome = OpenDocumentFile(path);
    AnyBlock saved;
    if (const Status status = outcome.Succeeded() ? SerializePage(&saved) : kNoError)
        outcome = {kFileFailed, status, ""};
    host->CloseDocument(source);
    hostGlobals->hostServices->documents->SetCurrentDocument(target);
    if (!saved) return outcome;
    const ObjectRef object = host->DeserializeObject(saved);
    host->DisposeBlock(saved);
    if (host->InsertObject(object) != 0) return Damaged();
    host->DrawActiveText();
    host->RecordObjectCreation(object);
    hostGlobals->hostServices->selection->SelectObject(object, nullptr, false);
    return outcome;
}

FileOutcome SaveDocumentFile(const std::string& path) {
    Document* document = CurrentDocument();
    if (!document) return {kFileNotBegun, kBadParameter, ""};
    if (const ViewRecord& view = *hostGlobals->currentView; view.text && view.editedObject != kNoObject)
        if (!StoreText(*view.text, view.editedObject)) return {kFileNotBegun, kOutOfMemory, ""};
    ObjectWriter writer;
    WriteDocument(*document, writer);
    if (writer.failedOwner) return FailedBy(writer.failedOwner, "save");
    const std::vector<uint8_t> body = writer.Finish(0);
    if (body.empty()) return Failed("The document is too large to be saved.");
    const DocumentFileHeader header = HeaderFor(body);
    FileWriter file;
    Status status = file.Open(path);
    if (!status) status = file.Write(&header, sizeof header);
    if (!status) status = file.Write(body.data(), body.size());
    if (!status) status = file.Finish();
    if (status) return {kFileFailed, status, ""};
    document->isModified = false;
    return Done();
}
