#include "TOOLPROJ/kits/values/TypedValue.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Modules.h"

#include <algorithm>
#include <cstring>

CStringValue::CStringValue(const char* newText, int32_t kind)
    : CTypedValue(kind, kind == kUrlKind ? kUrlValueSignature : kStringValueSignature) {
    if (newText) WithMemory([&] { text.assign(newText, newText + std::strlen(newText) + 1); });
}

Status CStringValue::AssignStringValue(const CStringValue& other) {
    return WithMemory([&] { text = std::vector<char>(other.text); });
}

Status CStringValue::AppendStringValue(const CStringValue& other) {
    return WithMemory([&] {
        std::vector<char> both(text.begin(), text.empty() ? text.end() : text.end() - 1);
        both.insert(both.end(), other.text.begin(), other.text.end());
        if (other.text.empty() && !text.empty()) both.push_back(0);
        text.swap(both);
    });
}

bool CStringValue::CompareStringValues(const CTypedValue& other) const {
    if (other.GetValueKind() != kStringKind && other.GetValueKind() != kUrlKind) return false;
    return text == static_cast<const CStringValue&>(other).text;
}

Status CStringValue::Write(StreamRef stream) const {
    for (const int32_t word : {int32_t(GetSignature()), GetValueKind(), GetValueLength()})
        if (const Status status = host->WriteStreamLong(stream, word)) return status;
    return text.empty() ? Status(kNoError)
                        : host->WriteStreamBytes(stream, text.data(), uint32_t(text.size()));
}

Status CStringValue::Read(StreamRef stream, uint32_t signature) {
    if (signature != GetSignature()) return kNoError;
    int32_t length;
    if (const Status status = host->ReadStreamLong(stream, &length)) return status;
    if (length < 0) return kBadParameter;
    std::vector<char> bytes;
    // In parts, so that a damaged length fails at the stream's end and not for want of memory.
    for (int32_t left = length; left > 0;) {
        const int32_t part = std::min(left, 65536);
        if (WithMemory([&] { bytes.resize(bytes.size() + size_t(part)); }) != kNoError) return kOutOfMemory;
        if (const Status status = host->ReadStreamBytes(stream, &*(bytes.end() - part), uint32_t(part)))
            return status;
        left -= part;
    }
    if (!bytes.empty()) bytes.back() = 0;
    text.swap(bytes);
    return kNoError;
}

Status CDataValue::LoadFromResource(HINSTANCE instance, const char* name, const char* type) {
    if (!instance || !name || !type) return kNoError;
    const HRSRC resource = FindResourceA(instance, name, type);
    if (!resource) return kNoError;
    const auto* bytes = static_cast<const uint8_t*>(LockResource(LoadResource(instance, resource)));
    if (!bytes) return kNoError;
    return WithMemory(
        [&] { data = std::vector<uint8_t>(bytes, bytes + SizeofResource(instance, resource)); });
}

Status CResourceValue::ParseResourcePairs() {
    const size_t words = data.size() / 2;
    if (data.empty()) return kNoError;
    if (words % 2) return kBadPairs;
    return WithMemory([&] {
        std::vector<int32_t> parsed;
        for (size_t i = 0; i < words; i += 2) {
            uint16_t pair[2];
            std::memcpy(pair, &data[i * 2], sizeof pair);
            parsed.push_back(int32_t(uint32_t(pair[0]) << 16 | pair[1]));
        }
        pairs.swap(parsed);
    });
}

int32_t CResourceValue::GetResourcePair(int32_t index) const {
    return index >= 0 && size_t(index) < pairs.size() ? pairs[size_t(index)] : 0;
}
