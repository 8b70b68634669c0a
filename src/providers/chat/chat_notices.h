#pragma once

#include "services/chat/user_patch.h"
#include "utils/clock.h"

#include <QObject>

// What the conversation state tells the rest of the program: notifications, sounds, the window's title and other domains.
class ChatNotices : public QObject
{
    Q_OBJECT

signals:
    void activeChatChanged(std::optional<qint64> chatId);
    void titleChanged(const QString &title);                        // of the open chat; null = none is open
    void accountLeft();
    void chatJoined(qint64 chatId);                                 // it came into the list, and its events are told from now on
    void lookWanted();                      // somebody may see what comes now: ChatProvider::setAppFocused() follows within it
    void messageArrived(const Message &message);                    // another person's, which the user hasn't seen
    void lineLost();                                                // nothing is heard until caughtUp()
    void caughtUp();                        // all that was asked for since the line is back: what came meanwhile is listed
    void nothingNewIn(qint64 chatId);                               // its notifications are out of date
    void nothingUnreadIn(qint64 chatId);                            // those of its messages are, but not of a reaction
    void noReactionIn(qint64 chatId);                               // that nobody has seen: those of reactions are
    void nothingNew();                                              // all of them are
    void messageSoundDue();
    void contactRequestSoundDue();
    void peopleTold(const QList<User> &people, milliseconds askedAt);
    void profilesChanged(const UserPatches &profiles);              // unheard of, until an answer told
    void emojiStatusTold(qint64 userId, const std::optional<EmojiStatus> &status);
    void locationTold(const QString &kind, const QJsonObject &data);        // "started", "updated", "stopped", "destination", "checkpoint"
};
