#include "TOOLPROJ/IMPORT/Records/Gdsf.h"

#include "TOOLPROJ/IMPORT/Suites.h"
#include "TOOLPROJ/IMPORT/Texts.h"

namespace import {
using enum CImportState::Flag;

CPicture& CGdsf::Picture() const {
    if (!picture) throw UnusableRecord();
    return *picture;
}

DoubleRect CGdsf::MapImportRect(const DoubleRect& corners) const {
    const DoublePoint first = MapImportPoint({corners.left, corners.top});
    const DoublePoint second = MapImportPoint({corners.right, corners.bottom});
    return {first.x, first.y, second.x, second.y};
}

void CGdsf::AddObject(obj::CObjBase object, AttributeKind kind) {
    if (!object) return;
    CPicture& current = Picture();
    if (state.Has(FigureOpen)) {
        const bool isClosed = kind == AttributeKind::kFill || kind == AttributeKind::kFillAndEdge;
        if (isClosed) NewRegion();
        current.ApplyAttributesToObject(object, AttributeKind::kEdge);
        current.pendingFigure.AddToFigure(object);
        if (isClosed) NewRegion();
    } else if (state.Has(ProtectionRegionOpen) && current.regions.Open()) {
        current.regions.Open()->AddToFigure(object);
    } else if (state.Has(CompoundOpen)) {
        current.openText.path.AddToFigure(object);
    } else if (state.Has(ProtectionRegionOpen | TextBlockOpen)) {
        object.ReleaseHostObject();
    } else {
        current.ApplyAttributesToObject(object, kind);
        if (isInSegment)
            AddObjectToSegment(object);
        else
            current.AddObjectToPicture(object);
    }
}

void CGdsf::AddPolygonSet(obj::CObjBase areas, obj::CObjBase edges) {
    if (state.Has(FigureOpen | ProtectionRegionOpen | CompoundOpen | TextBlockOpen)) {
        areas.ReleaseHostObject();
        edges.ReleaseHostObject();
        return;
    }
    areas.CollapseHostGroup();
    AddObject(areas, AttributeKind::kFill);
    AddObject(edges, AttributeKind::kEdge);
}

void CGdsf::AddObjectToSegment(obj::CObjBase& object) {
    if (!currentSegment) return object.ReleaseHostObject();
    object.RecalculateHostObject(true);
    currentSegment->group.AddToGroup(picture->WrapInGroup(object));
}

void CGdsf::KeepCreatedObjects() {
    if (!picture) return;
    const std::vector<obj::CObjBase> objects = picture->TakeCreatedObjects();
    createdObjects.insert(createdObjects.end(), objects.begin(), objects.end());
}

void CGdsf::RecordCreatedObjects() {
    KeepCreatedObjects();
    for (const obj::CObjBase& object : createdObjects) host->RecordObjectCreation(object.hostObject);
}

void CGdsf::ReleaseCreatedObjects() {
    EndSegment();
    if (picture) picture->openText.object.ReleaseHostObject();
    KeepCreatedObjects();
    for (obj::CObjBase& object : createdObjects) object.ReleaseHostObject();
}

void CGdsf::ReplacePicture() {
    EndSegment();
    EndOpenText();
    KeepCreatedObjects();
    picture = std::make_unique<CPicture>(segments);
}

// A page that a file is placed on may have a name, by which links find it.
static void NamePage(const std::string& name) {
    char own[128] = "";
    suites.pageSuite->GetPageName({}, own);
    if (!*own && !name.empty()) suites.pageSuite->SetPageName({}, name.c_str());
}

void CGdsf::BeginPicture(const std::string& name) {
    ReplacePicture();
    const PageSuite& pages = *suites.pageSuite;
    if (pageCount++ > 0) {
        const PageRef page = pages.InsertPage(pages.CountPages());
        if (!page || pages.SetCurrentPage(page) != kNoError) ThrowHostFailure();
    }
    NamePage(name);
}

void CGdsf::EndPicture() {
    EndSegment();
    EndOpenText();
    std::erase_if(segments, [](const auto& entry) { return entry.second.inObject; });
}

void CGdsf::BeginSegment(int32_t id, const std::string& name, const DoubleRect& bounds) {
    EndOpenText();
    const bool inObject = state.Has(SegmentInPicture | SegmentInBody);
    auto own = inObject ? std::make_unique<CPicture>(Picture()) : std::make_unique<CPicture>(segments);
    savedPicture = std::exchange(picture, std::move(own));
    isInSegment = true;
    const auto [entry, isNew] = segments.try_emplace(id);
    if (!isNew) return;
    currentSegment = &entry->second;
    currentSegment->inObject = inObject;
    currentSegment->name = name;
    currentSegment->bounds = bounds;
}

void CGdsf::EndSegment() {
    if (!isInSegment) return;
    EndOpenText();
    picture = std::move(savedPicture);
    isInSegment = false;
    currentSegment = nullptr;
}

void CGdsf::EndFigure() {
    if (state.Has(FigureOpen)) return NewRegion(); // of a figure within another
    Picture().pendingFigure.CloseFigure();
    AddObject(picture->AttachPendingParts(), AttributeKind::kNone);
}

void CGdsf::NewRegion() const {
    CPicture& current = Picture();
    if (state.Has(FigureOpen)) {
        current.pendingFigure.FinishFigurePath();
    } else if (state.Has(ProtectionRegionOpen)) {
        if (CFigure* const region = current.regions.Open()) region->FinishFigurePath();
    } else if (state.Has(TextBlockOpen)) {
        current.openText.frames.emplace_back();
    }
}

} // namespace import
