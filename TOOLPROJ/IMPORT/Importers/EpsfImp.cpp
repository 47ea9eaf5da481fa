#include "TOOLPROJ/IMPORT/Importers/EpsfImp.h"

#include "Core/API/ObjectHeirs.h"
#include "TOOLPROJ/IMPORT/Outcome.h"
#include "TOOLPROJ/IMPORT/Suites.h"
#include "TOOLPROJ/kits/drafting/LineScaler.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"

namespace import {

CEpsfFlatImport::~CEpsfFlatImport() {
    if (!HasSucceeded()) result.ReleaseHostObject();
}

void CEpsfFlatImport::Replace(ObjectRef object) const {
    if (Matrix matrix; host->GetObjectMatrix(object, &matrix)) // such as a turn
        Transform(matrix);
    host->RecordObjectCreation(result.hostObject);
    AcquiredSuite<HeirSuite>(HeirSuite::kName)->PassOnBelongings(object, &result.hostObject, 1);
    host->DeleteObject(object);
}

void CEpsfFlatImport::SetUpPageFromExtent(const Record& record) {
    CImport::SetUpPageFromExtent(record);
    const DoubleRect& extent = Picture().vdcExtent;
    pageSize = {ScaleImportLength(std::abs(extent.Width())), ScaleImportLength(std::abs(extent.Height()))};
}

void CEpsfFlatImport::EndPicture() {
    CImport::EndPicture();
    if (!HasPicture()) return;
    for (const obj::CObjBase& object : Picture().TakeCreatedObjects()) result.AddToGroup(object);
}

void CEpsfFlatImport::HandleEndMetafile(const Record&) {
    EndPicture();
    if (result && GetImportStatus() == kFileDone) EndFlattening();
}

// Letters and lines grow with the rest.
void CEpsfFlatImport::Transform(const Matrix& matrix) const {
    host->TransformObject(result.hostObject, &matrix);
    const auto at = [&](size_t i) { return FixedToDouble(matrix.m[i]); };
    const double area = std::abs(at(0) * at(4) - at(1) * at(3));
    drafting::LineScaler(*host, std::sqrt(area)).Scale(result.hostObject);
}

// The drawing keeps the margins that it has on its page.
void CEpsfFlatImport::FitIntoTarget() const {
    const auto scale = [](Fixed from, Fixed to, double page) {
        return Truncate(std::round((double(to) - from) / page));
    };
    const Fixed across = scale(target.left, target.right, pageSize.x),
                down = scale(target.top, target.bottom, pageSize.y);
    if (across != kFixedOne || down != kFixedOne) {
        constexpr ZVFixedPoint kCorner{};
        Matrix matrix;
        host->SetIdentityMatrix(&matrix);
        host->ScaleMatrixAbout(&kCorner, across, down, &matrix);
        Transform(matrix);
    }
    host->OffsetObject(result.hostObject, target.left, target.top);
}

void CEpsfFlatImport::EndFlattening() const {
    const PageSuite& pages = *suites.pageSuite;
    if (target.top != target.bottom && target.left != target.right && pageSize.x > 0 && pageSize.y > 0)
        FitIntoTarget();
    ObjectPlace own;
    if (place.layer && pages.FindObjectPlace(pages.GetCurrentPage(), result.hostObject, &own)) {
        pages.TakeObjectFromPlace(&own);
        pages.InsertObjectAtPlace(&place, result.hostObject);
    }
    suites.documentSuite->NotifyObjectPlaced(result.hostObject);
}

} // namespace import
