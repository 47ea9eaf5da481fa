#include "TOOLPROJ/typesheet/Palette/StyleCommands.h"

#include "TOOLPROJ/typesheet/Attributes/Apply.h"
#include "TOOLPROJ/typesheet/Attributes/Gather.h"
#include "TOOLPROJ/typesheet/NamedChange.h"
#include "TOOLPROJ/typesheet/Palette/StyleDialogs.h"

namespace {
// The palette's record has what was typed and isn't applied yet, and for the rest what the selection had when
// it was gathered. Nobody types colours there: they are those that the selection has now, unless a style was
// chosen that brings its own.
TypeAttributes AttributesForStyle() {
    TypeAttributes attributes = GetCurrentTypeAttributes();
    const bool choosesStyle = attributes.styleChanged & kTypeSide && attributes.typeStyle;
    TypeAttributes selection;
    GatherTypeAttributes(selection, false);
    for (const auto colour :
         {&TypeAttributes::fill, &TypeAttributes::frameColor, &TypeAttributes::frameLineStyle})
        if (!choosesStyle || !(attributes.*colour)) attributes.*colour = selection.*colour;
    return attributes;
}

StyleOptions ProposedOptions(const std::string& entry, const TypeAttributes& attributes) {
    StyleOptions options;
    options.basedOnText = WithoutMark(entry);
    options.name = NameInEntry(options.basedOnText);
    options.createTypeStyle =
        attributes.showCharacterStyle || ClassifyStyleEntry(options.basedOnText) == kTypeSide;
    options.createParagraphStyle = !options.createTypeStyle;
    // A coloured style that is replaced keeps a colour, or all its texts would turn black.
    const TypeStyleRecord* const chosen = RecordOf(StyleFromEntry(options.basedOnText).type);
    const bool isColoured = chosen && chosen->flags & kNamedStyleSetsFill && attributes.fill;
    options.includeFill = attributes.frameColor || isColoured;
    options.includeFrame = bool(attributes.frameLineStyle);
    options.includeColors = options.includeFill || options.includeFrame;
    options.includeFontAttributes = attributes.styleValid & kTypeSide;
    options.includeTabs = attributes.tabsSet;
    return options;
}

// New styles are given to the selection at once.
void CreateAndApply(TypeAttributes attributes, const StyleOptions& options) {
    CreateStyles(attributes, options);
    if (const TypeStyleRef style = FindTypeStyleByName(options.name)) {
        attributes.typeStyle = style;
        attributes.styleChanged |= kTypeSide;
    }
    if (const ParagraphStyleRef style = FindParagraphStyleByName(options.name)) {
        attributes.paragraphStyle = style;
        attributes.styleChanged |= kParagraphSide;
    }
    StoreCurrentTypeAttributes(attributes);
    ApplyCurrentAttributes();
}

// A style of the name is replaced, and its texts follow, if it is of a kind that is wanted; else it gives
// way.
void SaveStyles(const TypeAttributes& attributes, StyleOptions options, StylePair existing) {
    StyleOptions replaced = options;
    replaced.createTypeStyle = options.createTypeStyle && existing.type;
    replaced.createParagraphStyle = options.createParagraphStyle && existing.paragraph;
    if (replaced.createTypeStyle || replaced.createParagraphStyle) {
        ReplaceStyles(attributes, replaced, existing.type, existing.paragraph);
        options.createTypeStyle = options.createTypeStyle && !existing.type;
        options.createParagraphStyle = options.createParagraphStyle && !existing.paragraph;
        if (!options.createTypeStyle && !options.createParagraphStyle) return;
    } else if (existing.type) {
        DeleteStyle(existing.type);
    } else if (existing.paragraph) {
        DeleteStyle(existing.paragraph);
    }
    if (options.typeBasedOn == existing.type) options.typeBasedOn = {};
    if (options.paragraphBasedOn == existing.paragraph) options.paragraphBasedOn = {};
    CreateAndApply(attributes, options);
}
} // namespace

std::optional<StyleOptions> CreateTypeStyle(const std::string& entry) {
    const TypeAttributes attributes = AttributesForStyle();
    const std::vector<uint8_t> tabs = typeModule.storedTabs;
    StyleOptions options = ProposedOptions(entry, attributes);
    const bool isConfirmed = RunCreateStyleDialog(options);
    typeModule.storedTabs = tabs;
    if (!isConfirmed) return {};

    const StylePair existing{FindTypeStyleByName(options.name), FindParagraphStyleByName(options.name)};
    MakeNamedChange(kTextUndoCreateStyle, [&] { SaveStyles(attributes, options, existing); });
    host->SendNotification(kNotifyTextStyleApplied, nullptr);
    host->RefreshAfterEdit();
    return options;
}

bool DeleteTypeStyle(std::string entry) {
    entry = WithoutMark(entry);
    if (!RunDeleteStyleDialog(entry)) return false;
    const StylePair styles = StyleFromEntry(entry);
    if (styles.type) MakeNamedChange(kTextUndoDeleteStyle, [&] { DeleteStyle(styles.type); });
    if (styles.paragraph) MakeNamedChange(kTextUndoDeleteStyle, [&] { DeleteStyle(styles.paragraph); });
    return true;
}
