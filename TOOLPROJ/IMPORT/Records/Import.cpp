#include "TOOLPROJ/IMPORT/Records/Import.h"

#include "Core/API/ReadingSuite.h"
#include "TOOLPROJ/IMPORT/Records/StdMap.h"
#include "TOOLPROJ/IMPORT/Suites.h"
#include "TOOLPROJ/IMPORT/Texts.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"

namespace import {
namespace {
// What filters are asked for; all other options are 0.
constexpr size_t kWantedOptions[] = {1,  2,  4,  9,  10, 13, 14, 15, 16, 17, 23, 24, 25, 26, 29,
                                     32, 33, 36, 37, 40, 41, 45, 54, 57, 58, 59, 75, 85, 98};
constexpr std::pair<size_t, int32_t> kNumberOptions[] = {{0, 300}, {38, 3}, {39, 1}, {49, 19}, {52, 19}};

constexpr size_t kOptionTextOnPath = 44;
constexpr size_t kGradientOptions[] = {kOptionGradients, 59};
constexpr size_t kRasterOptions[] = {25, 26, 32, 33, 41};
constexpr size_t kCharacterSetOptions[] = {95, 96, 97};
constexpr int32_t kDoubleByteCharacters = 0x40000101;
} // namespace

CImport::CImport() {
    if (!suites.objectSuite || !suites.objectAttributeSuite || !suites.groupSuite || !suites.pageSuite ||
        !suites.documentSuite)
        ThrowHostFailure();
    for (const size_t option : kWantedOptions) SetFilterOption(option, true);
    for (const auto& [option, value] : kNumberOptions) recordOptions[option] = value;
    SetFilterOption(kOptionTextOnPath, CToolGate::IsLoaded(kToolCodeTextOnPath));
    for (const size_t option : kGradientOptions)
        SetFilterOption(option, CToolGate::IsLoaded(kFillGradient) && suites.gradientSuite);
    for (const size_t option : kRasterOptions)
        SetFilterOption(option, suites.paintObjectSuite && suites.channelSuite && suites.imageDocSuite);
}

CImport::~CImport() {
    if (HasSucceeded())
        RecordCreatedObjects();
    else
        ReleaseCreatedObjects();
}

void CImport::FillRecordOptions(int32_t* options) {
    std::ranges::copy(recordOptions, options);
    if (const AcquiredSuite<ReadingSuite> reading(ReadingSuite::kName); reading)
        options[kOptionPageForPicture] = reading->GetPageForPicture();
    if (!hostGlobals->doubleByteSystem) return;
    for (const size_t option : kCharacterSetOptions) options[option] = kDoubleByteCharacters;
}

int32_t CImport::DispatchRecord(int32_t code, const Record& record, int32_t table) try {
    if (state.Has(CImportState::PictureOpen | CImportState::PictureBodyOpen) && !HasPicture()) return 0;
    if (table == kRecordTable && !state.AcceptRecordType(code)) return 0;
    if (table == kRecordTable && code == kEscapeValue) return record.Int32();
    if (const RecordHandler handler = FindRecordHandler(code, table)) handler(*this, record);
    return 0;
} catch (const UnusableRecord&) {
    return 0;
}

} // namespace import
