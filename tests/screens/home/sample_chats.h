#pragma once

#include "service/samples/sample_world.h"
#include "service/service.h"
#include "service/world/world.h"

// The people and chats of the sample service; answers whose they are.
inline standin::Id addSampleChats(standin::Service &service)
{
    standin::addSampleWorld(service);
    return service.with([](standin::World &world) {
        const auto isAnna = [](const auto &user) { return user.second.email == "anna@example.org"; };
        return std::find_if(world.users.begin(), world.users.end(), isAnna)->first;
    });
}
