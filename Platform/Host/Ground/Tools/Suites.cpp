#include "Platform/Host/Ground/Tools/Suites.h"

#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Build.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <memory>
#include <string>

namespace {
Status UndefinedSuiteProc() {
    return -1;
}

struct PublishedSuite {
    OwnerCode owner = 0; // 0: the host
    void* table = nullptr;
    std::unique_ptr<FARPROC[]> copy; // a module's table; stays in place, since others may hold it
    size_t entries = 0;

    // A module that withdraws its suite leaves a table without operations.
    bool HasOperations() const {
        const auto isOperation = [](FARPROC entry) {
            return entry && entry != reinterpret_cast<FARPROC>(UndefinedSuiteProc);
        };
        return !copy || std::any_of(copy.get(), copy.get() + entries, isOperation);
    }
};

struct Suites {
    std::map<std::pair<std::string, int32_t>, PublishedSuite> published;
};

PublishedSuite* FindSuite(const char* name, int32_t version) {
    auto& published = State<Suites>().published;
    const auto found = published.find({name, version});
    return found == published.end() ? nullptr : &found->second;
}

Status AcquireSuite(const char* name, int32_t version, const void** suite) {
    const PublishedSuite* found = FindSuite(name, version);
    *suite = found && found->HasOperations() ? found->table : nullptr;
    return *suite ? kNoError : Status(-1);
}

Status ReleaseSuite(const char* name, int32_t version) {
    return FindSuite(name, version) ? kNoError : Status(-1);
}

constexpr BasicSuite kBroker{AcquireSuite, ReleaseSuite, UndefinedSuiteProc};
} // namespace

const BasicSuite* GetBasicSuite() {
    return &kBroker;
}

static void CopyTable(PublishedSuite& suite, const void* table, int32_t size) {
    const size_t given = size_t(std::max(size, 0)) / sizeof(FARPROC);
    std::fill_n(suite.copy.get(), suite.entries, nullptr);
    std::memcpy(suite.copy.get(), table, std::min(given, suite.entries) * sizeof(FARPROC));
}

static Status ReplaceSuite(OwnerCode code, const char* name, int32_t version, const void* table,
                           int32_t size) {
    PublishedSuite* suite = FindSuite(name, version);
    if (!suite || suite->owner != code || !table) return -1;
    CopyTable(*suite, table, size);
    return kNoError;
}

static Status AddSuite(OwnerCode code, const char* name, int32_t version, const void* table, int32_t size) {
    if (!table || size <= 0 || size % int32_t(sizeof(FARPROC)) != 0) return -1;
    if (FindSuite(name, version)) return ReplaceSuite(code, name, version, table, size);

    PublishedSuite& suite = State<Suites>().published[{name, version}];
    suite.owner = code;
    suite.entries = size_t(size) / sizeof(FARPROC);
    suite.copy = std::make_unique<FARPROC[]>(suite.entries);
    suite.table = suite.copy.get();
    CopyTable(suite, table, size);
    return kNoError;
}

void OfferHostSuite(const char* name, int32_t version, void* table) {
    State<Suites>().published[{name, version}].table = table;
}

void DropSuitesOf(OwnerCode owner) {
    for (auto& [name, suite] : State<Suites>().published)
        if (suite.owner == owner && suite.copy) std::fill_n(suite.copy.get(), suite.entries, nullptr);
}

void BuildSuites(ToolProcs& procs) {
    procs.GetBasicSuite = GetBasicSuite;
    procs.AddSuite = AddSuite;
    procs.ReplaceSuite = ReplaceSuite;
}
