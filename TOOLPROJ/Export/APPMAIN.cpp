#include "TOOLPROJ/Export/Driver/CEXINSOFILT.h"

#include <new>

// Each message has a filter of its own, also one that comes while another is handled. So nothing is left to
// be freed when the module goes or memory is short.
int32_t DispatchToolCall() try {
    if (currentCall->message == kMsgUninstall || currentCall->message == kMsgPurgeMemory) return 0;
    CExInsoFilter filter;
    return filter.HandleMessage(*currentCall);
} catch (const std::bad_alloc&) {
    return -1;
}
