#include "Platform/Host/Document/Objects/Followers.h"

#include <algorithm>

static std::vector<Follower*> followers;

void Follow(Follower& follower) {
    if (std::ranges::count(followers, &follower) == 0) followers.insert(followers.begin(), &follower);
}

const std::vector<Follower*>& Followers() {
    return followers;
}

void ReportChange(ObjectRef object, uint32_t message, const LinkMessageParams& params) {
    TellFollowers(&Follower::ObjectReported, object, message, params);
}
