#include "Core/API/FilterParameters.h"
#include "Core/API/ToolRequests.h"
#include "TOOLPROJ/pixelfx/Commands.h"
#include "TOOLPROJ/pixelfx/Filters.h"

#include <vector>

// Blur Edges and the Analyzer are served, but stand in no menu.
static bool IsInMenu(const Filter& filter) {
    return filter.id != 16005 && filter.id != 18000;
}

static void Install() {
    for (const Filter* filter : AllFilters())
        if (IsInMenu(*filter)) host->RegisterPiplRange(toolIndex, filter->id, filter->id);
    RegisterMenuCommands();
}

static void ListParameters(FilterParameterList& list) {
    static std::vector<FilterParameterInfo> found;
    found.clear();
    if (const Filter* filter = FindFilter(list.propertyListId)) {
        for (const FilterParameter& parameter : filter->parameters)
            if (parameter.name)
                found.push_back({parameter.name, parameter.minimum, parameter.maximum, parameter.Choices()});
        for (const SettingName& name : filter->textNames)
            found.push_back({name.text, 0, 0, filter->textForm});
        list.note = filter->namesNote;
    }
    list.parameters = found.data();
    list.count = int32_t(found.size());
}

static Status SetParameter(FilterParameterChange& change) {
    const Filter* filter = FindFilter(change.propertyListId);
    if (!filter || !filter->settings.size) return kBadParameter;
    if (!change.parameters) {
        FilterRecord record{};
        if (const Status status = SetUpParameters(*filter, record)) return status;
        change.parameters = record.parameters;
    }
    return SetParameterByName(*filter, change.parameters, change.name, change.value);
}

template <class Record> static Record& Params() {
    return *static_cast<Record*>(currentCall->params);
}

int32_t DispatchToolCall() {
    switch (currentCall->message) {
    case kMsgInstall:
        Install();
        break;
    case kMsgGetPluginEntry: {
        PluginEntryRequest& request = Params<PluginEntryRequest>();
        if (const Filter* filter = FindFilter(request.propertyListId)) request.entry = FARPROC(filter->entry);
        break;
    }
    case kMsgListFilterParameters:
        ListParameters(Params<FilterParameterList>());
        break;
    case kMsgSetFilterParameter: {
        FilterParameterChange& change = Params<FilterParameterChange>();
        change.status = SetParameter(change);
        break;
    }
    case kMsgRunMenuCommand:
        RunMenuCommand(Params<MenuCommand>().command);
        break;
    case kMsgUpdateMenuCommand:
        UpdateMenuCommand(Params<MenuCommand>().command, Params<MenuCommand>().item);
        break;
    case kMsgShowMenuCommandHelp:
        ShowMenuCommandHelp(Params<MenuCommand>().command);
        break;
    case kMsgRunColorRange:
        RunColorRange(toolIndex);
        break;
    case kMsgRunFeather:
        RunFeather(toolIndex);
        break;
    }
    return 0;
}
