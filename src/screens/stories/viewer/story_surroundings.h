#pragma once

#include "utils/turns.h"

#include <QString>

class AppToast;
class SessionProviders;

// What the user's deeds in the viewer go through. It is good beyond the viewer's end: a story is over sooner than many
// an answer comes, and what was refused is told all the same.
struct StorySurroundings
{
    StorySurroundings(SessionProviders &providers, AppToast &toast);

    bool isSameAccount() const { return m_session.isCurrent(); }        // ask this before touching the providers
    void tell(const QString &text) const;
    void tellFailure(const QString &text) const;
    void tellFailure(const QString &text, const std::exception &error) const;

    SessionProviders &providers;

private:
    AppToast &m_toast;
    Turn m_session;
};
