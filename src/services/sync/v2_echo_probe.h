#pragma once

#include "self_test.h"
#include "services/transport/http_client.h"

class ApiService;
class DeviceIdentity;
class V2Capabilities;

// Writes and deletes a message twice with the same keys: each repetition has to give the first answer again.
class V2EchoProbe : public SelfTest
{
public:
    V2EchoProbe(const V2Capabilities &capabilities, ApiService &api, const DeviceIdentity &device)
        : SelfTest(QStringLiteral("echo-probe")), m_capabilities(capabilities), m_api(api), m_device(device) {}

private:
    struct Echo
    {
        int status = 0;                     // 0 = no answer
        std::optional<QJsonObject> event;
    };

    QString obstacle() const override;
    QCoro::Task<> runUnsafe() override;
    QCoro::Task<Echo> send(QByteArray verb, QString path, QString key, std::optional<QJsonObject> body = {});

    const V2Capabilities &m_capabilities;
    ApiService &m_api;
    const DeviceIdentity &m_device;
    HttpClient m_http;                      // the REST client hides which success it was
};
