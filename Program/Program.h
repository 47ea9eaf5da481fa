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

// Reads a file into a new document, and writes the document; both tell the user what is wrong by a Failure.
void Open(const std::string& path);
void Save(const std::string& path, const Arguments& arguments = {});
