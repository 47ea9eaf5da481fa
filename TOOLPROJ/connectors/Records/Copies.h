// Smart lines among objects that are copied, read or replaced.
#pragma once

#include "TOOLPROJ/connectors/Module.h"

#include <span>

namespace connectors {

// A copy is attached to the copies of its objects; an end whose object stayed behind is free.
void RelinkDuplicates(std::span<const ObjectPair> pairs);
void RelinkPasted(const ObjectLinkReadParams& params);

void ExchangeConnectorReferences(ObjectRef a, ObjectRef b);

} // namespace connectors
