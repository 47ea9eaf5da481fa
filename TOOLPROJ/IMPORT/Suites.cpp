#include "TOOLPROJ/IMPORT/Suites.h"

#include <type_traits>

CSuite suites;

constexpr int32_t kSuiteVersion = 1;

template <class Visit> void CSuite::ForEachSuite(int32_t flags, Visit visit) {
    int32_t bit = 0;
    const auto next = [&](auto& suite, const char* name) {
        if (flags >> bit++ & 1) visit(suite, name);
    };
    next(objectSuite, "KTR ZV Object Suite");
    next(paintObjectSuite, "KTR ZV Paint Object Suite");
    next(channelSuite, "KTR Channel Suite");
    next(imageDocSuite, "ImageDoc Suite");
    next(objectAttributeSuite, "KTR ZV ObjectAttribute Suite");
    next(groupSuite, "KTR ZV Group Suite");
    next(gradientSuite, GradientSuite::kName);
    next(pageSuite, "KTR ZV Page Suite");
    next(documentSuite, "KTR ZV Document Suite");
    next(statusSuite, "KTR ZV Status Suite");
    next(undoSuite, "KT Undo Suite");
    next(selectionSuite, "KTR ZV Selection Suite");
    next(viewDrawSuite, "KTR ZV View Draw Suite");
    next(fileSystemSuite, "KTR ZV File System Suite");
    next(paintProxySuite, "KTR ZV Paint Proxy Suite");
    next(objectTransparencySuite, "KTR ZV Object Transparency Suite");
    next(guideSuite, "KTR ZV Guide Suite");
}

bool CSuite::AcquireSuiteSet(int32_t flags) {
    if (!basicSuite) basicSuite = host->GetBasicSuite();
    if (!basicSuite) return false;
    ForEachSuite(flags, [this](auto& suite, const char* name) {
        const void* table = nullptr;
        if (!suite && basicSuite->AcquireSuite(name, kSuiteVersion, &table) == kNoError)
            suite = static_cast<std::remove_reference_t<decltype(suite)>>(table);
    });
    return true;
}

void CSuite::ReleaseSuiteSet(int32_t flags) {
    ForEachSuite(flags, [this](auto& suite, const char* name) {
        if (suite) basicSuite->ReleaseSuite(name, kSuiteVersion);
        suite = nullptr;
    });
}

int32_t CToolGate::CallToolByCodeAux(OwnerCode code, void* auxData, uint32_t message, void* params) {
    const int32_t index = FindToolByCode(code);
    return index < 0 ? index : host->CallTool(int16_t(index), auxData, message, params);
}
