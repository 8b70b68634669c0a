#pragma once

#include "config/api_config.h"
#include "kit/strict_service.h"
#include "kit/waiting.h"
#include "services/transport/api_service.h"

#include <QTemporaryDir>

// One installation of the program with a home of its own, up to its REST client. The whole process talks to the
// service at `origin` from now on.
struct TestClient
{
    explicit TestClient(const QString &origin, const QString &token = {})
    {
        QProcessEnvironment environment;
        environment.insert("KOLTA_SERVICE", origin);
        ApiConfig::setCurrent(ApiConfig::fromEnvironment(environment));
        if (!token.isNull())
            resultOf(api.setToken(token));
    }

    // Signs somebody in on a slot, which becomes the active one.
    void signIn(int slot, const QString &token)
    {
        accounts.setActive(slot);
        api.accountChanged();
        resultOf(api.setToken(token));
    }

    QTemporaryDir home;
    MemorySecureStore secrets;
    Preferences preferences{home.filePath("preferences.json")};
    AccountRegistry accounts{preferences};
    DeviceIdentity device{secrets, accounts};
    ApiService api{secrets, accounts, device};
};
