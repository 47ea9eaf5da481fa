// Recorded parameters of filters, as values and as the handles that plug-ins get.
#pragma once

#include "Core/API/FilterRecord.h"

#include <vector>

struct FilterValue {
    OwnerCode key;
    OwnerCode type; // 'long', 'doub' or 'bool'
    double value;
};
// In the filter's own order, which it expects them in.
using FilterValues = std::vector<FilterValue>;

LockableHandle NewDescriptor(const FilterValues& values);
FilterValues ReadDescriptor(LockableHandle descriptor);

extern const HandleProcedures kHandleProcedures;
extern const ReadDescriptorProcedures kReadDescriptorProcedures;
extern const WriteDescriptorProcedures kWriteDescriptorProcedures;
