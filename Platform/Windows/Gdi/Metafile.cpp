#include "Platform/Windows/Gdi/Metafile.h"
#include "Platform/Windows/Gdi/DeviceContext.h"
#include <algorithm>
#include <cstring>
#include <fstream>
#include <sstream>

namespace gdi {

Metafile* FindMetafile(HANDLE handle, DWORD kind) {
    Metafile* metafile = Find<Metafile>(handle);
    return metafile && metafile->kind == kind ? metafile : nullptr;
}

bool DeleteMetafile(HANDLE handle, DWORD kind) {
    Metafile* metafile = FindMetafile(handle, kind);
    if (metafile) RemoveObject(*metafile);
    return metafile != nullptr;
}

HANDLE CloseRecording(HDC hdc) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc || !dc->recorder) return {};
    const HANDLE metafile = dc->recorder->Close();
    RemoveObject(*dc);
    return metafile;
}

UINT CopyBytes(const std::string& bytes, UINT size, void* buffer) {
    if (!buffer) return UINT(bytes.size());
    const size_t copied = std::min<size_t>(size, bytes.size());
    std::memcpy(buffer, bytes.data(), copied);
    return UINT(copied);
}

bool WriteFile(const std::string& path, const std::string& bytes) {
    std::ofstream file(path, std::ios::binary);
    file.write(bytes.data(), std::streamsize(bytes.size()));
    file.close();
    return bool(file);
}

std::string ReadFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::ostringstream bytes;
    bytes << file.rdbuf();
    return std::move(bytes).str();
}

} // namespace gdi
