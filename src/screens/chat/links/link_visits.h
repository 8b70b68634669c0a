#pragma once

#include "linked_place.h"
#include "utils/turns.h"
#include "widgets/toast/app_toast.h"

#include <QCoroTask>

class ChatDoor;
class SessionProviders;

// Where links to people and groups lead: to a chat, or first to the question whether to join the group.
class LinkVisits : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to who shows the link")

public:
    LinkVisits(SessionProviders &providers, AppToast &toast, ChatDoor &door);

    bool isStranger(const LinkedPlace &place) const;        // visiting them makes a chat, and so tells them who came
    Q_INVOKABLE bool visit(const LinkedPlace &place);       // false: the user is to be asked first
    Q_INVOKABLE void join(const LinkedPlace &place);        // or ask to be let in, where the group is closed

private:
    void openPerson(const LinkedPlace &place);
    QCoro::Task<> enter(LinkedPlace place);
    QCoro::Task<> askToJoin(LinkedPlace place);

    SessionProviders &m_providers;
    AppToast &m_toast;
    ChatDoor &m_door;
    Turns m_life;
};
