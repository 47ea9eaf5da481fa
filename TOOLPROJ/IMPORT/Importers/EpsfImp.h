#pragma once

#include "TOOLPROJ/IMPORT/Records/Import.h"

namespace import {

// Makes one object of all that an EPS file draws. The file's page takes the bounds and the place of the
// object that showed it.
class CEpsfFlatImport : public CImport {
public:
    CEpsfFlatImport(const FixedRect& target, const ObjectPlace& place) : target(target), place(place) {}
    ~CEpsfFlatImport() override;

    bool HasResult() const { return bool(result); }
    // In the undoable change of whoever asked.
    void Replace(ObjectRef object) const;

    // It has no pages or layers of its own.
    void BeginPicture(const std::string&) override { ReplacePicture(); }
    void SetUpPageFromExtent(const Record& record) override;
    void HandleLayerBegin(const Record&) override {}
    void HandleLayerEnd(const Record&) override {}

    void EndPicture() override;
    void HandleEndMetafile(const Record&) override;

private:
    void EndFlattening() const;
    void FitIntoTarget() const;
    void Transform(const Matrix& matrix) const;

    FixedRect target;
    DoublePoint pageSize;
    ObjectPlace place;
    obj::CObjBase result;
};

} // namespace import
