#include "Platform/Host/Document/Links/CurveChains.h"

#include "Core/API/CurveFlowSuite.h"
#include "Platform/Host/Document/Links/Links.h"
#include "Platform/Host/Ground/Tools/Suites.h"

#include <span>

namespace {
template <class Work> void WithSuite(Work work) {
    const BasicSuite& suites = *GetBasicSuite();
    const void* table = nullptr;
    if (suites.AcquireSuite(CurveFlowSuite::kName, CurveFlowSuite::kVersion, &table) != kNoError) return;
    if (const auto& suite = *static_cast<const CurveFlowSuite*>(table); suite.RemapCurveFlowChain)
        work(suite);
    suites.ReleaseSuite(CurveFlowSuite::kName, CurveFlowSuite::kVersion);
}

constexpr OwnerCode kChainOwner = FourCC("TEXT");
constexpr int16_t kChainKey = 6;
} // namespace

bool IsCurveChain(OwnerCode owner, int16_t key) {
    return owner == kChainOwner && key == kChainKey;
}

void TellCurveChain(uint32_t message, const LinkMessageParams& params) {
    WithSuite([&](const CurveFlowSuite& suite) {
        if (message == kMsgLinkedObjectRemoved) suite.RemoveCurveFlowMember(&params);
        if (message != kMsgObjectsDuplicated) return;
        for (const auto& [original, copy] : std::span(params.pairs, size_t(params.pairCount)))
            if (FindObjectLink(original, kChainOwner, kChainKey) == params.link)
                suite.CopyCurveFlowChain(original, copy, params.pairs, params.pairCount);
    });
}

void RemapCurveChain(const ObjectLinkReadParams& params) {
    WithSuite([&](const CurveFlowSuite& suite) { suite.RemapCurveFlowChain(&params); });
}
