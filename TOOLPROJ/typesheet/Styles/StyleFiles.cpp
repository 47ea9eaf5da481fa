#include "TOOLPROJ/typesheet/Styles/StyleFiles.h"

#include "Platform/Windows/Modules.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/typesheet/NamedChange.h"
#include "TOOLPROJ/typesheet/Styles/StyleUndo.h"

#include <array>
#include <string_view>

namespace {
constexpr OwnerCode kFileType = FourCC("ZVst"), kCreator = FourCC("KTV7");
constexpr const char* kExtension = ".STY";

struct StyleFileHeader {
    int32_t bodyLength;
    int32_t version;
    uint8_t byteOrder[4]; // 1 in the writer's byte order, or 0 from a machine of the other one
};

const FileSystemSuite& Files() {
    return *hostGlobals->hostServices->files;
}

// It has zeros in it.
std::array<char, 64> FilterText() {
    std::array<char, 64> text{};
    LoadStringA(moduleInstance, kTextStyleFileFilter, text.data(), int(text.size()) - 1);
    return text;
}

void Append(TextRecord& text, std::string_view characters) {
    host->SetTextSelection(text.length, text.length, &text);
    host->InsertText(characters.data(), int32_t(characters.size()), &text);
}

void CarryAllStyles(TextRecord& text) {
    for (const ParagraphStyleRef style : ParagraphStyles()) {
        Append(text, "a \ra ");
        ParagraphFormat format{};
        format.style = style;
        host->ApplyParagraphFormat(&text, kParaStyle, &format);
    }
    for (const TypeStyleRef style : TypeStyles()) {
        Append(text, {"T\0\0", 3});
        host->SetTextSelection(text.length - 1, text.length, &text);
        TextStyle run{};
        run.typeStyle = style;
        run.font = RecordOf(style)->style.font;
        host->SetTextStyle(kCharTypeStyle | kCharFont, &run, 0, &text);
    }
}

// In a scratch record, so that the text which the user edits isn't disturbed.
OwnedObject BuildStyleCarrier() {
    constexpr int16_t kSide = 256;
    const ReplacedValue building(hostGlobals->textBatchFlag, 1);
    OwnedObject carrier(host->NewObject());
    TextRecord* const text = host->NewTextRecord({0, 0, kSide, kSide});
    const OnExit dispose([&] { host->DisposeTextRecord(text); });
    if (!carrier || !text || host->SetObjectKind(kObjKindText, carrier.Get()) != kNoError) return {};
    CarryAllStyles(*text);
    host->DrawTextRecord(text, carrier.Get());
    return carrier;
}

OwnedBlock<uint8_t> SerializeStyleCarrier() {
    OwnedBlock<uint8_t> body;
    if (const OwnedObject carrier = BuildStyleCarrier()) host->SerializeObject(carrier.Get(), body.Receive());
    return body;
}

// The styles that have come since; those of a file that fails go again.
template <class Ref> void SettleNewStyles(const std::vector<Ref>& former, bool keeps) {
    std::vector<Ref> added = StylesLike(Ref{});
    std::erase_if(added, [&](Ref style) { return std::ranges::count(former, style); });
    if (keeps) return RecordStyleUndo(added, kStylesMade);
    for (const Ref style : added) DisposeStyle(style);
}

// The host takes the styles into the document as it rebuilds the object.
bool ImportStyleCarrier(AnyBlock body) {
    const std::vector<TypeStyleRef> typeStyles = TypeStyles();
    const std::vector<ParagraphStyleRef> paragraphStyles = ParagraphStyles();
    const OwnedObject carrier(host->DeserializeObject(body));
    const bool isCarrier = carrier && host->IsTextObject(carrier.Get());
    SettleNewStyles(typeStyles, isCarrier);
    SettleNewStyles(paragraphStyles, isCarrier);
    return isCarrier;
}

Status Write(const FileSpec* spec, int32_t creation) {
    const OwnedBlock<uint8_t> body = SerializeStyleCarrier();
    if (!body) return kOutOfMemory;
    StreamRef file;
    if (const Status status = host->CreateOutputFile(spec, &file, creation)) return status;
    const StyleFileHeader header{body.Size(), 1, {1}};
    Status status = host->WriteStreamBytes(file, &header, sizeof header);
    if (!status) status = host->WriteStreamBytes(file, body, uint32_t(body.Size()));
    status = host->CloseOutputFile(file, status); // a failure leaves the earlier file
    host->DisposeFileReference(file);
    return status;
}

// kBadParameter for a damaged file.
Status Read(const FileSpec* spec) {
    HostFile* file = nullptr;
    if (const Status status = Files().OpenHostFile(spec, kReadFile, &file)) return status;
    const OnExit close([&] { Files().CloseHostFile(file); });
    StyleFileHeader header;
    int32_t count = sizeof header, size = 0;
    if (Files().GetHostFileSize(file, &size) || Files().ReadHostFile(file, &count, &header))
        return kBadParameter;
    const bool isSwapped = std::ranges::count(header.byteOrder, 0) == std::ssize(header.byteOrder);
    if (isSwapped) host->SwapLongBytes(&header.bodyLength);
    if (header.bodyLength <= 0 || header.bodyLength > size - count) return kBadParameter;

    OwnedBlock<uint8_t> body;
    if (const Status status = body.Allocate(header.bodyLength)) return status;
    if (const Status status = Files().ReadHostFile(file, &header.bodyLength, body)) return status;
    if (isSwapped && !host->SwapObjectBlockBytes(body.Get())) return kBadParameter;
    return ImportStyleCarrier(body.Get()) ? kNoError : kBadParameter;
}
} // namespace

void WriteStyleFile(HWND owner) {
    const auto filter = FilterText();
    SaveFileDialogRecord record{owner,
                                kExtension,
                                filter.data(),
                                LoadResString(kHostTextSaveTitle),
                                LoadResString(kHostTextSaveName),
                                kFileType,
                                kCreator,
                                0,
                                1};
    FileSpec* spec = nullptr;
    if (Files().RunSaveFileDialog(&record, &spec) != kNoError) return;
    const Status status = Write(spec, record.creation);
    Files().DisposeFileSpec(spec);
    host->ReportError(status, LoadResString(kTextSavingStyles), nullptr);
}

void ReadStyleFile(HWND owner) {
    const auto filter = FilterText();
    OpenFileDialogRecord record{
        owner, "*.STY", filter.data(), {kFileType}, LoadResString(kHostTextOpenTitle), nullptr, 1, 0};
    FileSpec* spec = nullptr;
    if (Files().RunOpenFileDialog(&record, &spec) != kNoError) return;
    Status status = kNoError;
    MakeNamedChange(kTextUndoLoadStyles, [&] { status = Read(spec); });
    Files().DisposeFileSpec(spec);
    if (status == kNoError) return host->SendNotification(kNotifySelectionChanged, nullptr);
    host->ReportError(status, LoadResString(kTextLoadingStyles),
                      status == kBadParameter ? LoadResString(kTextDamagedStyleFile).GetResString()
                                              : nullptr);
}
