#pragma once

#include "linked_place.h"
#include "utils/turns.h"
#include "widgets/toast/app_toast.h"

#include <QCoroTask>

class ConversationMessages;
class SessionProviders;

// Where the short links in an open chat lead: to a chat, or first to the question whether to join a group.
class LinkVisits : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to an open chat")

public:
    LinkVisits(SessionProviders &providers, AppToast &toast, ConversationMessages &messages);

    Q_INVOKABLE bool visit(const LinkedPlace &place);       // false: the user is to be asked first
    Q_INVOKABLE void join(const LinkedPlace &place);        // or ask to be let in, where the group is closed

private:
    void openPerson(const LinkedPlace &place);
    QCoro::Task<> enter(LinkedPlace place);
    QCoro::Task<> askToJoin(LinkedPlace place);

    SessionProviders &m_providers;
    AppToast &m_toast;
    ConversationMessages &m_messages;
    Turns m_life;
};
