#include "TOOLPROJ/pathtext/Chains/Chain.h"

#include "TOOLPROJ/pathtext/Objects/Making.h"
#include "TOOLPROJ/pathtext/Objects/PathLink.h"

namespace pathtext {

namespace {
constexpr OwnerCode kChainOwner = FourCC("TEXT");
constexpr uint32_t kChainLinkFlags = 0x6400108;
constexpr int16_t kChainKey = 6;

// The data of a chain's link; stored in documents.
struct FlowChainRecord {
    uint8_t byteOrder; // kNativeOrder, or else it must be swapped
    uint8_t version;
    int16_t one;
    int32_t count;
    int32_t reserved[2];
    ObjectRef members[];
};
constexpr uint8_t kNativeOrder = 2, kChainVersion = 60;
constexpr size_t kSpareBytes = 8;

void ConvertChainItem(FlowChainRecord& record, int32_t room) {
    if (std::exchange(record.byteOrder, kNativeOrder) == kNativeOrder) return;
    host->SwapShortBytes(&record.one);
    host->SwapLongBytes(&record.count);
    for (int32_t i = 0; i < std::min(record.count, room); ++i) host->SwapLongBytes(&record.members[i]);
}

ObjectRef Neighbour(ObjectRef object, ptrdiff_t step) {
    const Members members = MembersWith(object);
    const auto index = size_t(std::ranges::find(members, object) - members.begin() + step);
    return index < members.size() ? members[index] : kNoObject;
}

// Two texts that become one keep the last word of the first and the first one of the second apart. Japanese
// needs no space for that.
bool PartWords(const Members& first, const Members& second) {
    const auto hasText = [](ObjectRef member) { return TextOf(member).Length() > 0; };
    const auto last = std::ranges::find_if(first.rbegin(), first.rend(), hasText);
    const auto next = std::ranges::find_if(second, hasText);
    if (last == first.rend() || next == second.end()) return true;
    const CurveText before = TextOf(*last), behind = TextOf(*next);
    const auto endsWord = [](const CurveCharacter& character) {
        return character.count == 2 || character.txt == ' ' || character.txt == kReturn;
    };
    if (endsWord(before[before.Length() - 1]) || endsWord(behind[0])) return true;
    return InsertRunText(behind, 0, 0, " ", GetCurveStyleElement(*behind, behind[0].styleIndex)) >= 0;
}

void SetMemberFlag(const std::vector<Members>& chains, bool isMember) {
    for (const Members& members : chains)
        for (const ObjectRef member : members) {
            if (!IsPathText(member)) continue;
            uint32_t& flags = TextOf(member)->curveFlags;
            RedrawObject(member);
            flags = isMember ? flags | kCurveChainMember : flags & ~kCurveChainMember;
            if (isMember) TextOf(member)->ownerObject = member;
        }
}
} // namespace

LinkRef FindChainLink(ObjectRef object) {
    return host->FindObjectLink(object, kChainOwner, kChainKey);
}

void NewChainLink(const Members& members) {
    const size_t size = sizeof(FlowChainRecord) + members.size() * sizeof(ObjectRef) + kSpareBytes;
    const OwnedBlock<FlowChainRecord> record(host->AllocateBlock(int64_t(size), kMovableZeroed));
    if (!record) return;
    record->byteOrder = kNativeOrder;
    record->version = kChainVersion;
    record->one = 1;
    record->count = int32_t(members.size());
    std::ranges::copy(members, record->members);
    host->NewObjectLink(record->count, members.data(), kChainOwner, kChainLinkFlags, record.Get(), kChainKey);
}

Members FlowChainRecordOf(LinkRef link) {
    const int32_t rest = host->GetObjectLinkDataSize(link) - int32_t(sizeof(FlowChainRecord));
    if (rest < 0) return {};
    auto& record = *static_cast<FlowChainRecord*>(host->GetObjectLinkData(link));
    const int32_t room = rest / int32_t(sizeof(ObjectRef));
    ConvertChainItem(record, room);
    return {record.members, record.members + std::clamp(record.count, 0, room)};
}

Members FlowChainOf(ObjectRef object) {
    const LinkRef link = FindChainLink(object);
    Members members;
    for (const ObjectRef member : FlowChainRecordOf(link))
        if (IsPathText(member) && FindChainLink(member) == link && !std::ranges::count(members, member))
            members.push_back(member);
    return std::ranges::count(members, object) ? members : Members();
}

Members MembersWith(ObjectRef object) {
    const Members members = FlowChainOf(object);
    return members.empty() ? Members{object} : members;
}

void Rechain(std::vector<Members> before, std::vector<Members> after) {
    std::erase_if(before, [](const Members& members) { return members.empty(); });
    std::erase_if(after, [](const Members& members) { return members.size() < 2; });
    SetMemberFlag(before, false);
    SetMemberFlag(after, true);
    Relink(LinkKind::kChain, before, after);
}

bool IsOverflowObject(ObjectRef object) {
    return IsPathText(object) && TextOf(object).Is(kCurveOverflow);
}

ObjectRef PreviousChainObject(ObjectRef object) {
    return Neighbour(object, -1);
}

ObjectRef NextChainObject(ObjectRef object) {
    return Neighbour(object, 1);
}

ObjectRef NextMemberWithText(ObjectRef object) {
    const int32_t end = TextOf(object).Length();
    const std::vector<ChainRange> next = RangesOfChain(object, end, end + 1);
    return next.empty() ? kNoObject : next.front().object;
}

ObjectRef NewOverflowObject(ObjectRef source) {
    OwnedCurveText record = NewCurveText();
    if (!record) return kNoObject;
    record->curveFlags = kCurveChainMember | kCurveOverflow;
    OwnedObject object(CreateCurveTextObject(record));
    if (!object) return kNoObject;
    SetAside(object.Get());
    const ObjectRef path = DuplicatePathFor(PathOf(source), object.Get());
    if (path == kNoObject) return kNoObject;
    NewPathLink({object.Get(), path});
    return object.Release();
}

int32_t ChainOffsetOf(ObjectRef object) {
    int32_t offset = 0;
    for (const ObjectRef member : MembersWith(object)) {
        if (member == object) break;
        offset += TextOf(member).Length();
    }
    return offset;
}

std::vector<ChainRange> RangesOfChain(ObjectRef object, int32_t first, int32_t end) {
    std::vector<ChainRange> ranges;
    int64_t start = -ChainOffsetOf(object);
    for (const ObjectRef member : MembersWith(object)) {
        const int64_t length = TextOf(member).Length();
        const auto within = [&](int32_t position) {
            return int32_t(std::clamp<int64_t>(position - start, 0, length));
        };
        if (within(first) < within(end)) ranges.push_back({member, within(first), within(end)});
        start += length;
    }
    return ranges;
}

bool MoveTailToNext(int32_t start, ObjectRef object, ObjectRef next) {
    const CurveText text = TextOf(object);
    if (!CopyCurveCharacters(text, start, text.Length(), TextOf(next), 0)) return false;
    DeleteCurveCharacters(text, start, text.Length());
    if (!IsOverflowObject(next)) QueueRelayout(next);
    return true;
}

bool OverflowAt(int32_t index, ObjectRef object) {
    RepairChain(object);
    if (FlowChainOf(object).empty()) {
        const ObjectRef overflow = NewOverflowObject(object);
        if (overflow == kNoObject) return false;
        Rechain({}, {{object, overflow}});
        RecordObjectStateUndo(overflow);
    }
    const ObjectRef next = NextChainObject(object);
    return next != kNoObject && MoveTailToNext(index, object, next);
}

bool PullFromNextInChain(ObjectRef object, double room) {
    const ObjectRef next = NextMemberWithText(object);
    if (next == kNoObject) return false;
    const CurveText from = TextOf(next), to = TextOf(object);
    int32_t count = 0;
    for (const CurveCharacter& character : from.Characters()) {
        if ((character.charLen >> 1) >= room) break;
        room -= double(character.charLen) + StyleOf(*from, character).kerning;
        ++count;
        if (character.txt == kReturn) break; // the next line has other room
    }
    if (count == 0 || !CopyCurveCharacters(from, 0, count, to, to.Length())) return false;
    DeleteCurveCharacters(from, 0, count);
    if (!IsOverflowObject(next)) QueueRelayout(next);
    return true;
}

void RepairChain(ObjectRef object) {
    const LinkRef link = FindChainLink(object);
    const Members before = FlowChainOf(object);
    if (before.empty()) {
        if (link != kNoLink) host->RemoveFromObjectLink(link, 1, &object);
        TextOf(object)->curveFlags &= ~kCurveChainMember;
        return;
    }
    Members after = before;
    std::erase_if(after,
                  [&](ObjectRef member) { return IsOverflowObject(member) && member != before.back(); });
    if (!IsOverflowObject(after.back())) {
        after.push_back(NewOverflowObject(after.back()));
        if (after.back() == kNoObject) after.clear();
    }
    const auto belongs = [](ObjectRef member) {
        return TextOf(member).Is(kCurveChainMember) && TextOf(member)->ownerObject == member;
    };
    if (after.size() < 2 || after != FlowChainRecordOf(link) || !std::ranges::all_of(after, belongs))
        Rechain({before}, {after});
}

bool JoinFlowChain(ObjectRef a, ObjectRef b) {
    const Members first = FlowChainOf(a), second = FlowChainOf(b);
    if (first.empty() || std::ranges::count(first, b) || (!second.empty() && second.front() != b))
        return false;
    Members joined = first;
    if (second.empty() && TextOf(b).Length() == 0) {
        joined.insert(std::ranges::find(joined, a) + !IsOverflowObject(a), b);
    } else {
        if (!PartWords(first, MembersWith(b)) || !MoveTailToNext(0, first.back(), b)) return false;
        joined.insert(joined.end() - 1, b);
        if (!second.empty()) {
            joined.pop_back();
            joined.insert(joined.end(), second.begin() + 1, second.end());
        }
    }
    Rechain({first, second}, {joined});
    QueueRelayout(b);
    return true;
}

} // namespace pathtext
