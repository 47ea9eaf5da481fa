// What the host keeps with a text object beside its data. Each text that is stored gets it anew.
#pragma once

#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Model.h"

struct TextContents : ObjectContents {
    // The text's data names these attributes, which are to stay as long as it does.
    explicit TextContents(std::vector<AttributeRef> attributes) : attributes(std::move(attributes)) {
        for (const AttributeRef attribute : this->attributes) RetainAttribute(attribute);
    }
    ~TextContents() override {
        for (const AttributeRef attribute : attributes) ReleaseAttribute(attribute);
    }
    std::unique_ptr<ObjectContents> Copy() const override {
        return std::make_unique<TextContents>(attributes);
    }

    const std::vector<AttributeRef> attributes;

    // The latest answer of AreaOfLetters, from the corner of a frame of this size.
    struct LetterArea {
        Fixed height, width;
        FixedRect area;
    };
    mutable std::optional<LetterArea> letters;
};
