// Takes the data for a main dictionary, and its end for a user area and for words too.
#include "TOOLPROJ/kits/dictionary/Testing/InMemory.h"

#include <algorithm>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t length) {
    const std::string file(reinterpret_cast<const char*>(data), length);
    const auto engine = EngineOn(file);
    if (!engine) return 0;
    if (length % 2) engine->main.LoadMainWordArea();
    const std::string end = file.substr(length - 40);
    engine->userArea.Unpack(end);
    for (const std::string& word : {std::string("aab"), std::string("Teh-zebra's."), end, end.substr(34)}) {
        engine->SuggestSpellings(word);
        engine->AddUserWordAs(word, kClassUser);
        engine->userArea.Packed();
        engine->RemoveUserWord(word);
    }
    return 0;
}
