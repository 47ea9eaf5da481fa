#include "TOOLPROJ/IMPORT/Filters/FilterTables.h"

#include "Platform/Windows/Kernel.h"
#include "TOOLPROJ/IMPORT/Filters/LoadedLibrary.h"
#include "TOOLPROJ/IMPORT/Texts.h"

#include <algorithm>
#include <strings.h>

namespace {
constexpr FilterTableRow Unregistered(const char* shortName, const char* pattern, const char* filterFile,
                                      int32_t textId, const char* macTypes = "") {
    return {shortName, pattern, filterFile, textId, macTypes, 1, true};
}

// Requests name a row by its number + 1, so the order stays.
constexpr FilterTableRow kFilterTable[] = {
    Unregistered("EPS", "*.EPS", "impsz2.flt", 7003, "EPSF"),
    Unregistered("GP4", "*.GP4", "imgp42.flt", 7004),
    Unregistered("CLP", "*.CLP", "ibclp2.flt", 7005),
    Unregistered("ICO", "*.ICO", "ibico2.flt", 7006),
    Unregistered("NAP", "*.NAP", "imnap2.flt", 7007),
    Unregistered("PDI", "*.PDI", "imnap2.flt", 7008),
    Unregistered("PIC", "*.PIC", "imnap2.flt", 7009),
    Unregistered("XBM", "*.XBM", "ibxbm2.flt", 7010),
    Unregistered("XPM", "*.XPM", "ibxpm2.flt", 7011),
    Unregistered("XWD", "*.XWD", "ibxwd2.flt", 7012),
    Unregistered("SHW", "*.SHW", "ipsh22.flt", 7013),
    Unregistered("SHW", "*.SHW", "ipcsh2.flt", 7014),
    Unregistered("SYM", "*.SYM", "imhg22.flt", 7015),
    Unregistered("CHT", "*.CHT", "imhg22.flt", 7016),
    Unregistered("DDF", "*.DDF", "imddf2.flt", 7017),
    Unregistered("PIF", "*.PIF", "impif2.flt", 7018),
    Unregistered("MPN", "*.MAC", "ibmpn2.flt", 7019),
    Unregistered("PIC", "*.PIC", "impic2.flt", 7020),
    Unregistered("PCT", "*.PCT", "impct2.flt", 7021, "PICT"),
    Unregistered("BMP", "*.BMP", "ibbmp2.flt", 7022, "BMPf,BMP "),
    Unregistered("PSD", "*.PSD", "ibpsd2.flt", 7023, "8BIM,8BPS"),
    Unregistered("JPG", "*.jpg", "ibjpg2.flt", 7024, "JPEG"),
    Unregistered("GIF", "*.GIF", "ibgif2.flt", 7025, "GIFf"),
    Unregistered("IMG", "*.IMG", "ibimg2.flt", 7026),
    Unregistered("PCX", "*.PCX", "ibpcx2.flt", 7027, "PCX "),
    Unregistered("TGA", "*.TGA", "ibtga2.flt", 7028, "TPIC"),
    Unregistered("PNG", "*.PNG", "ibpng2.flt", 7002, "PNGf"),
    {"AI", "*.AI", "imps_2.flt", 6001, "EPSF,TEXT"},
    {"CDR", "*.CDR", "imcdr2.flt", 6002, "CDR6"},
    {"CDT", "*.CDT", "imcdr2.flt", 6033},
    {"CTM", "*.CTM", "imcgm2.flt", 6003},
    {"CH3", "*.CH3", "imhg32.flt", 6004},
    {"CMX", "*.CMX", "imcmx2.flt", 6005},
    {"DRW", "*.DRW", "imdrw2.flt", 6006},
    {"DSF", "*.DSF", "imdsf2.flt", 6007},
    {"DWG", "*.DWG", "imdwg2.flt", 6008},
    {"DWF", "*.DWF", "imdwf2.flt", 6009},
    {"DXF", "*.DXF", "imdxf2.flt", 6010, "DXF"},
    {"FMV", "*.FMV", "imfmv2.flt", 6011},
    {"FPX", "*.FPX", "ibfpx2.flt", 6012},
    {"GAL", "*.GAL", "imgal2.flt", 6013},
    {"GDF", "*.GDF", "imgdf2.flt", 6014},
    {"GEM", "*.GEM", "imgem2.flt", 6015},
    {"HGL", "*.HGL", "imhgl2.flt", 6016},
    {"IGS", "*.IGS", "imigs2.flt", 6017},
    {"MET", "*.MET", "immet2.flt", 6018},
    {"PCD", "*.PCD", "ibpcd2.flt", 6019},
    {"PDF", "*.PDF", "impdf2.flt", 6020, "PDF "},
    {"PPT", "*.PPT", "ipppt2.flt", 6021, "SLD3", kDocumentPresentation},
    {"PRE", "*.PRE", "ipflw2.flt", 6022},
    {"PRS", "*.PRS", "iphgw2.flt", 6023},
    {"PS", "*.PS", "impsi2.flt", 6024},
    {"RAS", "*.RAS", "ibras2.flt", 6025},
    {"RND", "*.RND", "imrnd2.flt", 6026},
    {"SH3", "*.SH3", "ipsh32.flt", 6027},
    {"SAT", "*.SAT", "imsat2.flt", 6030},
    {"SY3", "*.SY3", "imhg32.flt", 6028},
    {"TIF", "*.TIF", "ibtif2.flt", 6029, "TIFF"},
    {"WPG", "*.WPG", "imwpg2.flt", 6032},
    {"CGM", "*.CGM", "imcgm2.flt", 6034},
};
static_assert(std::size(kFilterTable) == 60);

// In the identifier's own order.
constexpr uint16_t kSize = sizeof(FileTypeRow);
constexpr FileTypeRow kFileTypes[] = {
    {kSize, 0x6100, "ibbmp2.flt"}, {kSize, 0x7000, "ibfpx2.flt"}, {kSize, 0x6200, "ibgif2.flt"},
    {kSize, 0x6400, "ibimg2.flt"}, {kSize, 0x6500, "ibjpg2.flt"}, {kSize, 0x6600, "ibpcd2.flt"},
    {kSize, 0x6700, "ibpcx2.flt"}, {kSize, 0x6800, "ibpng2.flt"}, {kSize, 0x6F00, "ibpsd2.flt"},
    {kSize, 0x6900, "ibras2.flt"}, {kSize, 0x6B00, "ibtif2.flt"}, {kSize, 0x6C00, "ibxbm2.flt"},
    {kSize, 0x6D00, "ibxpm2.flt"}, {kSize, 0x6E00, "ibxwd2.flt"}, {kSize, 0x0100, "imcdr2.flt"},
    {kSize, 0x0300, "imcmx2.flt"}, {kSize, 0x0200, "imcgm2.flt"}, {kSize, 0x0500, "imdrw2.flt"},
    {kSize, 0x0600, "imdsf2.flt"}, {kSize, 0x1C00, "imdwf2.flt"}, {kSize, 0x0700, "imdwg2.flt"},
    {kSize, 0x0800, "imdxf2.flt"}, {kSize, 0x0900, "imfmv2.flt"}, {kSize, 0x0A00, "imgal2.flt"},
    {kSize, 0x0B00, "imgdf2.flt"}, {kSize, 0x0C00, "imgem2.flt"}, {kSize, 0x0E00, "imhg32.flt"},
    {kSize, 0x0E00, "imhg32.flt"}, {kSize, 0x0F00, "imhgl2.flt"}, {kSize, 0x1000, "imigs2.flt"},
    {kSize, 0x1100, "immet2.flt"}, {kSize, 0x1300, "impct2.flt"}, {kSize, 0x1400, "impdf2.flt"},
    {kSize, 0x1500, "impic2.flt"}, {kSize, 0x1600, "impif2.flt"}, {kSize, 0x1800, "imps_2.flt"},
    {kSize, 0x1900, "imrnd2.flt"}, {kSize, 0x1A00, "imwmf2.flt"}, {kSize, 0x2100, "imsat2.flt"},
    {kSize, 0x1B00, "imwpg2.flt"}, {kSize, 0xE100, "ipflw2.flt"}, {kSize, 0xE200, "iphgw2.flt"},
    {kSize, 0xE300, "ipppt2.flt"}, {kSize, 0xE500, "ipsh32.flt"}, {kSize, 0x1D00, "imvsd2.flt"},
    {kSize, 0x6A00, "ibtga2.flt"},
};
static_assert(sizeof kFileTypes == 3864);

template <class Fits> int32_t FirstRow(Fits fits) {
    for (int32_t row = 0; row < FilterRowCount(); ++row)
        if (fits(kFilterTable[row])) return row;
    return kNoRow;
}
} // namespace

int32_t FilterRowCount() {
    return int32_t(std::size(kFilterTable));
}

const FilterTableRow& GetFilterRow(int32_t row) {
    return kFilterTable[row];
}

int32_t FindFilterRow(std::string_view shortName) {
    return FirstRow([&](const FilterTableRow& row) { return row.Is(shortName); });
}

int32_t FindInstalledRow(std::string_view shortName) {
    const int32_t row = FindFilterRow(shortName);
    return row != kNoRow && Holds(FilesInFilterFolder(), kFilterTable[row].filterFile) ? row : kNoRow;
}

std::string GetFilterFolder() {
    char application[512] = "";
    if (host->GetApplicationFolder(application, sizeof application) != kNoError || !*application) return "";
    std::string folder = application;
    if (!folder.ends_with('\\') && !folder.ends_with('/')) folder += '\\';
    return folder + LoadResString(kTextFilterFolder).GetResString();
}

std::string GetSupportLibraryName() {
    return LoadResString(kTextSupportLibrary).GetResString();
}

std::vector<std::string> FilesInFilterFolder() {
    std::vector<std::string> files;
    const std::string folder = GetFilterFolder();
    WIN32_FIND_DATAA found;
    const HANDLE search =
        folder.empty() ? INVALID_HANDLE_VALUE : FindFirstFileA((folder + '*').c_str(), &found);
    if (search == INVALID_HANDLE_VALUE) return files;
    do files.push_back(found.cFileName);
    while (FindNextFileA(search, &found));
    FindClose(search);
    return files;
}

bool Holds(const std::vector<std::string>& files, const std::string& file) {
    return std::ranges::any_of(
        files, [&](const std::string& each) { return strcasecmp(each.c_str(), file.c_str()) == 0; });
}

int32_t IdentifyFile(const char* path) {
    const std::string folder = GetFilterFolder();
    if (folder.empty()) return kNoRow;
    const LoadedLibrary identifier(
        LoadFilterLibrary((folder + LoadResString(kTextIdentifier).GetResString()).c_str()));
    const uint16_t type =
        CallGetFileTypeInstalled(identifier.Get(), path, kFileTypes, int32_t(std::size(kFileTypes)));
    if (type == kNoFileType) return kNoRow;
    return FirstRow([&](const FilterTableRow& row) {
        return strcasecmp(row.filterFile, kFileTypes[type].filterFile) == 0;
    });
}
