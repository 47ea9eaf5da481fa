// An engine on the bytes of a main dictionary.
#pragma once

#include "TOOLPROJ/kits/dictionary/Engine.h"

#include <cstring>
#include <memory>

// Null when the header is refused.
inline std::unique_ptr<DictionaryEngine> EngineOn(const std::string& file,
                                                  const MainDictionary::DamageReporter& report = nullptr) {
    DictionaryHeader header;
    if (file.size() < sizeof header) return nullptr;
    std::memcpy(&header, file.data(), sizeof header);
    if (!MainDictionary::FitsFile(header, int64_t(file.size()))) return nullptr;
    const auto read = [file](int64_t offset, size_t count, void* bytes) {
        return file.copy(static_cast<char*>(bytes), count, size_t(offset)) == count;
    };
    auto engine = std::make_unique<DictionaryEngine>(header, read, report);
    engine->main.ReadBlockIndex();
    return engine;
}
