// One run of a filter: its file, and its way to the importer and the user.
#pragma once

#include "Platform/GraphicsFilters/Interface.h"
#include "Platform/GraphicsFilters/Support/MemoryLimit.h"
#include "Platform/GraphicsFilters/Support/RecordBuilder.h"

#include <span>
#include <string>

namespace filters {

constexpr const char* kCutShort = "the file is cut short, and parts may be missing"; // a loss

// Ends the run.
struct Failure {
    int32_t result;            // kFilter...
    std::string sentence = ""; // in place of the importer's own for that result
};

class Session {
public:
    // All of "ImportFile". Without a stream the path is opened.
    static int32_t Run(void (*read)(Session&), const char* path, FilterStreamProcedure* stream,
                       const FilterImportParams& parameters);

    std::span<const uint8_t> Bytes() const { return bytes; }
    std::string_view Text() const { return {reinterpret_cast<const char*>(bytes.data()), bytes.size()}; }
    bool IsWanted(size_t option) const { return options[option] != 0; }
    int32_t Option(size_t option) const { return options[option]; }

    // These throw when the importer can't go on, or the user wants to stop.
    void Emit(const RecordBuilder& record) const { Emit(record.Finished().data()); }
    void Emit(const void* record) const;
    void Progress(double fraction);

    // A few bytes can ask for work without end: pictures that are drawn again and again, parts within parts.
    // So what a file may ask for grows with its size. The unit is a byte of a picture's pixels, or what takes
    // as long, some 2 ns. False when it is used up.
    bool Affords(double work);
    void Spend(double work);

    // Whether shapes can still be freed of so many crossings. Those of a drawing grow with its size; of a
    // file made of tangles the others stay as they are.
    bool AffordsCrossings(double count);

    // The importer will keep so much memory, which has been spent as work.
    void HandOver(double bytes) { memory.Raise(bytes); }

    // Names something that doesn't come out as the file has it, for the one notice at the end.
    void NoteLoss(std::string_view what);
    // A font that isn't installed, and the one in its place.
    void NoteReplacedFont(std::string_view font, std::string_view family);

private:
    explicit Session(const FilterImportParams& parameters) : parameters(parameters) {}
    Session(const Session&) = delete;
    ~Session();

    void MapFile(const char* path);
    void ReadStream(FilterStreamProcedure* stream);
    void Read(void (*read)(Session&));
    static double ProcessorSeconds();
    bool IsLate() const;
    int32_t Output(int32_t type, const void* record) const;
    int32_t Report(int32_t selector, uint32_t value = 0) const;
    void Tell(const std::string& sentence, bool isFailure) const;
    std::string ReplacedFonts() const;
    void TellLosses();

    const FilterImportParams& parameters;
    std::span<const uint8_t> bytes;
    bool isMapped = false;
    std::vector<uint8_t> streamed;
    int32_t options[kFilterOptionCount]{};
    std::vector<std::string> losses, replacedFonts;
    double spent = 0, unreported = 0, crossings = 0;
    double progress = 0;
    unsigned questions = 0;
    const double start = ProcessorSeconds();
    MemoryLimit memory;
};

// Each filter has its own.
void ReadDrawing(Session& session);

} // namespace filters
