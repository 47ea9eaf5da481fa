// The names that the writer knows from the start. A name's id is its place here; null is no name.
#pragma once

// clang-format off
inline constexpr const char* kPdfNames[] = {
    nullptr, "Annot", "Annots", "Ascent", "ASCII85Decode", "ASCIIHexDecode", "Author", "AvgWidth",
    "BaseEncoding", "BaseFont", "BBox", "BitsPerComponent", "BlaskIs1", "Border", "CapHeight", "Catalog",
    "CCITTFaxDecode", "CharProcs", "Colors", "ColorSpace", "Columns", "Contents", "Count", "CreationDate",
    "Creator", "CropBox", "DamagedRowsBeforeError", "DCTDecode", "Decode", "DecodeParams", "Descent",
    "Dest", "DeviceCMYK", "DeviceGray", "DeviceRGB", "Differences", "EarlyChange", "EncodedByteAlign",
    "Encoding", "EndOfBlock", "EndOfLine", "Filter", "First", "FirstChar", "Flags", "FIT", "FITH", "FITR",
    "FITV", "Font", "FontBBox", "FontDescriptor", "FontFile", "FontMatrix", "FontName", "Form",
    "FormType", "Height", "Image", "ImageB", "ImageC", "ImageD", "ImageMask", "Info", "Interpolate",
    "ItalicAngle", nullptr, "Kids", "Last", "LastChar", "Leading", "Length", "Length1", "Length2",
    "Length3", "Link", "LZWDecode", "MacExpertEncoding", "MacRomanEncoding", "Matrix", "MaxWidth",
    "MediaBox", "MissingWidth", "MMType1", "Name", "Next", "Open", "Outlines", "Page", "PageMode",
    "Pages", "Parent", "PDF", "PDFDocEncoding", "Predictor", "Prev", "ProcSet", "Producer", "Rect",
    "Resources", "Root", "Rotate", "Rows", "RunLengthDecode", "Size", "StandardEncoding", "StemH",
    "StemV", "Subtype", "Text", "Thumb", "Title", "TrueType", "Type", "Type1", "Type3", "UseNone",
    "UseOutlines", "UseThumbs", "Width", "Widths", "WinAnsiEncoding", "XHeight", "XObject", "XUID", "XYZ",
    "DefaultGray", "DefaultRGB", "CalGray", "CalRGB", "Lab", "Indexed", "Pattern", "Separation",
    "Visible", "Editable", "Printed", "Dimmed", "Layer", "IsMaster", "HasGrid", "HasGuide", "HasColor",
    "Password", "DocumentSetup", "RulerOrigin", "Mode", "Left", "Right", "Single", "MacIndexEncoding",
    "UserEncoding", "UnicodeEncoding", "FontFile2", "FontFile3", "Type0", "CIDFontType0", "CIDFontType2",
    "Identity-H", "Identity-V", "83pv-RKSJ-H", "90msp-RKSJ-H", "83pv-RKSJ-V", "90msp-RKSJ-V", "Add-RKSJ-H",
    "Add-RKSJ-V", "Ext-RKSJ-H", "Ext-RKSJ-V", "Hojo-EUC-H", "Hojo-EUC-V", "DescendantFonts", "Registry",
    "Ordering", "Supplement", "CIDSystemInfo", "Panose", "DW", "W2", "DW2", "Style", "", "FlateDecode",
    "Keywords", "Subject", "ModDate",
};
// clang-format on
