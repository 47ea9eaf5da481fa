// The module's rows of the message table. An item of the dialog has the text of its number in the group.
#pragma once

#include "TOOLPROJ/kits/exportfilter/Support/Messages.h"

constexpr int32_t kTextGroup = 0x20000;
constexpr int32_t kAskConvertPageNames = 0x21001, kAskNonAsciiFileName = 0x21002,
                  kNoticeLinkLeftOut = 0x21003, kNoticeUnderTexts = 0x21004, kAskReplaceFiles = 0x21005,
                  kNoticeNoMainFile = 0x21006;
constexpr int32_t kErrorPageNotConverted = 0x10038;

constexpr MessageRow kHtmlMessages[] = {
    {0x6009, "Default"},
    {0x6101, "Save this setting as default"},
    {kErrorPageNotConverted, "The page cannot be converted"},
    {kAskConvertPageNames,
     "Some pages of your multi-page document\nuse non-ascii character(s) in their name.\nAll such names "
     "should "
     "be converted to make\nthem accessible for older Internet browsers.\n\nDo you want the names to be "
     "converted?"},
    {kAskNonAsciiFileName, "You have used some non-ascii character(s)\nin the file name. Such file might not "
                           "be\naccessible from some Internet browsers.\n\nDo you want to continue?"},
    {kNoticeLinkLeftOut, "The link \"%s\" was left out, since it may run a script where the page is read."},
    {kNoticeUnderTexts, "A table can't show what lies under a text, so that was left out. It shows with "
                        "\"Render text\" set to \"Automatically\", and in the CSS2 layout."},
    {kNoticeNoMainFile,
     "There is no \"%s\", since it would be the navigation file. The first page is \"%s\"."},
    {kAskReplaceFiles, "Files already exist! Replace them?\r\r%s\rand %d more"},
    {0x24001, "HTML Options"},
    {0x25002, "Main options"},
    {0x24003, "Create new folder"},
    {0x24004, "Put images in subfolder"},
    {0x24005, "Separate pages"},
    {0x24006, "Generate navigation file"},
    {0x25007, "Text options"},
    {0x24008, "Render text:"},
    {0x24009, "Automatically"},
    {0x2400A, "Always"},
    {0x2400B, "Never"},
    {0x2500C, "Image options"},
    {0x2400D, "Image format:"},
    {0x2400E, "Automatic"},
    {0x2400F, "JPEG"},
    {0x24010, "GIF"},
    {0x24011, "JPEG quality:"},
    {0x24012, "Best"},
    {0x24013, "Fine"},
    {0x24014, "Good"},
    {0x24015, "Draft"},
    {0x24016, "Anti-aliasing:"},
    {0x24017, "Finest"},
    {0x24018, "Fine"},
    {0x24019, "Medium"},
    {0x2401A, "Coarse"},
    {0x2401B, "None"},
    {0x2401C, "Use external style sheet"},
    {0x2401D, "HTML 4 with CSS2 Layout"},
    {0x2401E, "HTML 4 with Table Layout"},
};
