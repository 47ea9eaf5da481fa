// The Curve Flow suite.
#include "Core/API/CurveFlowSuite.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/pathtext/Chains/Chain.h"
#include "TOOLPROJ/pathtext/Editing/Editor.h"
#include "TOOLPROJ/pathtext/Editing/Spelling.h"
#include "TOOLPROJ/pathtext/Objects/PathLink.h"

namespace pathtext {

namespace {
ObjectRef CopyOf(ObjectRef original, std::span<const ObjectPair> pairs) {
    const auto found = std::ranges::find(pairs, original, &ObjectPair::original);
    return found == pairs.end() ? kNoObject : found->copy;
}

int16_t GetCurveFlowInfo(ObjectRef object, CurveFlowInfo* info) {
    if (!IsPathText(object) || !TextOf(object).Is(kCurveChainMember)) return 0;
    const auto orZero = [](ObjectRef member) { return member == kNoObject ? ObjectRef{} : member; };
    *info = {0, orZero(PreviousChainObject(object)), orZero(NextChainObject(object)), {}, object};
    return 1;
}

int32_t RemoveCurveFlowMember(const LinkMessageParams* removal) {
    if (hostGlobals->internalChangeFlag || removal->isPresent || IsUndoRunning()) return 0;
    const CurveChange change;
    for (const ObjectRef member : FlowChainRecordOf(removal->link)) {
        const Members before = FlowChainOf(member);
        if (before.size() <= 2 || member == before.back() || Pages().GetObjectLayer(member)) continue;
        RecordChainStateUndo(member);
        if (!MoveTailToNext(0, member, NextChainObject(member))) continue;
        Members after = before;
        std::erase(after, member);
        Rechain({before}, {after});
    }
    return 0;
}

int32_t RepairCurveFlow(ObjectRef object, int16_t repair, ObjectRef, int32_t) {
    const QuietChange quiet;
    if (repair ? IsPathText(object) : !FlowChainOf(object).empty()) RepairChain(object);
    return 0;
}

int32_t CopyCurveFlowChain(ObjectRef source, ObjectRef copy, const ObjectPair* pairs, int32_t count) {
    const Members chain = FlowChainOf(source);
    if (chain.size() < 2 || !IsPathText(copy) || FindChainLink(copy) != kNoLink) return 0;
    const QuietChange quiet;
    const std::span known(pairs, size_t(count));
    Members copies;
    for (const ObjectRef member : chain) copies.push_back(CopyOf(member, known));
    // What fits nowhere comes along with the last member that is seen.
    if (copies.back() == kNoObject && copies[copies.size() - 2] != kNoObject)
        copies.back() = host->DuplicateObject(chain.back());
    std::erase(copies, kNoObject);
    if (copies.size() == 1 && IsOverflowObject(copy)) return 0;
    Rechain({}, {copies});
    RepairChain(copy);
    return copies.size() > 1 && FindChainLink(copy) == kNoLink ? -1 : 0;
}

int32_t RemapCurveFlowChain(const ObjectLinkReadParams* read) {
    const QuietChange quiet;
    Members members;
    for (const ObjectRef stored : FlowChainRecordOf(read->link))
        if (const ObjectRef member = CopyOf(stored, {read->pairs, size_t(read->pairCount)});
            IsPathText(member) && FindChainLink(member) == read->link && !std::ranges::count(members, member))
            members.push_back(member);
    host->RemoveObjectLink(read->link);
    Rechain({}, {members});
    if (!members.empty()) RepairChain(members.front());
    return 0;
}

int16_t IsCurveFlowObject(ObjectRef* object) {
    if (!IsPathText(*object)) return 0;
    *object = MembersWith(*object).front();
    return 1;
}

int32_t ContinueCurveFlow(ObjectRef object, ObjectRef other) {
    if (!IsPathText(object) || !IsPathText(other) || object == other) return -1;
    const CurveChange change;
    RecordChainStateUndo(object);
    RecordChainStateUndo(other);
    if (FlowChainOf(object).empty() && !OverflowAt(TextOf(object).Length(), object)) return -1;
    for (const ObjectRef member : FlowChainOf(object)) QueueRelayout(member);
    return JoinFlowChain(FlowChainOf(object).back(), other) ? 0 : -1;
}

int32_t SplitCurveFlow(ObjectRef object) {
    if (PreviousChainObject(object) == kNoObject || IsOverflowObject(object)) return 0;
    const ObjectRef overflow = NewOverflowObject(object);
    if (overflow == kNoObject) return 0;
    const CurveChange change;
    RecordChainStateUndo(object);
    const Members chain = FlowChainOf(object);
    const auto cut = std::ranges::find(chain, object);
    Members front(chain.begin(), cut);
    front.push_back(overflow);
    Rechain({chain}, {front, {cut, chain.end()}});
    return 0;
}

int32_t GetCurveTextWord(ObjectRef object, char* word, int32_t* start, ShortPoint viewPoint) {
    FollowUndo();
    const int32_t index =
        IsPathText(object) ? CharacterAtPoint(object, host->ViewToDocumentPoint(viewPoint)) : -1;
    if (index < 0) return 0;
    const Word found = GatherWord(object, index, true);
    *start = found.start;
    return int32_t(found.bytes.copy(word, found.bytes.size()));
}

int32_t ReplaceCurveText(ObjectRef object, const char* bytes, int32_t position, int32_t length) {
    const OnExit show(DrawEditHighlight);
    const CurveChange change(kTextUndoReplace);
    if (!object) object = ToolState().editedObject;
    if (position == -1 && IsEdited(object)) {
        const auto [first, end] = OwnSelection();
        if (first == end) return kBadParameter;
        position = first;
        length = end - first;
    }
    if (!IsPathText(object) || position < 0 || position > TextOf(object).Length()) return kBadParameter;
    IsEdited(object) ? RecordEditStateUndo() : RecordChainStateUndo(object);
    return ReplaceTextRange(object, position, Sum(position, std::max(length, 0)), bytes ? bytes : "");
}

int32_t SelectCurveText(ObjectRef object, int32_t start, int32_t length) {
    const OnExit show(DrawEditHighlight);
    const CurveChange change(kTextUndoBeginEditing);
    if (!IsEdited(object)) {
        if (!IsPathText(object) || host->IsObjectEditLocked(object)) return 0;
        FinishCurveTextEditing();
        if (!BeginCurveTextEditing(object)) return 0;
        RecordEditBegin();
    }
    PlaceCaret(start);
    ExtendSelectionTo(Sum(start, length));
    return 0;
}

constexpr CurveFlowSuite kSuite{GetCurveFlowInfo,    RemoveCurveFlowMember, CopyCurveFlowChain,
                                RemapCurveFlowChain, IsCurveFlowObject,     ContinueCurveFlow,
                                SplitCurveFlow,      RepairCurveFlow,       GetCurveTextWord,
                                ReplaceCurveText,    SelectCurveText};

void Replace(const CurveFlowSuite& suite) {
    host->ReplaceSuite(kToolCodePathtext, CurveFlowSuite::kName, CurveFlowSuite::kVersion, &suite,
                       sizeof suite);
}
} // namespace

void AddCurveFlowSuite() {
    host->AddSuite(kToolCodePathtext, CurveFlowSuite::kName, CurveFlowSuite::kVersion, &kSuite,
                   sizeof kSuite);
}

void ClearCurveFlowSuite() {
    Replace({});
}

void RestoreCurveFlowSuite() {
    Replace(kSuite);
}

} // namespace pathtext
