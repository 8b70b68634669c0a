#pragma once

#include "connectivity.h"
#include "network_watch.h"
#include "sleep_watch.h"

// As the desktop's network service, the kernel and the session's manager report it: each of them may be missing.
class SystemConnectivity : public Connectivity
{
public:
    SystemConnectivity();

    bool isOnline() override;

private:
    void followReachability();

    bool m_isOnline = true;
    Timer m_asking;
    SleepWatch m_sleep;
    NetworkWatch m_place;
};
