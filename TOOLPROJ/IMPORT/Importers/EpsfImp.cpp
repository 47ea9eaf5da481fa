#include "TOOLPROJ/IMPORT/Importers/EpsfImp.h"

#include "TOOLPROJ/IMPORT/Outcome.h"
#include "TOOLPROJ/IMPORT/Suites.h"

namespace import {

CEpsfFlatImport::~CEpsfFlatImport() {
    if (!HasSucceeded()) result.ReleaseHostObject();
}

void CEpsfFlatImport::Replace(ObjectRef object) const {
    if (Matrix matrix; host->GetObjectMatrix(object, &matrix)) // such as a turn
        host->TransformObject(result.hostObject, &matrix);
    host->RecordObjectCreation(result.hostObject);
    host->DeleteObject(object);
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

void CEpsfFlatImport::EndFlattening() const {
    const PageSuite& pages = *suites.pageSuite;
    if (target.top != target.bottom && target.left != target.right)
        host->FitObjectToRect(result.hostObject, &target);
    ObjectPlace own;
    if (place.layer && pages.FindObjectPlace(pages.GetCurrentPage(), result.hostObject, &own)) {
        pages.TakeObjectFromPlace(&own);
        pages.InsertObjectAtPlace(&place, result.hostObject);
    }
    suites.documentSuite->NotifyObjectPlaced(result.hostObject);
}

} // namespace import
