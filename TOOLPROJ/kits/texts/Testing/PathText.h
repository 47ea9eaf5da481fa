#pragma once

#include "Core/API/CurveText.h"
#include "Platform/Host/Ground/Tables.h"

#include <string>

// The characters of all texts on paths in the document.
inline std::string PathText() {
    std::string text;
    const auto add = [](ObjectRef object, void* all) {
        const auto* const record = static_cast<const CurveTextData*>(host->GetObjectData(object));
        for (int32_t i = 0; i < record->numOfCharacters; ++i)
            *static_cast<std::string*>(all) += char(GetCurveCharacter(record, i)->txt);
        return 0;
    };
    host->ForEachObject(add, &text, kObjKindTool);
    return text;
}
