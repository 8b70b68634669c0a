#pragma once

#include "providers/account/optimistic_switch.h"
#include "widgets/engine/engine_object.h"

class SessionProviders;

// The account's switches that the service keeps. They outlive the dialog or page on which they are moved.
class AccountSwitches : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    AccountSwitches(QQmlEngine &engine, SessionProviders &providers);
    static AccountSwitches *create(QQmlEngine *engine, QJSEngine *) { return engineObject<AccountSwitches>(engine); }

    void flipSearchable() { flip(m_searchable); }
    Q_INVOKABLE void flipPhoneHidden() { flip(m_phoneHidden); }
    void flipStoryPushes() { flip(m_storyPushes); }
    void flipIncomingCalls();

private:
    void flip(OptimisticSwitch &setting);

    QQmlEngine &m_engine;
    SessionProviders &m_providers;
    OptimisticSwitch m_searchable;
    OptimisticSwitch m_phoneHidden;
    OptimisticSwitch m_storyPushes;
};
