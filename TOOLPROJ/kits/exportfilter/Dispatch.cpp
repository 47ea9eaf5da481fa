// The entry of a module that is one filter.
#include "TOOLPROJ/kits/exportfilter/OrvaneFilter.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

namespace {
std::unique_ptr<OrvaneFilter> filter;
bool isBusy = false; // the page walk and the errors are those of one message at a time
} // namespace

int32_t DispatchToolCall() {
    if (isBusy) return -1;
    const ReplacedValue busy(isBusy, true);
    if (currentCall->message == kMsgUninstall || currentCall->message == kMsgPurgeMemory) {
        filter.reset();
        return 0;
    }
    if (!filter) filter = CreateModuleFilter();
    return filter->HandleFilterMessage(currentCall->message, currentCall->params);
}
