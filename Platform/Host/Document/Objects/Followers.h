// Links, texts and views follow what happens to documents and objects. They stand above, so each of them adds
// itself as the tables are built; who stands highest hears first.
#pragma once

#include "Platform/Host/Document/Objects/Model.h"

#include <span>

class Follower {
public:
    virtual void DocumentShown(DocumentRef) {} // it is the current one now; 0 for none
    virtual void DocumentChanged() {}          // the current one
    virtual void PagesResized(Document&) {}

    // Before an operation; what is recorded for undo now becomes a part of it.
    virtual void ObjectsWillChange(const std::vector<ObjectRef>&) {}

    virtual void LookChanged(const Object&) {} // it is drawn anew, or soon will be

    // While the frames of objects change, the answer is kept. An object is given when it gets another size.
    virtual std::shared_ptr<void> FramesWillChange(const Object*) { return nullptr; }

    // What is worth telling the owners of links, with the message for them. kSelection stands for what is
    // selected.
    virtual void ObjectReported(ObjectRef, uint32_t, const LinkMessageParams&) {}

    virtual bool ObjectInserted(const Object&) { return true; } // false when it can't be shown
    virtual void ObjectsCopied(const std::vector<ObjectPair>&) {}
    virtual void ObjectLeaves(const Object&, bool /*forGood*/) {} // its layer; undo may bring it back
    virtual void ObjectGone(Object&) {}                           // before it is deleted with its members
    virtual void ObjectFreed(Object&) {}                          // nobody is told any more
    virtual void ObjectGivesWay(ObjectRef) {}                     // to those that take its place
    virtual void ObjectSplit(ObjectRef, std::span<const ObjectRef> /*pieces*/) {}
    virtual void LayerGone(const Layer&) {} // before its objects are deleted

    // Paints an object otherwise than others; false for one that is like them.
    virtual bool TakePaint(ObjectRef, AttributeRef, bool /*forPen*/) { return false; }

    // Of a text, before its matrix: letters reach out of their lines, and lines may reach out of the frame.
    virtual FixedRect AreaOfLetters(const Object& text) { return LocalBounds(text); }

protected:
    ~Follower() = default;
};

void Follow(Follower& follower);
const std::vector<Follower*>& Followers();

template <class... Parameters, class... Arguments>
void TellFollowers(void (Follower::*event)(Parameters...), Arguments&&... arguments) {
    for (Follower* const follower : Followers()) (follower->*event)(arguments...);
}

void ReportChange(ObjectRef object, uint32_t message, const LinkMessageParams& params = {});
