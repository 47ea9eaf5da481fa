// The compressed form of version 3.5 files. Each Read takes exactly what one write of as many bytes made:
// from 200 bytes on a table of 30 frequent values, then run-coded blocks of 120 bytes, each with a check
// byte.
#pragma once

#include "TOOLPROJ/legacydoc/Library/Pipes.h"

#include <span>

constexpr Status kBadBlockLength = Status(54371);
constexpr Status kBadBlockCheck = Status(54372);

// No file grows more than this by being decoded: four bytes at least for a block of 120.
constexpr int32_t kMostExpansion = 30;

class CCompressedInputPipe : public CInputPipe {
public:
    Status ICompressedInputPipe(CInputPipe& pipe, bool isFromMac, int16_t formatVersion);

protected:
    Status ReadData(void* bytes, int32_t count) override;

private:
    Status ReadBlock(bool hasTable, std::span<uint8_t> chunk);

    CInputPipe* source = nullptr;
    uint8_t nibbleTable[30] = {};
    bool fromMac = false;
    int16_t version = 0;
};
