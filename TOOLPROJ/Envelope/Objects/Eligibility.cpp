#include "TOOLPROJ/Envelope/Objects/Eligibility.h"

#include "TOOLPROJ/Envelope/Objects/Templates.h"

namespace envelope {

namespace {

// What clips a part of a group isn't bent with it, and would cut it off.
bool IsClippedInGroup(ObjectRef object) {
    for (ObjectRef group; (group = host->GetEnclosingGroup(object)) != kNoObject; object = group)
        if (host->GetClipPathObject(object) != kNoObject) return true;
    return false;
}

// The text of the refusal; 0 for none.
int32_t TestOneObject(ObjectRef object, void*) {
    const auto isOwnedBy = [&](const char(&code)[5]) {
        return OwnerCode(host->GetObjectInfo(object, kInfoOwner)) == FourCC(code);
    };
    if (host->IsRasterObject(object)) return kTextImage;
    if (host->IsObjectEditLocked(object)) return kTextUnavailable;
    if (host->GetObjectFlags(object) & kObjectForeign || isOwnedBy("OLE2") || isOwnedBy("Edit") ||
        isOwnedBy("QD3D"))
        return kTextNotAllowed;
    if (isOwnedBy("ZvTe") || isOwnedBy("MACO")) return kTextNeedsPaths;
    if (host->IsDirectSelectActive()) return kTextDirectSelect;
    if (host->IsClippingPath(object) || IsClippedInGroup(object)) return kTextClippingPath;
    return isOwnedBy("Extr") ? kTextExtruded : 0;
}

int32_t TestTemplate(const EnvelopeSettings& settings) {
    if (settings.style != kStyleTemplate) return 0;
    if (CountTemplates() == 0) return kTextNoTemplates;
    return settings.templateNumber < 1 || settings.templateNumber > CountTemplates() ? kTextNoTemplateSelected
                                                                                     : 0;
}

} // namespace

bool CheckObjectEligibility(ObjectRef object, const EnvelopeSettings& settings, bool shows) {
    int32_t refusal = host->GetObjectKind(object) == kObjKindGroup
                          ? host->ForEachNestedObject(object, TestOneObject, nullptr)
                          : TestOneObject(object, nullptr);
    if (!refusal) refusal = TestTemplate(settings);
    if (refusal && shows) Refuse(TextId(refusal));
    return !refusal;
}

} // namespace envelope
