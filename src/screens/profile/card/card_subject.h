#pragma once

#include "models/user.h"

#include <QtQml/qqmlregistration.h>

#include <functional>

class Navigator;
class QQmlEngine;

// Whom a card shows, as whoever opens it knows them.
struct CardSubject
{
    Q_GADGET
    QML_VALUE_TYPE(cardSubject)

public:
    User user;
    qint64 chatId = 0;                                      // the personal chat; 0: the card shows nothing of a chat
    QString contactStatus = {};                             // none counts as accepted
    bool isBlocked = false;

    // Called once the card has closed, perhaps long after it was opened.
    std::function<void()> onSearch = {};                    // within the chat
    std::function<void(qint64 messageId)> onOpenMessage = {};       // in the chat, which is open already
    std::function<void()> onWrite = {};                     // where there is no chat yet
};

// Opens the card of a person over whatever is open.
//
//   showUserProfileModal(qmlEngine(this), {.user = member, .contactStatus = member.contactStatus});
void showUserProfileModal(QQmlEngine *engine, const CardSubject &subject);
void showUserProfileModal(Navigator &navigator, const CardSubject &subject);
