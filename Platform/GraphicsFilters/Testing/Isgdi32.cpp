// The support library of the filters, with two of its elements.
#include "Platform/GraphicsFilters/Elements.h"
#include "Platform/GraphicsFilters/Interface.h"

#define EXPORT extern "C" [[gnu::visibility("default")]]

static int32_t contexts; // the open ones
static double factor;

static void SetScalingMode(void*, int32_t, double given) {
    factor = given;
}
static void CloseContext(void*) {
    contexts--;
}

EXPORT void* C_OpenCGI(HMODULE support) {
    if (!support) return nullptr;
    contexts++;
    return &factor;
}
EXPORT const FARPROC* C_GetGDSFAddr(void*) {
    static FARPROC elements[316];
    elements[int(Element::CScalingMode)] = reinterpret_cast<FARPROC>(SetScalingMode);
    elements[int(Element::CCloseContext)] = reinterpret_cast<FARPROC>(CloseContext);
    return elements;
}
EXPORT int32_t OpenContexts() {
    return contexts;
}
