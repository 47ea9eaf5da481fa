// Records of texts, their paths and their frames.
#include "TOOLPROJ/IMPORT/Records/StdMap.h"

namespace import {
namespace {
// A flag that ends the text, a count and the characters follow each other.
struct Characters {
    Characters(const Record& record, size_t offset)
        : isFinal(record.Int16(offset) != 0), text(record.Characters(offset + 8, record.Int32(offset + 4))) {}

    void AddTo(CGdsf& reader) const {
        reader.AddTextChars(text);
        if (isFinal) reader.EndText();
    }

    bool isFinal;
    std::string text;
};

void HandleText(CImport& importer, const Record& record) {
    const Characters characters(record, 40);
    importer.BeginText(importer.MapImportPoint(record.Point()), 0, 0);
    characters.AddTo(importer);
}

void HandleRestrictedText(CImport& importer, const Record& record) {
    const Characters characters(record, 56);
    importer.BeginText(importer.MapImportPoint(record.Point(32)),
                       importer.ScaleImportLength(record.Double(16)),
                       importer.ScaleImportLength(record.Double(24)));
    characters.AddTo(importer);
}

void HandleAppendText(CImport& importer, const Record& record) {
    Characters(record, Record::kPayload).AddTo(importer);
}

void HandleTextBlockText(CImport& importer, const Record& record) {
    const Characters characters(record, Record::kPayload);
    importer.SelectFirstTextFrame();
    characters.AddTo(importer);
}

void HandleBeginCompoundTextPath(CImport& importer, const Record&) {
    importer.Picture().openText.path.EnsureFigureOpen();
}

void HandleEndCompoundTextPath(CImport& importer, const Record&) {
    importer.Picture().openText.path.CloseFigure();
}

void HandleBeginTextBlock(CImport& importer, const Record&) {
    CPicture& picture = importer.Picture();
    picture.openText.object.Take();
    picture.openText.frames.assign(1, {});
}

void HandleEndTextBlock(CImport& importer, const Record&) {
    for (obj::CTextObj& frame : importer.Picture().openText.frames)
        if (!frame) frame.PlaceTextFrame();
}

obj::CTextObj& LastFrame(const CGdsf& reader) {
    std::vector<obj::CTextObj>& frames = reader.Picture().openText.frames;
    if (frames.empty()) throw UnusableRecord();
    return frames.back();
}

void HandleFrameMargins(CImport& importer, const Record& record) {
    const auto margin = [&](size_t offset) { return importer.ScaleImportLength(record.Double(offset)); };
    LastFrame(importer).margins = {margin(40), margin(16), margin(32), margin(24)};
}

void HandleFrameOffset(CImport& importer, const Record& record) {
    LastFrame(importer).offset = importer.ScalePoint(record.Point());
}

template <int32_t obj::CTextObj::*kValue> void HandleFrameValue(CImport& importer, const Record& record) {
    LastFrame(importer).*kValue = record.Int16();
}

constexpr RecordEntry kEntries[] = {
    {kText, HandleText},
    {kRestrictedText, HandleRestrictedText},
    {kAppendText, HandleAppendText},
    {kTextBlockText, HandleTextBlockText},
    {kBeginCompoundTextPath, HandleBeginCompoundTextPath},
    {kEndCompoundTextPath, HandleEndCompoundTextPath},
    {kBeginTextBlock, HandleBeginTextBlock},
    {kEndTextBlock, HandleEndTextBlock},
    {kFrameMargins, HandleFrameMargins},
    {kFrameOffset, HandleFrameOffset},
    {kFrameValue1, HandleFrameValue<&obj::CTextObj::frameValue1>},
    {kFrameValue2, HandleFrameValue<&obj::CTextObj::frameValue2>},
    {kFrameValue3, HandleFrameValue<&obj::CTextObj::frameValue3>},
    {kFrameValue5, HandleFrameValue<&obj::CTextObj::frameValue5>},
};
} // namespace

const RecordEntries kTextRecords = kEntries;

} // namespace import
