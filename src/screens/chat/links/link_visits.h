#pragma once

#include "linked_place.h"
#include "screens/profile/card/card_subject.h"
#include "utils/turns.h"
#include "widgets/toast/app_toast.h"

#include <QCoroTask>

class ChatDoor;
class SessionProviders;
class Texts;

// Where links to people and groups lead: to a chat, to a person's card, or first to the question whether to join the group.
class LinkVisits : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to who shows the link")

public:
    LinkVisits(SessionProviders &providers, AppToast &toast, const Texts &texts, ChatDoor &door);

    Q_INVOKABLE bool visit(const LinkedPlace &place);       // false: the user is to see the card, or to be asked first
    Q_INVOKABLE CardSubject cardOf(const LinkedPlace &person) const;
    Q_INVOKABLE void join(const LinkedPlace &place);        // or ask to be let in, where the group is closed

private:
    bool openPerson(const LinkedPlace &place);
    QCoro::Task<> enter(LinkedPlace place);
    QCoro::Task<> askToJoin(LinkedPlace place);

    SessionProviders &m_providers;
    AppToast &m_toast;
    const Texts &m_texts;
    ChatDoor &m_door;
    Turns m_life;
};
