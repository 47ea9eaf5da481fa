// What a PDF file is made of. An object lies in an array or dictionary, which owns it, or is registered in
// the object table and has a number by which others refer to it.
#pragma once

#include "TOOLPROJ/PDF/Objects/Names.h"
#include "TOOLPROJ/kits/exportfilter/Support/TextOutput.h"

#include <memory>
#include <variant>
#include <vector>

class CPdfObjectTable;

class CPdfObject {
public:
    CPdfObject() = default;
    CPdfObject(const CPdfObject&) = delete;
    virtual ~CPdfObject() = default;

    // False, with an error, for what can't be spelled; failures of the file are the output's to remember.
    virtual bool WriteBody(TextOutput& out) = 0;

    // Writes the objects that follow this one in the file.
    virtual bool AfterWrite(CPdfObjectTable&) { return true; }

    int32_t number = 0; // 0 while it isn't registered
};
using PdfObjectPointer = std::unique_ptr<CPdfObject>;

class CPdfNumber : public CPdfObject {
public:
    explicit CPdfNumber(std::variant<int64_t, float> value) : value(value) {}
    std::variant<int64_t, float> value;

    bool WriteBody(TextOutput& out) override;
};

class CPdfBoolean : public CPdfObject {
public:
    explicit CPdfBoolean(bool value) : value(value) {}
    bool value;

    bool WriteBody(TextOutput& out) override;
};

class CPdfName : public CPdfObject {
public:
    explicit CPdfName(NameId id) : id(id) {}
    NameId id;

    bool WriteBody(TextOutput& out) override;
};

class CPdfString : public CPdfObject {
public:
    explicit CPdfString(std::string_view narrow) : text(std::string(narrow)) {}
    explicit CPdfString(std::u16string_view wide) : text(std::u16string(wide)) {}
    void AppendText(std::string_view narrow) { std::get<std::string>(text) += narrow; }
    bool WriteBody(TextOutput& out) override;

private:
    std::variant<std::string, std::u16string> text;
};

// Holds the number alone, so the object may be gone once it is written.
class CPdfReference : public CPdfObject {
public:
    explicit CPdfReference(int32_t target) : target(target) {}
    int32_t target;

    bool WriteBody(TextOutput& out) override;
};

class CPdfArray : public CPdfObject {
public:
    void Append(PdfObjectPointer item) { items.push_back(std::move(item)); }
    void AppendName(NameId id) { Append(std::make_unique<CPdfName>(id)); }
    void AppendString(std::string_view text) { Append(std::make_unique<CPdfString>(text)); }
    void AppendInteger(int64_t value) { Append(std::make_unique<CPdfNumber>(value)); }
    void AppendReference(int32_t target) { Append(std::make_unique<CPdfReference>(target)); }

    size_t GetCount() const { return items.size(); }

    // Null when there is none, or it is of another type.
    template <class Type> Type* GetTypedItem(size_t index) const {
        return index < items.size() ? dynamic_cast<Type*>(items[index].get()) : nullptr;
    }
    bool WriteBody(TextOutput& out) override;

private:
    std::vector<PdfObjectPointer> items;
};

// Its entries are written in the order in which they came.
class CPdfDictionary : public CPdfObject {
public:
    // The first is for a key that isn't there yet, and takes no longer in a large dictionary.
    void AddEntry(NameId key, PdfObjectPointer value) { entries.push_back({key, std::move(value)}); }
    void SetObject(NameId key, PdfObjectPointer value);
    void Remove(NameId key);

    // Makes the value, and answers it.
    template <class Type, class... Arguments> Type& Set(NameId key, Arguments&&... arguments) {
        auto value = std::make_unique<Type>(std::forward<Arguments>(arguments)...);
        Type& made = *value;
        SetObject(key, std::move(value));
        return made;
    }
    void SetLong(NameId key, int64_t value) { Set<CPdfNumber>(key, value); }
    void SetNameId(NameId key, NameId id) { Set<CPdfName>(key, id); }
    void SetBoolean(NameId key, bool value) { Set<CPdfBoolean>(key, value); }
    void SetString(NameId key, std::string_view text) { Set<CPdfString>(key, text); }
    void SetReference(NameId key, const CPdfObject& target) { Set<CPdfReference>(key, target.number); }
    void SetIntegers(NameId key, std::initializer_list<int64_t> values);

    // Null when there is none, or it is of another type.
    CPdfObject* Find(NameId key) const;
    template <class Type> Type* GetTyped(NameId key) const { return dynamic_cast<Type*>(Find(key)); }

    // The array or dictionary under a key, made when it is first asked for.
    template <class Type> Type& Container(NameId key) {
        Type* const found = GetTyped<Type>(key);
        return found ? *found : Set<Type>(key);
    }

    bool WriteBody(TextOutput& out) override;

private:
    struct Entry {
        NameId key;
        PdfObjectPointer value;
    };
    std::vector<Entry> entries;
};
