#pragma once

#include "connectivity.h"

// As the desktop's network service reports it.
class SystemConnectivity : public Connectivity
{
public:
    SystemConnectivity();

    bool isOnline() const override { return m_isOnline; }

private:
    bool m_isOnline = true;
};
