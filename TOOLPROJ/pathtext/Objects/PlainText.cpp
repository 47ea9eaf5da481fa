// Between path texts and the host's texts.
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/pathtext/Chains/Chain.h"
#include "TOOLPROJ/pathtext/Objects/Making.h"
#include "TOOLPROJ/pathtext/Objects/PathLink.h"

namespace pathtext {

namespace {
constexpr uint32_t kWholeStyle = 0xF151800F;
constexpr char kLineBreak = 3;

// A line that is very long, or has no width, is set in a frame of a handy size.
void FitFrame(TextRecord& text) {
    constexpr int kWidest = 400, kNarrowest = 2, kHandyWidth = 300, kHandyHeight = 20;
    ShortRect& frame = text.frame;
    text.fitsWidth = 1;
    host->RelayoutText(&text);
    if (const int width = frame.right - frame.left; width >= kNarrowest && width <= kWidest) return;
    frame.right = int16_t(frame.left + kHandyWidth);
    frame.bottom = int16_t(frame.top + kHandyHeight);
    text.fitsWidth = 0;
    host->RelayoutText(&text);
}

ObjectRef BuildTextFromPathText(ObjectRef source) {
    const QuietChange quiet;
    const ReplacedValue busy(hostGlobals->internalChangeFlag, 1), batch(hostGlobals->textBatchFlag, 1);
    OwnedObject object(host->NewObject());
    if (!object || host->SetObjectKind(kObjKindText, object.Get()) != kNoError) return kNoObject;
    FixedRect frame;
    host->GetObjectPlacedBounds(source, &frame);
    host->SetObjectFrame(object.Get(), &frame);
    if (host->InsertObject(object.Get()) < 0) return kNoObject;
    TextRecord& text = *hostGlobals->currentView->text;
    for (const ObjectRef member : MembersWith(source))
        AppendToHostText(text, TextOf(member), 0, TextOf(member).Length());
    host->SetTextAlignment(&text, JustificationOf(*TextOf(source)));
    FitFrame(text);
    return host->DrawActiveText() == kNoError ? object.Release() : kNoObject;
}
} // namespace

bool AppendHostText(CurveText text, const TextRecord& source) {
    for (int16_t i = 0; i < source.runs->runCount; ++i) {
        const TextRun& run = source.runs->runs[i];
        const int32_t end = std::min(source.runs->runs[i + 1].start, source.length);
        if (run.start >= end) continue;
        std::string bytes(source.characters + run.start, source.characters + end);
        std::ranges::replace(bytes, kLineBreak, char(kReturn));
        if (InsertRunText(text, text.Length(), text.Length(), bytes, ElementOf(source.styles[run.style])) < 0)
            return false;
    }
    return true;
}

void AppendToHostText(TextRecord& target, CurveText text, int32_t first, int32_t end) {
    const ReplacedValue noFaces(hostGlobals->styleKeepBits, 0);
    const ReplacedValue noFlags(hostGlobals->flagsKeepBits, 0);
    const auto isSameRun = [&](int32_t a, int32_t b) {
        return text[a].styleIndex == text[b].styleIndex && text[a].count == text[b].count;
    };
    while (first < end) {
        const int32_t start = first;
        std::string bytes;
        while (first < end && isSameRun(start, first)) bytes += BytesOf(text[first++]);
        TextStyle style = StyleOf(*text, text[start]);
        if (text[start].count == 2) style.font = host->PickDoubleByteFont(style.font);
        host->InsertStyledText(target.length, bytes.data(), int32_t(bytes.size()), &style, kWholeStyle,
                               &target);
    }
}

bool CanConvertPathText(ObjectRef object) {
    return FlowChainOf(object).size() <= 2;
}

ObjectRef ConvertPathText(ObjectRef object) {
    const ObjectRef plain = CanConvertPathText(object) ? BuildTextFromPathText(object) : kNoObject;
    if (plain == kNoObject) return plain;
    if (TextOf(object).Is(kCurveLineBoxes)) host->CopyObjectAttributes(object, plain);
    const ObjectPlace place{{}, 0, plain};
    Pages().TakeObjectFromPlace(&place);
    return plain;
}

} // namespace pathtext
