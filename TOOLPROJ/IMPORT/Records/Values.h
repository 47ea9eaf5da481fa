// Most attribute records hold one value for one field of the picture: Store<Reading, &Part::field, ...>.
#pragma once

#include "TOOLPROJ/IMPORT/Records/StdMap.h"

namespace import {

// The readings.
inline int32_t Short(const CGdsf&, const Record& record) {
    return record.Int16();
}
inline int32_t Long(const CGdsf&, const Record& record) {
    return record.Int32();
}
inline double Real(const CGdsf&, const Record& record) {
    return record.Double();
}
inline double ScaledLength(const CGdsf& reader, const Record& record) {
    return reader.ScaleImportLength(record.Double());
}
inline DoublePoint MappedPoint(const CGdsf& reader, const Record& record) {
    return reader.MapImportPoint(record.Point());
}
inline CColorDef Colour(const CGdsf&, const Record& record) {
    return CColorDef().SetColorFromRecord(record.Colour());
}

// The members lead from the picture to the field.
template <auto kReading, auto... kMembers> void Store(CImport& importer, const Record& record) {
    (importer.Picture().*....*kMembers) = kReading(importer, record);
}

} // namespace import
