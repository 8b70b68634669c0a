#pragma once

#include "utils/turns.h"

#include <QCoroTask>
#include <QPointer>

#include <functional>

class AppToast;
class OptimisticSwitch;
class QQmlEngine;
class SessionProviders;
class Texts;
struct User;

// Something that the user has asked of the service for their account. What comes of it counts, and is told, also when
// the page is closed by then; but not once another account has come.
class Errand
{
public:
    explicit Errand(QQmlEngine *engine);
    Errand(SessionProviders &providers, AppToast &toast, const Texts &texts);

    bool counts() const;                    // ask this after every wait, before touching the providers
    SessionProviders &providers() const { return *m_providers; }
    const Texts &texts() const { return *m_texts; }

    // These do nothing unless it counts.
    void say(const QString &text) const;
    void complain(const QString &text) const;               // nothing for an empty one
    void complainOf(const std::exception_ptr &failure) const;
    void complainOfSetting(const std::exception_ptr &failure) const;
    void changeUser(const std::function<void(User &)> &change) const;       // the other fields may be newer than an answer

    QString reasonOf(const std::exception_ptr &failure) const;      // the service's own words, where it had any

    // Moves a switch, and says why when it has to go back.
    static QCoro::Task<> flip(Errand errand, OptimisticSwitch &setting);

private:
    SessionProviders *m_providers;
    const Texts *m_texts;
    QPointer<AppToast> m_toast;
    Turn m_account;
};
