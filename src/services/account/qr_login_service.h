#pragma once

#include "device_descriptor.h"
#include "models/device_session.h"
#include "models/user.h"

#include <chrono>

class ApiService;

// A code with which a phone can sign this program in.
struct QrLoginSession
{
    QString token;
    QString secret;
    std::chrono::seconds ttl{60};

    QString payload() const;                // what the picture says
};

// What has become of a code.
struct QrLoginStatus
{
    QString status;                         // "pending", "scanned", "confirmed", "rejected", "expired"
    QString scannerName;                    // null unless somebody with a name has scanned it
    QString authToken;
    std::optional<User> user;

    bool isScanned() const { return status == QLatin1String("scanned") || isConfirmed(); }
    bool isConfirmed() const { return status == QLatin1String("confirmed") && !authToken.isEmpty() && user; }
};

// Signing in by a phone, and the devices on which the account is signed in. Throws what ApiService throws.
class QrLoginService
{
public:
    QrLoginService(ApiService &api, DeviceIdentity &device) : m_api(api), m_device(device) {}

    QCoro::Task<QrLoginSession> create();
    QCoro::Task<QrLoginStatus> poll(QrLoginSession session);
    QCoro::Task<QList<DeviceSession>> sessions();
    QCoro::Task<> terminate(qint64 sessionId);
    QCoro::Task<> terminateOthers();

    // Of a sign-in link that was scanned or opened; null when it is none.
    static QString tokenFromPayload(const QString &text);

private:
    ApiService &m_api;
    DeviceDescriptor m_device;
};
