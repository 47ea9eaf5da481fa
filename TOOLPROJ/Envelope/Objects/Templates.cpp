#include "TOOLPROJ/Envelope/Objects/Templates.h"

#include <cstring>

namespace envelope {

namespace {

// The templates lie between these records.
constexpr int32_t kCountRecord = 0, kWindowRecord = 1000, kSettingsRecord = 1001;

// The outline follows as a PointList.
struct EnvelopeTemplate {
    EnvelopeStyle style;
    Grid grid;
    int32_t count;
    FixedRect outlineBounds;
};
static_assert(sizeof(EnvelopeTemplate) == 32);

std::vector<uint8_t> FetchPrefRecord(int32_t number) {
    const PrefResourceRef entry = host->GetPrefResource(kToolCodeEnvelope, number);
    const auto* const bytes = entry ? static_cast<const uint8_t*>(host->GetPrefResourcePtr(entry)) : nullptr;
    return bytes ? std::vector(bytes, bytes + host->GetPrefResourceSize(entry)) : std::vector<uint8_t>();
}

// Leaves the value alone when the record is too short.
template <class T> bool ReadFront(const std::vector<uint8_t>& record, T& value) {
    if (record.size() >= sizeof value) std::memcpy(&value, record.data(), sizeof value);
    return record.size() >= sizeof value;
}

bool StorePrefRecord(int32_t number, const void* data, size_t size) {
    PrefResourceRef entry = host->GetPrefResource(kToolCodeEnvelope, number);
    if (!entry) entry = host->NewPrefResource(kToolCodeEnvelope, number);
    if (!entry) return false;
    if (host->SetPrefResourceSize(entry, int32_t(size)) != kNoError) {
        host->RemovePrefResource(entry);
        return false;
    }
    host->MoveBytes(data, host->GetPrefResourcePtr(entry), int64_t(size));
    return true;
}

void SetTemplateCount(int32_t count) {
    const auto stored = int16_t(count);
    StorePrefRecord(kCountRecord, &stored, sizeof stored);
}

void DeleteTemplate(int32_t number) {
    const int32_t count = CountTemplates();
    for (; number < count; ++number) {
        const std::vector<uint8_t> next = FetchPrefRecord(number + 1);
        StorePrefRecord(number, next.data(), next.size());
    }
    if (const PrefResourceRef last = host->GetPrefResource(kToolCodeEnvelope, count))
        host->RemovePrefResource(last);
    SetTemplateCount(count - 1);
}

} // namespace

int16_t CountTemplates() {
    int16_t count = 0;
    ReadFront(FetchPrefRecord(kCountRecord), count);
    return std::clamp<int16_t>(count, 0, kWindowRecord - 1);
}

std::optional<Envelope> FetchTemplate(int32_t number) {
    if (number < 1 || number > CountTemplates()) return {};
    const std::vector<uint8_t> record = FetchPrefRecord(number);
    EnvelopeTemplate header;
    if (!ReadFront(record, header) || !HasPointsFor(header.grid, header.count) ||
        record.size() != sizeof header + PointListSize(header.count))
        return {};
    return Envelope{header.style, header.grid, header.outlineBounds,
                    {},           {},          ReadPointList(&record[sizeof header], header.count)};
}

bool AcquireTemplate() {
    if (host->CountMembers(kSelection) != 1) return Refuse(kTextSelectEnveloped);
    const std::optional<Envelope> envelope = EnvelopeOf(host->GetMember(kSelection, 0));
    if (!envelope) return Refuse(kTextCannotRetrieve);
    const EnvelopeTemplate header{envelope->style, envelope->grid, int32_t(envelope->outline.size()),
                                  envelope->outlineBounds};
    std::vector<uint8_t> record(sizeof header);
    std::memcpy(record.data(), &header, sizeof header);
    AppendPointList(record, envelope->outline);
    const int32_t number = CountTemplates() + 1;
    if (number == kWindowRecord || !StorePrefRecord(number, record.data(), record.size()))
        return Refuse(kTextCannotAdd);
    SetTemplateCount(number);
    return true;
}

bool RemoveTemplate(int32_t number) {
    if (CountTemplates() < 1) return Refuse(kTextNoTemplates);
    if (number < 1 || number > CountTemplates()) return Refuse(kTextInvalidTemplate);
    DeleteTemplate(number);
    return true;
}

void LoadSettings() {
    EnvelopeSettings& settings = moduleData.settings = {};
    ReadFront(FetchPrefRecord(kSettingsRecord), settings);
    if (settings.style < kStyleTemplate || settings.style > kStyleBezier) settings = {};
}

void StoreSettings() {
    StorePrefRecord(kSettingsRecord, &moduleData.settings, sizeof(EnvelopeSettings));
}

} // namespace envelope
