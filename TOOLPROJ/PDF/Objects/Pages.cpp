#include "TOOLPROJ/PDF/Objects/Pages.h"

#include "TOOLPROJ/PDF/Objects/PdfErrors.h"

#include <utility>

void CPdfResource::SetProcSetId(NameId id) {
    if (names.insert(id).second) Container<CPdfArray>("ProcSet"_name).AppendName(id);
}

void CPdfResource::AddNamed(NameId kind, NameId name, int32_t object) {
    if (names.insert(name).second)
        Container<CPdfDictionary>(kind).AddEntry(name, std::make_unique<CPdfReference>(object));
}

void CPdfPageNode::InitNewNode(CPdfPageNode* parentNode, CPdfObjectTable& table) {
    parent = parentNode;
    SetNameId("Type"_name, parent ? "Page"_name : "Pages"_name);
    if (!parent) {
        kids = &Set<CPdfArray>("Kids"_name);
        SetLong("Count"_name, 0);
    }
    resources = &Set<CPdfResource>("Resources"_name);
    if (!parent) return;
    resources->SetProcSetId("PDF"_name);
    contentsStream = &table.RegisterObject<CPdfContentStream>();
    contentsStream->InitLength(table);
    SetReference("Parent"_name, *parent);
    SetReference("Contents"_name, *contentsStream);
}

CPdfPageNode& CPdfPageNode::NewPage(CPdfObjectTable& table) {
    CPdfPageNode& page = table.RegisterObject<CPdfPageNode>();
    page.InitNewNode(this, table);
    kids->AppendReference(page.number);
    return page;
}

void CPdfPageNode::SetMediaBox(const FixedRect& box) {
    CPdfArray& array = Set<CPdfArray>("MediaBox"_name);
    for (const Fixed side : {box.left, box.top, box.right, box.bottom})
        array.Append(std::make_unique<CPdfNumber>(float(side) / kFixedOne));
}

void CPdfPageNode::AddFontResource(NameId name, int32_t font) {
    if (parent) parent->AddFontResource(name, font);
    resources->AddFontEntry(name, font);
}

bool CPdfPageNode::WriteBody(TextOutput& out) {
    if (kids) SetLong("Count"_name, int64_t(kids->GetCount()));
    return CPdfDictionary::WriteBody(out) || PushError(kErrorPageData);
}

bool CPdfPageNode::AfterWrite(CPdfObjectTable& table) {
    return !contentsStream || table.WriteAndRelease(*std::exchange(contentsStream, nullptr));
}
