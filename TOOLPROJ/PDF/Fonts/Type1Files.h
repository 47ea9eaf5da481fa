// What the two files of a Type 1 font say: the header of its program (PFB or PFA), and its metrics (PFM).
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

struct Type1HeaderInfo {
    std::string fontName;
    bool isFixedPitch = false;
    bool hasStandardEncoding = false;
    std::array<int32_t, 4> fontBBox{};
    size_t clearLength = 0; // up to the encrypted part
};

// Nothing without a FontBBox.
std::optional<Type1HeaderInfo> ParseType1Header(std::string_view program);

// The program of a file, without the segments in which a PFB file has it.
std::string ReadType1Program(std::string_view file);

// Its parts as PDF files take them.
struct Type1Parts {
    std::string_view clear;
    std::string encrypted; // in binary
    std::string_view trailer;
};
Type1Parts SplitType1Program(std::string_view program, size_t clearLength);

struct PfmInfo {
    int32_t dfInternalLeading, dfExternalLeading, dfItalic, dfWeight, dfAvgWidth, dfMaxWidth;
    uint8_t dfFirstChar, dfLastChar, dfDefaultChar;
    int32_t etmCapHeight, etmXHeight, etmSlant;
    std::string postScriptName;
    std::array<int32_t, 256> widths; // by code
};

// Nothing when a part of it lies outside of the file.
std::optional<PfmInfo> ReadPfm(std::string_view file);
