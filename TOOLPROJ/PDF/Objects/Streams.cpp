#include "TOOLPROJ/PDF/Objects/Streams.h"

#include "TOOLPROJ/kits/exportfilter/Support/Compression.h"

#include <algorithm>
#include <functional>

void CPdfStream::InitLength(CPdfObjectTable& table) {
    length = &table.RegisterObject<CPdfNumber>(int64_t(0));
    SetReference("Length"_name, *length);
}

void CPdfStream::AddFilter() {
    Set<CPdfArray>("Filter"_name).AppendName("FlateDecode"_name);
}

void CPdfStream::InitImage(CPdfObjectTable& table, NameId name, const PSPixelMap& layout,
                           std::string pixels) {
    SetNameId("Type"_name, "XObject"_name);
    SetNameId("Subtype"_name, "Image"_name);
    SetNameId("Name"_name, name);
    SetLong("Width"_name, layout.bounds.right - layout.bounds.left);
    SetLong("Height"_name, layout.bounds.bottom - layout.bounds.top);
    SetLong("BitsPerComponent"_name, layout.imageMode == kBitmapMode ? 1 : 8);
    SetNameId("ColorSpace"_name, layout.imageMode == kCmykMode  ? "DeviceCMYK"_name
                                 : layout.imageMode == kRgbMode ? "DeviceRGB"_name
                                                                : "DeviceGray"_name);
    AddFilter();
    InitLength(table);
    data = std::move(pixels);
}

void CPdfStream::ApplyFilters() {
    if (!Find("Filter"_name)) return;
    if (CompressPdfStream(data))
        dataEndsLine = false;
    else
        Set<CPdfArray>("Filter"_name);
}

bool CPdfStream::WriteBody(TextOutput& out) {
    ApplyFilters();
    if (!CPdfDictionary::WriteBody(out)) return false;
    out.StartLine();
    out.WriteTextItem("stream", true);
    const int64_t start = out.GetPosition();
    out.WriteTextItem(data, !data.empty() && !dataEndsLine);
    length->value = out.GetPosition() - start;
    out.WriteTextItem("endstream", true);
    return true;
}

void CPdfContentStream::AppendOperation(const Operator& what, const std::array<double, 6>& numbers,
                                        PdfObjectPointer object) {
    constexpr size_t kMostKept = 256, kLeastKept = 16;
    if (operations.size() == kMostKept) Spell(kMostKept - kLeastKept);
    operations.push_back({&what, numbers, std::move(object)});
}

CPdfOperation* CPdfContentStream::LastOperation() {
    const auto last =
        std::find_if_not(operations.rbegin(), operations.rend(), std::mem_fn(&CPdfOperation::IsMark));
    return last == operations.rend() ? nullptr : &*last;
}

bool CPdfContentStream::LastOperatorIs(const Operator& what) {
    const CPdfOperation* const last = LastOperation();
    return last && last->Is(what);
}

void CPdfContentStream::RemoveLastOperation() {
    if (const CPdfOperation* last = LastOperation())
        operations.erase(operations.begin() + (last - operations.data()));
}

void CPdfContentStream::Spell(size_t count) {
    for (size_t i = 0; i < count; ++i) {
        isSpelled = operations[i].WriteBody(spelled) && isSpelled;
        spelled.WriteLineEnd();
    }
    operations.erase(operations.begin(), operations.begin() + ptrdiff_t(count));
}

// Small pages stay readable: there is little to gain.
bool CPdfContentStream::WriteBody(TextOutput& out) {
    constexpr size_t kLargestPlain = 4096;
    Spell(operations.size());
    data = spelled.TakeBytes();
    dataEndsLine = true;
    if (data.size() > kLargestPlain) AddFilter();
    return isSpelled && CPdfStream::WriteBody(out);
}
