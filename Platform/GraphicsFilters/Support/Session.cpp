#include "Platform/GraphicsFilters/Support/Session.h"

#include "Platform/Windows/Kernel/Paths.h"

#include <algorithm>
#include <cmath>
#include <ctime>
#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

namespace filters {

Session::~Session() {
    if (isMapped) munmap(const_cast<uint8_t*>(bytes.data()), bytes.size());
}

void Session::MapFile(const char* path) {
    const int file = open(NativePath(path).c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) throw Failure{kFilterCantOpen, "The file can't be read."};
    struct stat info {};
    fstat(file, &info);
    void* const start = mmap(nullptr, size_t(info.st_size), PROT_READ, MAP_PRIVATE, file, 0);
    close(file);
    if (start == MAP_FAILED) throw Failure{info.st_size ? kFilterNoMemory : kFilterWrongFormat};
    bytes = {static_cast<const uint8_t*>(start), size_t(info.st_size)};
    isMapped = true;
}

void Session::ReadStream(FilterStreamProcedure* stream) {
    void* const file = reinterpret_cast<void*>(stream(nullptr, kStreamFile, nullptr, 0));
    int32_t start = 0;
    if (stream(file, kStreamSeek, &start, 0) < 0) throw Failure{kFilterCantOpen};
    uint8_t part[16384];
    while (const intptr_t count = stream(file, kStreamRead, part, sizeof part)) {
        if (count < 0) throw Failure{kFilterCantOpen};
        streamed.insert(streamed.end(), part, part + count);
    }
    bytes = streamed;
}

int32_t Session::Output(int32_t type, const void* record) const {
    return parameters.callbacks->outputProcedure(parameters.importer, type, const_cast<void*>(record), 0);
}

int32_t Session::Report(int32_t selector, uint32_t value) const {
    const FilterCallbackBlock& callbacks = *parameters.callbacks;
    return callbacks.statusProcedure(callbacks.status, selector, kProgressDone, value, 0, 0, 0);
}

void Session::Emit(const void* record) const {
    if (Output(kRecord, record) == -1) throw Failure{kFilterNoMemory};
}

// Of this thread, on which a file is read.
double Session::ProcessorSeconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

// Work that nobody has counted shows in the time: a minute, as PostScript programs have, and more for larger
// files.
bool Session::IsLate() const {
    constexpr double kForAll = 60, kForByte = 30e-6;
    return ProcessorSeconds() - start > kForAll + kForByte * double(bytes.size());
}

void Session::Progress(double fraction) {
    progress = fraction;
    unreported = 0;
    if (IsLate()) spent = INFINITY;
    Spend(0);
    const uint32_t percent = fraction > 0 ? uint32_t(std::min(fraction, 1.0) * 100) : 0;
    if (Report(kStatusProgress, percent) && Report(kStatusWarning)) throw Failure{kFilterGaveUp};
}

bool Session::Affords(double work) {
    constexpr double kForAll = 3e9, kForByte = 15'000; // pages of scanned books come near to that
    constexpr unsigned kLooksAtTime = 64;              // the clock takes longer than most work
    spent += work;
    if (++questions % kLooksAtTime == 0 && IsLate()) spent = INFINITY;
    return spent <= kForAll + kForByte * double(bytes.size()) && !MemoryLimit::IsReached();
}

// Where little is called that takes long, the user can stop it, too.
void Session::Spend(double work) {
    constexpr double kMostUnreported = 1e8;
    unreported += work;
    if (Affords(work)) {
        if (unreported > kMostUnreported) Progress(progress);
        return;
    }
    throw Failure{kFilterNoMemory, MemoryLimit::IsReached()
                                       ? "The drawing takes more than three gigabytes of memory."
                                       : "The file asks for far more work than a drawing of its size needs."};
}

bool Session::AffordsCrossings(double count) {
    constexpr double kForAll = 1e6, kForByte = 0.25; // honest ones have some hundreds
    if (crossings + count > kForAll + kForByte * double(bytes.size())) return false;
    crossings += count;
    return true;
}

void Session::NoteLoss(std::string_view what) {
    if (!std::ranges::count(losses, what)) losses.emplace_back(what);
}

void Session::NoteReplacedFont(std::string_view font, std::string_view family) {
    const std::string both = std::string(font) + " by " + std::string(family);
    if (!std::ranges::count(replacedFonts, both)) replacedFonts.push_back(both);
}

// A file may have hundreds.
std::string Session::ReplacedFonts() const {
    constexpr size_t kMostNamed = 12;
    const size_t named = std::min(replacedFonts.size(), kMostNamed);
    std::string text = "fonts that aren't installed are replaced (";
    for (size_t i = 0; i < named; ++i) text += (i ? ", " : "") + replacedFonts[i];
    if (replacedFonts.size() > named)
        text += " and " + std::to_string(replacedFonts.size() - named) + " more";
    return text + ")";
}

void Session::Tell(const std::string& sentence, bool isFailure) const {
    if (const auto tell = parameters.callbacks->messageProcedure) tell(sentence.c_str(), isFailure);
}

void Session::TellLosses() {
    if (!replacedFonts.empty()) NoteLoss(ReplacedFonts());
    if (losses.empty()) return;
    std::string sentence = "Not everything looks as it does in the file:";
    for (const std::string& loss : losses) sentence += " " + loss + (&loss == &losses.back() ? "." : ";");
    Tell(sentence, false);
}

// A library that lacks memory, or was stopped, may call that a fault of the file, or go on without a word.
void Session::Read(void (*read)(Session&)) {
    try {
        read(*this);
    } catch (...) {
        if (MemoryLimit::IsReached()) Spend(0);
        throw;
    }
    Spend(0);
}

int32_t Session::Run(void (*read)(Session&), const char* path, FilterStreamProcedure* stream,
                     const FilterImportParams& parameters) {
    Session session(parameters);
    try {
        if (stream)
            session.ReadStream(stream);
        else
            session.MapFile(path);
        const RecordStreamStart start{{}, session.options};
        session.Output(kRecordStreamStart, &start);
        session.Read(read);
        const RecordHeader end{};
        session.Output(kRecordStreamEnd, &end);
        session.TellLosses();
        return 0;
    } catch (const Failure& failure) {
        if (!failure.sentence.empty()) session.Tell(failure.sentence, true);
        return failure.result;
    } catch (const std::bad_alloc&) {
        return kFilterNoMemory;
    } catch (...) { // the libraries have kinds of their own, and none may reach the importer
        return kFilterDamagedFile;
    }
}

} // namespace filters
