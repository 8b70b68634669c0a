#pragma once

#include "widgets/engine/engine_object.h"

class AuthProvider;
class SecurityProvider;

// The screen below all others, and the lock above them.
class RootScreen : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QString name READ name NOTIFY changed)
    Q_PROPERTY(QString key READ key NOTIFY changed)         // another key: a fresh screen, also of the same name
    Q_PROPERTY(bool isLocked READ isLocked NOTIFY lockChanged)
    Q_PROPERTY(bool isReady READ isReady NOTIFY readyChanged)   // what screens rely on is there

public:
    RootScreen(AuthProvider &auth, SecurityProvider &security, QObject *parent = nullptr);
    static RootScreen *create(QQmlEngine *engine, QJSEngine *) { return engineObject<RootScreen>(engine); }

    QString name() const { return m_name; }
    QString key() const { return m_key; }
    bool isLocked() const { return m_isLocked; }
    bool isReady() const { return m_isReady; }
    void setReady();

signals:
    void changed();
    void lockChanged();
    void readyChanged();

private:
    void follow();
    void followLock();

    AuthProvider &m_auth;
    SecurityProvider &m_security;
    QString m_name;
    QString m_key;
    bool m_isLocked = false;
    bool m_isReady = false;
};
