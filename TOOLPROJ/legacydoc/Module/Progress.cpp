#include "TOOLPROJ/legacydoc/Module/Progress.h"

#include "Core/API/ZVTOOL.h"

ObjectProgress::ObjectProgress() : progressTexts(host->GetPlaybackMode() != kPlaybackOff) {
    host->BeginProgress(nullptr, 1);
}

ObjectProgress::~ObjectProgress() {
    host->EndProgress();
}

void ObjectProgress::SetObjectProgressTotal(int32_t objects, int32_t percent) {
    total = objects;
    objectsPerStep = std::max(objects / percent, 1);
    progressStep = objects > 0 && objects < percent ? double(percent) / objects : 1;
    counted = shown = 0;
}

bool ObjectProgress::Advance(double fraction) {
    if (host->AdvanceProgressBy(fraction)) cancelled = true;
    return !cancelled;
}

bool ObjectProgress::CountObject() {
    return ++counted % objectsPerStep ? !cancelled : Advance(progressStep / 100);
}

void ObjectProgress::ShowProgressText(ModuleText text) const {
    if (progressTexts) host->SetProgressText(LoadResString(text));
}

void ObjectProgress::ShowObjectProgress(int32_t object) {
    if (!progressTexts) return;
    const std::string text = LoadModuleString(kTextLayerNumber) + std::to_string(shownLayer) +
                             LoadModuleString(kTextObjectNumber) + std::to_string(object) + ",    " +
                             std::to_string(++shown) + "/" + std::to_string(total);
    host->SetProgressText(text.c_str());
}
