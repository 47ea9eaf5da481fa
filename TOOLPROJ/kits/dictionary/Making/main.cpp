// make-dictionaries WORD-LIST MAIN-DICTIONARY USER-DICTIONARY
#include "TOOLPROJ/kits/dictionary/Making/Making.h"

#include <fstream>
#include <iostream>

static bool Write(const char* path, const std::string& bytes) {
    if (std::ofstream(path, std::ios::binary) << bytes << std::flush) return true;
    std::cerr << "The file " << path << " can't be written.\n";
    return false;
}

int main(int count, char** arguments) {
    const std::vector<std::string> words = ReadWordList(count == 4 ? arguments[1] : "");
    if (words.empty()) {
        std::cerr << "It is: make-dictionaries WORD-LIST MAIN-DICTIONARY USER-DICTIONARY\n";
        return 1;
    }
    return !(Write(arguments[2], MakeMainDictionary(words)) &&
             Write(arguments[3], MakeEmptyUserDictionary()));
}
