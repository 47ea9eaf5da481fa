#include "Platform/Windows/Modules.h"
#include "Platform/Windows/User.h"
#include "TOOLPROJ/epsgate/Objects/Drawing.h"
#include "TOOLPROJ/epsgate/Reading/EpsfFile.h"

#include <algorithm>
#include <cstring>
#include <strings.h>

namespace {
enum Plate : int16_t { kNoPlate = -1, kBlackPlate, kYellowPlate, kMagentaPlate, kCyanPlate, kCustomPlate };

// A part of the file's PostScript. A length of 0 is the picture of all colours.
struct Body {
    uint32_t offset = 0, length = 0;
};

const ViewSettings& Settings() {
    return *hostGlobals->currentView->settings;
}

void WriteResource(const char* name) {
    const HRSRC resource = FindResourceA(moduleInstance, name, "PS_code");
    if (!resource) return;
    const HGLOBAL data = LoadResource(moduleInstance, resource);
    const char* const text = static_cast<const char*>(LockResource(data));
    host->WriteOutputBytes(text, int32_t(strnlen(text, SizeofResource(moduleInstance, resource))));
    FreeResource(data);
}

// A file that declares no colours may have all of the process, and so may one whose own colours become such.
Plate SelectPlate(const EpsfRecord& record) {
    constexpr uint32_t kProcess = kUsesCyan | kUsesMagenta | kUsesYellow | kUsesBlack;
    const ColorSpec& color = Settings().plateColor;
    uint32_t declared = record.header.info.colorFlags & (kProcess | kUsesCustomColors);
    if (declared & kUsesCustomColors && Settings().outputFlags & kPrintsCustomAsProcess) declared |= kProcess;
    const auto ifUsed = [used = declared ? declared : kProcess](Plate plate, uint32_t flag) {
        return used & flag ? plate : kNoPlate;
    };
    if (color.model != kModelSpot && color.flags & kColorSpot) return ifUsed(kCustomPlate, kUsesCustomColors);
    CMYKColor inks;
    host->ColorToCMYK(&color, &inks);
    if (inks.cyan) return ifUsed(kCyanPlate, kUsesCyan);
    if (inks.magenta) return ifUsed(kMagentaPlate, kUsesMagenta);
    if (inks.yellow) return ifUsed(kYellowPlate, kUsesYellow);
    return inks.black ? ifUsed(kBlackPlate, kUsesBlack) : kNoPlate;
}

Body BodyOfPlate(const EpsfRecord& record) {
    for (const EpsfColorEntry& entry : record.Colors())
        if (strcasecmp(entry.name, Settings().plateName) == 0) return {entry.offset, entry.length};
    return {};
}

std::string InParentheses(std::string_view text) {
    std::string string = "(";
    for (const char character : text) {
        if (std::strchr("()\\", character)) string += '\\';
        string += character;
    }
    return string + ") ";
}

void WriteSeparationOperators(const EpsfRecord& record, Plate plate) {
    std::string own;
    if (!(Settings().outputFlags & kPrintsCustomAsProcess))
        for (const EpsfColorEntry& entry : record.Colors()) own += InParentheses(entry.name);
    host->WriteOutputText((InParentheses(Settings().plateName) + std::to_string(plate) + '\n').c_str());
    WriteResource("EPSSEP");
    host->WriteOutputText(("/_own[" + own + "]def\n").c_str());
    WriteResource("EPSSPACE");
    WriteResource("EPSFCMYK");
    WriteResource(Settings().outputFlags & kPrintsCustomAsProcess ? "PROCESS" : "CUSTOM");
    host->WriteOutputText(
        "0 setgray\n"); // what a file draws before it sets a colour belongs on the black plate
}

// The object's matrix is the document's; the output wants it for its own units.
void WriteMatrix() {
    const ViewSettings& settings = Settings();
    Matrix matrix, toDevice;
    if (!host->GetOutputMatrix(&matrix)) return;
    const ZVFixedPoint corner{0, 0};
    host->SetIdentityMatrix(&toDevice);
    host->TranslateMatrix(-settings.origin.h, -settings.origin.v, &toDevice);
    host->ScaleMatrixAbout(&corner, settings.scaleH, settings.scaleV, &toDevice);
    Matrix toDocument = toDevice;
    host->InvertMatrix(&toDocument);
    host->ConcatMatrix(&matrix, &toDocument);
    host->ConcatMatrix(&toDevice, &matrix);
    host->SetOutputMatrix(&toDevice);
}

void WritePlacement(const ShortRect& box, const FixedRect& placed) {
    WriteMatrix();
    const ViewSettings& settings = Settings();
    const auto device = [](Fixed from, Fixed to, Fixed scale) {
        return (double(to) - from) / kFixedOne * scale / kFixedOne;
    };
    for (const double number : {double(-box.left), double(-box.bottom),
                                device(placed.left, placed.right, settings.scaleH) / (box.right - box.left),
                                device(placed.top, placed.bottom, settings.scaleV) / (box.bottom - box.top),
                                device(settings.origin.h, placed.left, settings.scaleH),
                                device(settings.origin.v, placed.top, settings.scaleV)})
        host->WriteOutputNumber(number, 4);
    host->WriteOutputText("ex\n");
    host->WriteOutputText("save pop\n"); // a file's own "grestoreall" goes back to here
}

// What is written while it lives runs by itself. The line that ends it has the length, since one of a file
// within the file must differ.
class PlacedProgram {
public:
    explicit PlacedProgram(int64_t length) : lastLine("%EndPlaced " + std::to_string(length) + '%') {
        host->WriteOutputText(('(' + lastLine + ")_run\n").c_str());
    }
    ~PlacedProgram() { host->WriteOutputText(("\r\n" + lastLine).c_str()); }
    PlacedProgram(const PlacedProgram&) = delete;
    PlacedProgram& operator=(const PlacedProgram&) = delete;

private:
    const std::string lastLine;
};

// The file itself says where its PostScript lies now: it may have been saved again since it was placed.
Status CopyLinkedFile(const char* path, const Body& body) {
    EpsfFile file;
    if (const Status status = file.OpenReferred(path)) return status;
    const int64_t all = file.layout.postScriptLength;
    const int64_t end = body.length ? std::min(all, int64_t(body.offset) + body.length) : all;
    std::vector<uint8_t> buffer(1 << 16);
    const PlacedProgram program(end - body.offset);
    for (int64_t at = body.offset; at < end; at += std::ssize(buffer)) {
        const int32_t count = int32_t(std::min<int64_t>(end - at, std::ssize(buffer)));
        if (const Status status = file.Read(file.layout.postScriptOffset + int32_t(at), count, buffer.data()))
            return status;
        host->WriteOutputBytes(buffer.data(), count);
    }
    return kNoError;
}

void WriteBody(const EpsfRecord& record, Body body) {
    const EpsfObjectRecord& header = record.header;
    const bool isReference = header.type == kReferenceRecord;
    if (!body.length) body.length = isReference ? header.info.firstPlateOffset : header.postScript;
    if (!isReference) {
        const auto bytes = record.Range(uint64_t(header.postScriptOffset) + body.offset, body.length);
        const PlacedProgram program(std::ssize(bytes));
        if (!bytes.empty()) host->WriteOutputBytes(bytes.data(), int32_t(bytes.size()));
    } else if (const Status status = CopyLinkedFile(header.path, body)) {
        MessageBeep(0);
        const Text why = status == kFileNotFound ? kTextNotFound : kTextNotPostScript;
        host->ShowNotice((LoadResString(why).GetResString() + std::string(header.path)).c_str(), "OK");
    }
}
} // namespace

void WriteEpsfPostScript(const EpsfRecord& record, const FixedRect& placed) {
    const ShortRect& box = record.header.info.boundingBox;
    const bool separates = Settings().outputFlags & kPrintsSeparations;
    const Plate plate = separates ? SelectPlate(record) : kNoPlate;
    if (!record.IsOurs() || box.left == box.right || box.top == box.bottom ||
        (separates && plate == kNoPlate))
        return;
    const Body body = separates ? BodyOfPlate(record) : Body{};
    WriteResource("EPSHEAD");
    if (separates && !body.length)
        WriteSeparationOperators(record, plate); // the file's own plates are in grey already
    WritePlacement(box, placed);
    WriteBody(record, body);
    WriteResource("EPSTRAIL");
    host->EndOutputObject();
}
