#include "Platform/Host/Ground/Files/EarlierFiles.h"
#include "Platform/Host/Ground/Files/FileErrors.h"
#include "Platform/Host/Ground/Files/FileSpec.h"
#include "Platform/Host/Ground/Files/Files.h"
#include "Platform/Host/Ground/Files/Overwriting.h"
#include "Platform/Host/Ground/Files/TemporaryFiles.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Windows/Kernel/Paths.h"

#include <cerrno>
#include <filesystem>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>
#include <vector>

namespace fs = std::filesystem;

namespace {
constexpr char kCodesAttribute[] = "user.orvane.type"; // type and creator, in reading order

struct Creations {
    std::vector<TypeCreator> codes; // by their value, from 1
};

Status CopyText(const std::string& text, char* to, int32_t size) {
    if (int64_t(text.size()) >= size) return kBadFileName;
    to[text.copy(to, text.size())] = 0;
    return kNoError;
}
} // namespace

Status NewFileSpec(FileSpec** spec) {
    *spec = new FileSpec;
    return kNoError;
}

static Status DuplicateFileSpec(const FileSpec* spec, FileSpec** copy) {
    *copy = new FileSpec(*spec);
    return kNoError;
}

void DisposeFileSpec(FileSpec* spec) {
    delete spec;
}

static std::string WholePath(const std::string& written) {
    const std::string path = NativePath(written);
    std::error_code error;
    const std::string folder = path.starts_with('/') ? "" : fs::current_path(error).string() + '/';
    return folder + path;
}

Status SetFileSpecPath(FileSpec* spec, const char* path) {
    if (!path || !*path) return kBadFileName;
    spec->path = WholePath(path);
    return kNoError;
}

static Status UpdateFileSpec(FileSpec* spec, int32_t, int32_t) {
    return spec->path.empty() ? kBadFileName : kNoError;
}

static std::string NameOf(const std::string& path) {
    return path.substr(path.rfind('/') + 1);
}

Status GetFileSpecPath(const FileSpec* spec, char* path, int32_t size) {
    return CopyText(ModuleText(spec->path), path, size);
}

static Status GetFileSpecName(const FileSpec* spec, char* name, int32_t size) {
    return CopyText(ModuleText(NameOf(spec->path)), name, size);
}

static Status SplitFileSpecPath(const FileSpec* spec, char* folder, char* name, char* extension) {
    constexpr int32_t kRoom = 260;
    const std::string whole = NameOf(spec->path);
    const size_t dot = whole.rfind('.');
    const size_t end = dot == std::string::npos || dot == 0 ? whole.size() : dot;
    const std::string parts[] = {spec->path.substr(0, spec->path.size() - whole.size()), whole.substr(0, end),
                                 whole.substr(end)};
    char* const results[] = {folder, name, extension};
    for (int i = 0; i < 3; ++i)
        if (results[i] && CopyText(ModuleText(parts[i]), results[i], kRoom)) return kBadFileName;
    return kNoError;
}

static bool IsFullPathSpec(const FileSpec* spec) {
    return !spec->path.empty();
}

static bool IsLocalFileSpec(const FileSpec*) {
    return true; // files of other machines are mounted like any other
}

static bool IsResolvedFileSpec(const FileSpec* spec) {
    struct stat what;
    return lstat(spec->path.c_str(), &what) != 0 || !S_ISLNK(what.st_mode);
}

static Status ResolveFileSpecLink(const FileSpec* spec, FileSpec** file, int32_t) {
    std::error_code error;
    const fs::path path = fs::canonical(spec->path, error);
    *file = error ? nullptr : new FileSpec{path.string()};
    return StatusOfError(error.value());
}

static bool FileSpecExists(const FileSpec* spec, Status* reason) {
    struct stat what;
    const Status status = stat(spec->path.c_str(), &what) == 0 ? kNoError : LatestFileError();
    const bool exists = status == kNoError || HasEarlierFile(spec->path);
    if (reason) *reason = exists ? kNoError : status;
    return exists;
}

static int32_t GetFileSpecSize(const FileSpec* spec) {
    struct stat what;
    return stat(spec->path.c_str(), &what) == 0 ? int32_t(std::min<int64_t>(what.st_size, INT32_MAX)) : 0;
}

static bool TestFileSpec(const FileSpec* spec) {
    struct stat what;
    const std::string folder = spec->path.substr(0, spec->path.rfind('/') + 1);
    return lstat(spec->path.c_str(), &what) == 0 && S_ISREG(what.st_mode) &&
           access(folder.c_str(), W_OK) == 0;
}

Status NewTemporaryFileSpec(const char* name, FileSpec** spec) {
    const std::string start = TemporaryFolder();
    *spec = new FileSpec{UnusedNameBeside(start) + (name ? NameOf(NativePath(name)) : "")};
    return kNoError;
}

static Status NewTempFileSpec(const FileSpec* target, FileSpec** draft) {
    const std::string path = MakeDraftFor(target->path);
    *draft = path.empty() ? nullptr : new FileSpec{path};
    return path.empty() ? LatestFileError() : kNoError;
}

static Status SetFileTypeCreator(const FileSpec* spec, OwnerCode creator, OwnerCode type) {
    return StoreTypeCreator(spec->path, {type, creator});
}

Status StoreTypeCreator(const std::string& path, TypeCreator codes) {
    if (!codes.type && !codes.creator) return kNoError;
    std::string text;
    for (const OwnerCode code : {codes.type, codes.creator})
        for (int shift = 24; shift >= 0; shift -= 8) text += char(code >> shift);
    if (setxattr(path.c_str(), kCodesAttribute, text.data(), text.size(), 0) == 0 || errno == ENOTSUP)
        return kNoError;
    return LatestFileError();
}

int32_t RememberCreation(TypeCreator codes) {
    std::vector<TypeCreator>& all = State<Creations>().codes;
    all.push_back(codes);
    return int32_t(all.size());
}

TypeCreator CodesOfCreation(int32_t creation) {
    const std::vector<TypeCreator>& all = State<Creations>().codes;
    return creation > 0 && size_t(creation) <= all.size() ? all[size_t(creation) - 1] : TypeCreator{};
}

FileSpec* NewSpecFor(const std::string& path) {
    return new FileSpec{WholePath(path)};
}

void BuildFileSpecs(FileSystemSuite& suite) {
    suite.NewFileSpec = NewFileSpec;
    suite.DuplicateFileSpec = DuplicateFileSpec;
    suite.DisposeFileSpec = DisposeFileSpec;
    suite.SetFileSpecPath = SetFileSpecPath;
    suite.UpdateFileSpec = UpdateFileSpec;
    suite.GetFileSpecPath = GetFileSpecPath;
    suite.GetFileSpecName = GetFileSpecName;
    suite.SplitFileSpecPath = SplitFileSpecPath;
    suite.IsFullPathSpec = IsFullPathSpec;
    suite.IsLocalFileSpec = IsLocalFileSpec;
    suite.IsResolvedFileSpec = IsResolvedFileSpec;
    suite.ResolveFileSpecLink = ResolveFileSpecLink;
    suite.FileSpecExists = FileSpecExists;
    suite.GetFileSpecSize = GetFileSpecSize;
    suite.TestFileSpec = TestFileSpec;
    suite.NewTemporaryFileSpec = NewTemporaryFileSpec;
    suite.NewTempFileSpec = NewTempFileSpec;
    suite.SetFileTypeCreator = SetFileTypeCreator;
}
