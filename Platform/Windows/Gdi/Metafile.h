// What metafiles consist of, and what recording and playing share.
#pragma once

#include "Platform/Windows/Gdi/Metafiles.h"
#include "Platform/Windows/Gdi/Objects.h"
#include "Platform/Windows/Gdi/Recorder.h"
#include <span>

namespace gdi {

// Both kinds: the bytes are those of a file.
struct Metafile : Object {
    Metafile(DWORD kind, std::string bytes) : Object(kind), bytes(std::move(bytes)) {}
    std::string bytes;
};

// Null when the handle is none, or one of the other kind.
Metafile* FindMetafile(HANDLE handle, DWORD kind);
bool DeleteMetafile(HANDLE handle, DWORD kind);
// Ends the recording of a metafile's context, which goes with it. 0 on failure.
HANDLE CloseRecording(HDC dc);
// Answers how many bytes were copied, or, without a buffer, how many there are.
UINT CopyBytes(const std::string& bytes, UINT size, void* buffer);

constexpr DWORD kEnhancedSignature = 0x464D4520; // " EMF"

std::unique_ptr<Recorder> NewEnhancedRecorder(std::string path, const RECT* frame,
                                              std::string_view description);

// Writes or reads a whole file; false or empty when that fails.
bool WriteFile(const std::string& path, const std::string& bytes);
std::string ReadFile(const std::string& path);

// A call that both kinds of metafiles keep as nothing but its arguments.
struct PlainCall {
    DWORD enhanced; // type of its enhanced record; 0 when there is none
    WORD plain;     // function of its Windows record; 0 when there is none
    int arguments;  // numbers, without pointers
    int color;      // which argument is a colour, which takes two words in a Windows record; -1 for none
    bool (*play)(HDC dc, std::span<const int> arguments);
};
const PlainCall* FindEnhancedCall(DWORD type);
const PlainCall* FindPlainCall(WORD function);

// The objects that a metafile being made has in its table.
class ObjectTable {
public:
    explicit ObjectTable(size_t firstPlace) : handles(firstPlace, kTaken) {}

    // Finds the object's place, or gives it one. Then it calls back for the objects deleted meanwhile, whose
    // places are free again, and for a new object.
    template <class Removed, class Added>
    size_t PlaceOf(const Object& object, Removed&& removed, Added&& added) {
        size_t place = Find(object.number);
        if (place < handles.size()) return place;
        for (size_t i = 0; i < handles.size(); i++) {
            if (handles[i] <= kTaken || FindObject(HANDLE(handles[i]))) continue;
            handles[i] = 0;
            removed(i);
        }
        place = AddUnnamed();
        handles[place] = object.number;
        added(place);
        return place;
    }
    // A place for something that has no handle.
    size_t AddUnnamed() {
        const size_t place = Find(0);
        if (place == handles.size()) handles.push_back(0);
        handles[place] = kTaken;
        return place;
    }
    size_t Size() const { return handles.size(); }

private:
    static constexpr uint32_t kTaken = 1;

    size_t Find(uint32_t handle) const {
        size_t place = 0;
        while (place < handles.size() && handles[place] != handle) place++;
        return place;
    }

    std::vector<uint32_t> handles; // 0 for a free place
};

} // namespace gdi
