#include "root_screen.h"

#include "providers/account/auth_provider.h"
#include "providers/account/security_provider.h"

namespace {

QString screenFor(const AuthProvider &auth)
{
    if (auth.inAccountTransition())
        return QStringLiteral("AccountTransitionScreen");
    switch (auth.state()) {
    case AuthState::unknown: return QStringLiteral("SplashScreen");
    case AuthState::unauthenticated: return QStringLiteral("LoginScreen");
    case AuthState::authenticated: break;
    }
    return QStringLiteral("HomeScreen");
}

} // namespace

RootScreen::RootScreen(AuthProvider &auth, SecurityProvider &security, QObject *parent)
    : QObject(parent), m_auth(auth), m_security(security)
{
    connect(&auth, &AuthProvider::changed, this, &RootScreen::follow);
    connect(&security, &SecurityProvider::changed, this, &RootScreen::followLock);
    follow();
}

// A session that ends takes its PIN along: what it covered stays covered as long as it is there.
void RootScreen::followLock()
{
    const bool isCovered = m_security.pinEnabled() ? m_security.isLocked() : m_isLocked;
    if (std::exchange(m_isLocked, isCovered) != isCovered)
        emit lockChanged();
}

void RootScreen::setReady()
{
    m_isReady = true;
    emit readyChanged();
}

void RootScreen::follow()
{
    const bool isSignedIn = m_auth.state() == AuthState::authenticated && !m_auth.inAccountTransition();
    if (isSignedIn)
        m_security.init();                  // the lock is there before anything can be seen
    const QString name = screenFor(m_auth);
    const QString key = isSignedIn && m_auth.user()
        ? QStringLiteral("home_%1_%2").arg(m_auth.user()->id).arg(m_auth.loginCounter())
        : name;
    if (key == m_key)
        return;
    m_name = name;
    m_key = key;
    emit changed();
    if (!m_security.pinEnabled() && std::exchange(m_isLocked, false))
        emit lockChanged();
}
