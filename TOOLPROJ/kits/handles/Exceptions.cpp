#include "TOOLPROJ/kits/handles/Exceptions.h"

#include "Core/API/ZVTOOL.h"

const char* CToolErrException::what() const noexcept {
    return LoadResString(stringId);
}
