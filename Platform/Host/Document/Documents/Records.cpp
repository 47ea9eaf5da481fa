// What modules store in a document, and its properties.
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Ground/HostText.h"
#include "Platform/Host/Ground/Tools/Suites.h"

#include <algorithm>
#include <optional>

// Numbers are given out for the life of the document, so that one that is gone names no other.
static DocResource* FindRecord(DocResourceRef reference) {
    Document* document = CurrentDocument();
    if (!document) return nullptr;
    const auto found = document->resources.find(reference.value);
    return found == document->resources.end() ? nullptr : &found->second;
}

DocResourceRef GetDocResource(OwnerCode type, int32_t number) {
    if (const Document* document = CurrentDocument())
        for (const auto& [reference, record] : document->resources)
            if (record.type == type && record.number == number) return {reference};
    return {};
}

DocResourceRef NewDocResource(OwnerCode type, int32_t number) {
    Document* document = CurrentDocument();
    if (!document) return {};
    if (const DocResourceRef known = GetDocResource(type, number)) return known;
    const int32_t reference = ++document->latestResource;
    document->resources[reference] = {type, number, {}};
    return {reference};
}

void RemoveDocResource(DocResourceRef resource) {
    if (Document* document = CurrentDocument()) document->resources.erase(resource.value);
}

void* GetDocResourcePtr(DocResourceRef resource) {
    DocResource* record = FindRecord(resource);
    return record ? record->data.data() : nullptr;
}

int32_t GetDocResourceSize(DocResourceRef resource) {
    const DocResource* record = FindRecord(resource);
    return record ? int32_t(record->data.size()) : 0;
}

bool SetDocResourceSize(DocResourceRef resource, int32_t size) try {
    DocResource* record = FindRecord(resource);
    if (!record || size < 0) return false;
    record->data.resize(size_t(size));
    return true;
} catch (const std::bad_alloc&) {
    return false;
}

// A set's reference is its number; the sets are there in every document.
static Status OpenDocumentPropertySet(int32_t set, PropertySetRef* result) {
    *result = {CurrentDocument() && (set == 1 || set == 2) ? set : 0};
    return *result ? kNoError : kBadParameter;
}

static std::optional<std::string> FindProperty(PropertySetRef set, int32_t property) {
    const Document* document = CurrentDocument();
    if (!document) return {};
    const auto found = document->properties.find({set.value, property});
    return found == document->properties.end() ? std::nullopt : std::optional(ToHostText(found->second));
}

constexpr int32_t kNarrowText = 30;

static Status GetDocumentPropertyInfo(PropertySetRef set, int32_t property, int32_t* type, int32_t* size) {
    const std::optional<std::string> text = FindProperty(set, property);
    if (!text) return kBadParameter;
    *type = kNarrowText;
    *size = int32_t(text->size()) + 1;
    return kNoError;
}

static Status ReadDocumentPropertyString(PropertySetRef set, int32_t property, char* text, int32_t size) {
    const std::optional<std::string> found = FindProperty(set, property);
    if (!found || size < 1) return kBadParameter;
    GiveName(*found, text, size_t(size) - 1);
    return kNoError;
}

void BuildDocumentRecords(DocumentProcs& procs) {
    procs.GetDocResource = GetDocResource;
    procs.NewDocResource = NewDocResource;
    procs.RemoveDocResource = RemoveDocResource;
    procs.GetDocResourcePtr = GetDocResourcePtr;
    procs.GetDocResourceSize = GetDocResourceSize;
    procs.SetDocResourceSize = SetDocResourceSize;
}

void BuildDocumentProperties() {
    auto& suite = HostSuite<DocumentPropertiesSuite>("KTR ZV Document Properties Suite", 1);
    suite.OpenDocumentPropertySet = OpenDocumentPropertySet;
    suite.GetDocumentPropertyInfo = GetDocumentPropertyInfo;
    suite.ReadDocumentPropertyString = ReadDocumentPropertyString;
}
