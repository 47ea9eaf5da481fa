// Reaching the module as the host and other modules do.
#pragma once

#include "Core/API/CurveFlowSuite.h"
#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Document/Objects/OwnersData.h"
#include "Platform/Host/Ground/Tables.h"

#include <vector>

inline const CurveFlowSuite& CurveFlow() {
    const void* table = nullptr;
    host->GetBasicSuite()->AcquireSuite(CurveFlowSuite::kName, CurveFlowSuite::kVersion, &table);
    host->GetBasicSuite()->ReleaseSuite(CurveFlowSuite::kName, CurveFlowSuite::kVersion);
    return *static_cast<const CurveFlowSuite*>(table);
}

inline std::vector<uint8_t> StreamOf(ObjectRef object) {
    const auto write = [&](StreamRef stream) {
        ObjectDataParams params{object, 0, stream, {}, kNoError};
        return host->SendObjectMessage(object, kMsgWriteObjectData, &params) && params.status == kNoError;
    };
    return WrittenBy(write).value_or(std::vector<uint8_t>());
}

// A new object with that stored data, as if a document had been opened.
inline ObjectRef ReadPathText(std::vector<uint8_t> bytes, bool hasForeignOrder = false) {
    const ObjectRef object = host->NewObject();
    host->SetObjectKind(kObjKindTool, object);
    host->SetObjectInfo(object, int32_t(kToolCodePathtext), kInfoOwner);
    SwapDataParams swap{bytes.data(), int32_t(bytes.size())};
    if (hasForeignOrder) host->SendObjectMessage(object, kMsgSwapObjectData, &swap);
    IsReadBy(bytes, [&](StreamRef stream) {
        ObjectDataParams params{object, swap.size, stream, {}, kNoError};
        return host->SendObjectMessage(object, kMsgReadObjectData, &params) != 0;
    });
    host->SendNotification(kNotifyDocumentReadEnd, nullptr);
    return object;
}
