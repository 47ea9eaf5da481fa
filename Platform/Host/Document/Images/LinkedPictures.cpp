#include "Platform/Host/Document/Images/LinkedPictures.h"

#include "Core/API/Export.h"
#include "Core/API/PaintObjects.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Files/EarlierFiles.h"
#include "Platform/Host/Ground/Files/FileSpec.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/Modules.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <numeric>
#include <set>
#include <utility>

namespace fs = std::filesystem;

namespace {
struct ReadFile {
    std::string path;
    fs::file_time_type time;
    HeldImage image; // null when it can't be used

    int64_t CountPixels() const { return image ? int64_t(image->width) * image->height : 0; }
};

// The latest last. Strips and copies ask for the same again and again.
struct ReadFiles {
    std::vector<ReadFile> files;
    std::set<std::string> toldOf;        // that they go along
    int command = 0;                     // during which that was
    std::set<std::string> linkedHere;    // by the user, since the program began
    std::map<int32_t, fs::path> folders; // by document
};

// By the module that registered files of this kind. It reads no other kind, wherever the path leads.
HeldImage Read(const ProxySource& source) {
    const ProxyFormatRecord* format = FindProxyFormat(source.fileKind);
    const int16_t owner = format ? FindToolIndex(format->owner) : int16_t(-1);
    if (owner == -1) return {};
    FileSpec file{source.path};
    ReadImageParams request{&file, nullptr, format->formatIndex};
    CallTool(owner, nullptr, kMsgReadFileDirect, &request);
    return HeldImage(request.image);
}

void Tell(const std::string& path, const char* what) {
    ShowNotice(("The linked picture " + path + " " + what + ", so its small copy is used.").c_str(), "OK");
}

HeldImage ReadOrTell(const ProxySource& source) {
    std::error_code error;
    if (!fs::is_regular_file(source.path, error)) return Tell(source.path, "isn't there"), HeldImage();
    const HeldImage image = Read(source);
    if (!image) return Tell(source.path, "can't be read"), HeldImage();
    if (image->height == source.height && image->width == source.width) return image;
    return Tell(source.path, "has another size now"), HeldImage();
}

bool LiesInFolder(const std::string& path, const fs::path& folder) {
    std::error_code error;
    const fs::path file = fs::weakly_canonical(path, error);
    return std::ranges::mismatch(folder, file).in1 == folder.end();
}

// Whoever fills in a stranger's form may not know that a file of his own goes back with it.
void TellThatItGoesAlong(const std::string& path) {
    ReadFiles& read = State<ReadFiles>();
    const Document* const document = CurrentDocument();
    if (!document) return;
    // What was never in a file has no folder yet, and whoever makes it knows what he has linked.
    const fs::path& folder = read.folders[document->reference.value];
    if (folder.empty() ? read.linkedHere.contains(path) : LiesInFolder(path, folder)) return;
    if (std::exchange(read.command, CountCommandsRun()) != CountCommandsRun())
        read.toldOf.clear(); // each command may be an export of its own
    if (read.toldOf.insert(path).second)
        ShowNotice(
            ("The linked picture " + path + " lies outside the document's folder, and goes along whole.")
                .c_str(),
            "OK");
}

void MakeRoom(std::vector<ReadFile>& files) {
    constexpr int64_t kMostPixels = 1 << 27;
    while (files.size() > 1 &&
           std::accumulate(files.begin(), files.end(), int64_t(0), [](int64_t sum, const ReadFile& file) {
               return sum + file.CountPixels();
           }) > kMostPixels)
        files.erase(files.begin());
}
} // namespace

int32_t WidthOf(const PictureState& picture) {
    return IsLinked(picture) ? picture.proxy.width : picture.image ? picture.image->width : 0;
}
int32_t HeightOf(const PictureState& picture) {
    return IsLinked(picture) ? picture.proxy.height : picture.image ? picture.image->height : 0;
}

ImageRef WholeImageOf(const PictureState& picture) {
    const ImageRef image = WholeImageToPaintOn(picture);
    if (IsLinked(picture) && !(image == picture.image)) TellThatItGoesAlong(picture.proxy.path);
    return image;
}

ImageRef WholeImageToPaintOn(const PictureState& picture) {
    if (!IsLinked(picture)) return picture.image;
    const std::string& path = picture.proxy.path;
    std::error_code error;
    const fs::file_time_type time = fs::last_write_time(path, error);
    std::vector<ReadFile>& files = State<ReadFiles>().files;
    auto found = std::ranges::find(files, path, &ReadFile::path);
    if (found != files.end() && found->time != time) files.erase(found), found = files.end();
    if (found == files.end()) {
        files.push_back({path, time, ReadOrTell(picture.proxy)});
        MakeRoom(files);
        found = files.end() - 1;
    }
    return found->image ? found->image : picture.image;
}

void ForgetLinkedImages() {
    State<ReadFiles>().files.clear();
    State<ReadFiles>().toldOf.clear();
}

void NoteLink(const std::string& path) {
    State<ReadFiles>().linkedHere.insert(path);
}

void KeepFolderOf(DocumentRef document, const std::string& path) {
    std::error_code error;
    State<ReadFiles>().folders[document.value] = fs::weakly_canonical(FinalPathOf(path), error).parent_path();
}
