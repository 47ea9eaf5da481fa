// Chains of frames: reading them, changing which frames they have, and mending them.
#pragma once

#include "TOOLPROJ/textkit/Chains/Frames.h"

namespace textkit {

// From the first frame to the overflow frame.
using Chain = std::vector<ObjectRef>;

// The neighbour that names the frame in turn; 0 for none.
ObjectRef NextOf(ObjectRef frame);
ObjectRef PreviousOf(ObjectRef frame);

// A plain text alone; a ring from any of its frames.
Chain ChainOf(ObjectRef frame);

// Lets flow texts follow each other in this order. No text moves.
void SetChainLinks(const Chain& chain);

// The object link that holds the frames of a chain, in place of those that they had.
void BuildFlowLink(const Chain& chain);

// Keeps the chains of some texts for undo, within an open change, and looks after the overflow frames that
// come and go meanwhile. Undo exchanges whole frames, so it restores every seam.
class ChainChange {
public:
    explicit ChainChange(const std::vector<ObjectRef>& texts);
    ChainChange(const ChainChange&) = delete;
    ChainChange& operator=(const ChainChange&) = delete;
    ~ChainChange();

    // A frame that joins one of the chains.
    void Add(ObjectRef frame);

    // An empty one that is in no chain yet; -1 without memory.
    ObjectRef NewOverflowFrame();
    void Retire(ObjectRef overflowFrame);

    struct Member {
        ObjectRef frame;
        LinkRef link; // frames with the same one belong together
        bool isMade, isRetired;
    };

private:
    std::vector<Member> members;
};

// An empty overflow frame, which lies nowhere; -1 without memory.
ObjectRef MakeOverflowFrame();

// Makes a plain text the one frame of a chain, as high as its object and `slack` points more.
Status FlowTextObject(ObjectRef text, int16_t slack, ChainChange& change);

// kMsgFlowTextObject
Status HandleFlowText(ObjectRef text, int16_t mode);

// The story of the first one's chain goes on in the second one's. False when nothing was linked.
bool LinkTwo(ObjectRef first, ObjectRef second);

// The frames after this one become a chain of their own, without text.
Status UnlinkAfter(ObjectRef frame);

// A new frame after the source. A rectangle that is too small takes the source's size.
Status CreateContinuationFrame(FixedRect bounds, ObjectRef source);

// Frames were deleted: their text goes on in the others.
void ChainObjectsShown(const LinkMessageParams& params);
void ReplaceFrame(ObjectRef former, ObjectRef frame);

// Mending chains that were read, copied or damaged. A chain ends where two frames don't name each other.
void RepairChainOf(ObjectRef frame);
void QueueChainRepair(ObjectRef frame);
void RebuildChains(int16_t fromLayer);

} // namespace textkit
