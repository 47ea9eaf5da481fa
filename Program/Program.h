// The commands of the orvane program.
#pragma once

#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

// What went wrong, as one sentence for the user.
struct Failure : std::runtime_error {
    using runtime_error::runtime_error;
};

// The same after the user has been told, by an alert or by stopping the work himself.
struct ReportedFailure {};

struct Arguments {
    std::vector<std::string> words;
    std::vector<std::pair<std::string, std::string>> settings; // --set NAME=VALUE, in their order
};

struct Command {
    const char* name;
    const char* words; // as the help shows them
    const char* purpose;
    size_t fewest, most; // words
    void (*run)(const Arguments& arguments);
};

void Convert(const Arguments& arguments);
void Filter(const Arguments& arguments);
void MakeSheet(const Arguments& arguments);
void List(const Arguments& arguments);
void ShowSamples(const Arguments& arguments);

// The functions below tell the user by a Failure what is wrong.

// Whether a file can be written at all, so that long work isn't done for nothing.
void CheckTarget(const std::string& path);

// Reads a file into a new document, and writes the document.
void Open(const std::string& path);
void Save(const std::string& path, const Arguments& arguments = {});

// For work that doesn't ask the host whether to go on.
void StopIfAsked();
