#pragma once

#include "utils/clock.h"
#include "utils/turns.h"

#include <QCoroTask>

#include <optional>

class AppToast;
class EarlyWords;
struct Look;
class Navigator;
class OpenScreens;
class SessionProviders;
class Texts;
struct Chat;

// Leads from a clicked notification to what it is about. The window comes to the front first.
class NotificationTaps
{
public:
    NotificationTaps(SessionProviders &providers, const OpenScreens &screens, EarlyWords &words, Look &look,
                     std::function<void()> showWindow);

    QCoro::Task<> openChat(qint64 chatId, std::optional<qint64> messageId = {});
    QCoro::Task<> openChatWithUser(qint64 userId);
    // Over what would be lost, else in its place. Without a notification it opens where the user was reading.
    void show(const Chat &chat, qint64 messageId = 0, bool isFromNotification = true);
    QCoro::Task<> openStory(qint64 userId, std::optional<qint64> storyId);
    // For what belongs to another signed-in account: `then` runs once that one is the active one.
    QCoro::Task<> switchAccount(int slot, std::function<void()> then);

private:
    Turn turn();                                            // what was clicked earlier comes too late
    bool isWanted(const Turn &life, const Turn &session);   // still
    void awaitChat(qint64 chatId);                          // it gets what is typed meanwhile
    void open(const Chat &chat, qint64 messageId, bool isFromNotification);
    void write(qint64 chatId, const QString &words);        // into its field, where they wait to be sent
    void enter(qint64 chatId);                              // that field has the keyboard
    void giveBack(qint64 chatId = 0);                       // what was typed for one that can't be opened

    SessionProviders &m_providers;
    const OpenScreens &m_screens;
    EarlyWords &m_words;
    Navigator &m_navigator;
    AppToast &m_toast;
    const Texts &m_texts;
    const std::function<void()> m_showWindow;
    qint64 m_lastChatId = 0;
    milliseconds m_lastOpening{0};
    QString m_wordsBefore;                                  // that were typed while the account was changed
    Turns m_life;
};
