#pragma once

#include "utils/clock.h"
#include "utils/turns.h"

#include <QCoroTask>

#include <optional>

class AppToast;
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
    NotificationTaps(SessionProviders &providers, const OpenScreens &screens, Look &look, std::function<void()> showWindow);

    QCoro::Task<> openChat(qint64 chatId, std::optional<qint64> messageId = {});
    QCoro::Task<> openChatWithUser(qint64 userId);
    // Over what would be lost, else in its place. Without a notification it opens where the user was reading.
    void show(const Chat &chat, qint64 messageId = 0, bool isFromNotification = true);
    QCoro::Task<> openStory(qint64 userId, std::optional<qint64> storyId);
    // For what belongs to another signed-in account: `then` runs once that one is the active one.
    QCoro::Task<> switchAccount(int slot, std::function<void()> then);

private:
    SessionProviders &m_providers;
    const OpenScreens &m_screens;
    Navigator &m_navigator;
    AppToast &m_toast;
    const Texts &m_texts;
    const std::function<void()> m_showWindow;
    qint64 m_lastChatId = 0;
    milliseconds m_lastOpening{0};
    Turns m_life;
};
