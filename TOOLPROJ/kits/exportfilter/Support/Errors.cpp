#include "TOOLPROJ/kits/exportfilter/Support/Errors.h"

#include "Core/API/Export.h"
#include "TOOLPROJ/kits/exportfilter/Support/Messages.h"

namespace {
constexpr int32_t kMostErrors = 8;

// Without memory of its own: it also tells that there is none left.
struct Error {
    int32_t code;
    char detail[256];
};
Error errors[kMostErrors];
int32_t count = 0;
} // namespace

bool PushError(int32_t code, std::string_view detail) {
    if (count == kMostErrors) return false;
    Error& error = errors[count++];
    error.code = code;
    error.detail[detail.copy(error.detail, sizeof error.detail - 1)] = 0;
    return false;
}

int32_t GetError(int32_t number, std::string* detail) {
    const bool exists = number >= 1 && number <= count;
    if (detail) *detail = exists ? errors[number - 1].detail : "";
    return exists ? errors[number - 1].code : 0;
}

int32_t GetLatestError() {
    return GetError(count);
}

int32_t ErrorCount() {
    return count;
}

void ClearErrors() {
    count = 0;
}

void ShowErrorAlert(int32_t number) {
    std::string detail;
    const int32_t code = GetError(number, &detail);
    if (!code) return;
    std::string text = MessageText(code, "Unknown Error");
    if (!detail.empty())
        text = text.find("%s") != std::string::npos ? FormatMessage(text, detail) : text + "\n\n" + detail;
    ShowMessageBox(text);
}

void FinishWithErrorReport(int32_t& result, char* message) {
    if (GetError(1) != kErrorCanceled) ShowErrorAlert(1);
    result = count > 0 ? kFileDone : kFileNotFinished;
    message[0] = 0;
}
