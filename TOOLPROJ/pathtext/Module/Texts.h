// The numbers of the strings: the module's own, and the host's.
#pragma once

#include <cstdint>

namespace pathtext {

enum TextId : int32_t {
    kNoText = 0,
    kTextLayerLocked = 8111,
    kTextOK = 10004,

    // Each is followed by its redo text.
    kTextUndoPlace = 13649,
    kTextUndoClick = 13651,
    kTextUndoTyping = 13653,
    kTextUndoHandle = 13655,
    kTextUndoStyle = 13659,
    kTextUndoBind = 13661,
    kTextUndoShowPath = 13663,
    kTextUndoTangent = 13665,
    kTextUndoVertical = 13667,
    kTextUndoEndEditing = 13669,
    kTextUndoBeginEditing = 13671,
    kTextUndoReplace = 13673,
    kTextUndoCut = 19012,
    kTextUndoPaste = 19014,

    kTextHelp = 18001,
    kTextPaste = 19002,
    kTextHidePath = 19003,
    kTextShowPath = 19004,
    kTextBindAction = 19006,
    kTextBindCommand = 19007,
    kTextKindName = 19008,
    kTextLocked = 19009,
    kTextVertical = 19010,
    kTextTangent = 19011,
    kTextStatus = 19016,
    kTextTooLong = 19017,
    kTextUndoFlow = 19018, // and its redo text
};

} // namespace pathtext
