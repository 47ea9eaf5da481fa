// Pages written by the module, checked group by group.
#include "TOOLPROJ/DXF/Testing/WrittenDrawing.h"

using testing::ElementsAre;
using testing::IsSupersetOf;

namespace {
class DxfExport : public WrittenDrawing {};

TEST_F(DxfExport, Debug) {
    Add(kObjKindLine, Rect(72, 72, 144, 216), nullptr, &kRed);
    Add(kObjKindRect, Rect(72, 72, 144, 216), &kRed, nullptr);
    Add(kObjKindRect, Rect(72, 72, 144, 216), &kRed, &kBlue);
    Add(kObjKindOval, Rect(0, 0, 144, 144), nullptr, &kBlue);
    Add(kObjKindOval, Rect(0, 0, 144, 144), &kRed, &kBlue);
    Add(kObjKindOval, Rect(0, 0, 10, 20), nullptr, &kBlue);
    const ObjectRef text = host->NewObject();
    host->SetObjectKind(kObjKindText, text);
    const FixedRect frame = Rect(100, 100, 120, 300);
    host->SetObjectFrame(text, &frame);
    host->InsertObject(text);
    host->InsertText("one two\rthree", 13, nullptr);
    host->RelayoutText(nullptr);
    host->DrawActiveText();
    Entities();
    for (const std::string& group : FileGroups()) std::cout << group << (group.starts_with("0=") ? " " : "|");
}
} // namespace
