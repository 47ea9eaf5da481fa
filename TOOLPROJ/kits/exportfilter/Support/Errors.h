// What goes wrong during a message is collected on a stack; the user is told of the first error at its end.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

constexpr int32_t kErrorNotSupported = 1, kErrorUnexpectedState = 2, kErrorCanceled = 3;
constexpr int32_t kErrorFileNotOpen = 257, kErrorCannotOpen = 258, kErrorCannotRead = 259,
                  kErrorFilePosition = 260, kErrorEndOfFile = 261, kErrorCannotWrite = 262,
                  kErrorFileExists = 263;
constexpr int32_t kErrorNoMemory = 512, kErrorNoSuite = 768;

// Only the first eight errors are kept, each with 255 characters of its detail. Answers false, so that
// an operation that fails can end with it.
bool PushError(int32_t code, std::string_view detail = {});

// Counted from 1; 0 when there is no such error.
int32_t GetError(int32_t number, std::string* detail = nullptr);
int32_t GetLatestError();
int32_t ErrorCount();
void ClearErrors();

void ShowErrorAlert(int32_t number);

// Ends a request that failed. The result becomes 0 when the user knows why, since the host would tell of the
// failure once more, else kFileNotFinished.
void FinishWithErrorReport(int32_t& result, char* message);
