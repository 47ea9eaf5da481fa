// Scenes with the palette open.
#pragma once

#include "Platform/Host/Ground/Tables.h"
#include "Program/Scenes/Testing/SceneTest.h"
#include "TOOLPROJ/Extrude/Record/Record.h"

namespace extrude {
struct ExtrudeTest : SceneTest {
    ExtrudeTest() : SceneTest({"Extrude", "rasterio", "draftshapes", "textkit"}) {
        Play("fill #c02010\n pen none\n menu Extrude\n in Extrude More=yes");
    }

    static std::vector<uint8_t> BytesOf(ObjectRef object) {
        const auto* data = static_cast<const uint8_t*>(host->GetObjectData(object));
        return {data, data + host->GetObjectInfo(object, kInfoDataSize)};
    }
    // Of the topmost object.
    static Solid Extruded() { return ReadSolid(BytesOf(Objects().back())).value(); }
    static bool IsExtruded(ObjectRef object) {
        return OwnerCode(host->GetObjectInfo(object, kInfoOwner)) == FourCC("Extr");
    }
};
} // namespace extrude
