#pragma once

#include "services/account/qr_login_service.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <QQmlParserStatus>
#include <QtQml/qqmlregistration.h>

class AuthProvider;

// Shows a code for as long as nobody signs in with it, and follows the phone that does.
class QrLogin : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(Status status READ status NOTIFY changed)
    Q_PROPERTY(QString payload READ payload NOTIFY changed)                // "" without a code
    Q_PROPERTY(QString scannerName READ scannerName NOTIFY changed)
    Q_PROPERTY(bool isUnseen MEMBER m_isUnseen WRITE setUnseen)            // the window is: no phone can scan the code

public:
    enum Status { Loading, Pending, Scanned, Done, Offline, Unsupported };
    Q_ENUM(Status)

    using QObject::QObject;

    Status status() const { return m_status; }
    QString payload() const { return m_session ? m_session->payload() : QString(); }
    const QString &scannerName() const { return m_scannerName; }
    void setUnseen(bool isUnseen);
    Q_INVOKABLE void renew();               // another code, as this one is no good any more

    void classBegin() override;
    void componentComplete() override;

signals:
    void changed();

private:
    QCoro::Task<> issue();
    QCoro::Task<> poll();
    QCoro::Task<> signIn(QrLoginStatus answer);
    void take(const QrLoginStatus &answer);
    void follow();
    void set(Status status, const QString &scannerName = {});

    AuthProvider *m_auth = nullptr;
    std::unique_ptr<QrLoginService> m_service;
    std::optional<QrLoginSession> m_session;
    std::optional<QrLoginSession> m_replaced;               // was shown before, and may have been scanned at the last moment
    Status m_status = Loading;
    QString m_scannerName;
    bool m_isPolling = false;
    bool m_isUnseen = false;
    Timer m_polls;
    Timer m_renewal;
    Turns m_codes;
};
