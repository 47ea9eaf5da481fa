#include "TOOLPROJ/draftshapes/Templates/Command.h"

#include "TOOLPROJ/draftshapes/Module.h"
#include "TOOLPROJ/kits/drafting/Tools.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <string>
#include <vector>

namespace draftshapes {

namespace {

Fixed FractionOf(Fixed value, Fixed from, Fixed to) {
    return from == to ? 0 : host->DivideFixed(Difference(value, from), Difference(to, from));
}

std::vector<int32_t> OutlineOfSelection() {
    FixedRect bounds{};
    std::vector<OwnedBlock<PointList>> outlines;
    for (int32_t i = 0; i < host->CountMembers(kSelection); ++i) {
        const ObjectRef object = host->GetMember(kSelection, i);
        const FixedRect frame = LocalBoundsOf(object);
        FixedRect ordered; // that of a line is its two ends
        const ZVFixedPoint first = TopLeft(frame), second = BottomRight(frame);
        host->PointsToFixedRect(&first, &second, &ordered);
        host->UnionFixedRect(i == 0 ? &ordered : &bounds, &ordered, &bounds);
        if (OwnedBlock<PointList> points{host->GetObjectPoints(object, false)})
            outlines.push_back(std::move(points));
    }
    std::vector<int32_t> values;
    auto left = int32_t(outlines.size());
    for (const OwnedBlock<PointList>& outline : outlines) {
        values.insert(values.end(), {--left, outline->count});
        for (int32_t i = 0; i < outline->count; ++i) {
            const ZVFixedPoint point = outline->points[i];
            values.insert(values.end(), {FractionOf(point.v, bounds.top, bounds.bottom),
                                         FractionOf(point.h, bounds.left, bounds.right)});
        }
    }
    return values;
}

Status WriteTemplateFile(const std::vector<int32_t>& values) {
    constexpr char kLineEnd[] = "L,\r\n";
    std::string text = std::to_string(values.size() * sizeof(int32_t)) + kLineEnd;
    for (const int32_t value : values) text += std::to_string(value) + kLineEnd;
    const FileSystemSuite& files = *hostGlobals->hostServices->files;
    FileSpec* spec = nullptr;
    if (const Status status = files.NewFileSpec(&spec)) return status;
    const OnExit dispose([&] { files.DisposeFileSpec(spec); });
    Status status = files.SetFileSpecPath(spec, "TEMPLATE.TXT");
    StreamRef file;
    if (!status) status = host->CreateOutputFile(spec, &file, 0);
    if (status) return status;
    // The host leaves an earlier file as it is until this one is whole.
    status = host->CloseOutputFile(file, host->WriteStreamBytes(file, text.data(), uint32_t(text.size())));
    host->DisposeFileReference(file);
    return status;
}

} // namespace

void WriteEasyShapeTemplate() {
    if (!host->HasActiveDocument() || host->CountMembers(kSelection) == 0) return;
    const std::vector<int32_t> values = OutlineOfSelection();
    host->ReportError(values.empty() ? kFailed : WriteTemplateFile(values),
                      LoadResString(kTextTemplateAction), nullptr);
}

} // namespace draftshapes
