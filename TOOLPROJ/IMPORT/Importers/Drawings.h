// Importers that differ little from the general one.
#pragma once

#include "TOOLPROJ/IMPORT/Records/Import.h"
#include "TOOLPROJ/IMPORT/Suites.h"

namespace import {

class CAIImport : public CImport {
public:
    CAIImport() {
        const bool hasTextures = CToolGate::IsLoaded(kFillTexture), hasTiles = CToolGate::IsLoaded(kFillTile);
        SetFilterOption(kOptionTiles, hasTextures && hasTiles);
        SetFilterOption(kOptionPatterns, hasTextures || hasTiles);
    }
};

class CPDFImport : public CAIImport {
public:
    CPDFImport() { SetFilterOption(kOptionTextFrames, true); }
};

class CCdrCmxImport : public CImport {
public:
    CCdrCmxImport() { SetFilterOption(kOptionTextFrames, CToolGate::IsLoaded(kToolCodeTextFlow)); }

    // Text has the edge for its outline.
    void AddTextChars(std::string characters) override {
        Picture().edge.keepsOnText = true;
        CImport::AddTextChars(std::move(characters));
    }
};

} // namespace import
