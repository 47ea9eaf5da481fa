// How the import that runs is going: its status, its message and its progress display.
#pragma once

#include "TOOLPROJ/IMPORT/Texts.h"

// One of kFileDone, kFileNotRecognised, kFileCanceled and kFileFailed.
int32_t GetImportStatus();
void SetImportStatus(int32_t status);

// Takes the place of the message that the filter's result stands for. Null changes nothing.
void SetImportFailureText(const char* text);

// Both of the above; a cancelled import stays cancelled.
void FailImport(const char* text);

// Before each run of a filter.
void ResetImportOutcome();

TextId FilterResultToMessage(int32_t filterResult);

// Takes a filter's result into the status, which it answers, and writes the message for it.
int32_t ConcludeImport(int32_t filterResult, char (&message)[512]);

// Text of PDF files gets no outline.
extern bool importingPdf;

enum ProgressMode { kProgressBegin, kProgressUpdate, kProgressCheckCancel, kProgressEnd };

// For kProgressCheckCancel the answer is whether the user wants to stop.
bool ReportImportProgress(ProgressMode mode, int16_t position, int16_t end);
