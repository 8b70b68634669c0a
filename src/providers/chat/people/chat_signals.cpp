/*
 * Keeps who is typing and who is viewing, per chat, from socket events, and tells the service the
 * same about the user. Both kinds of sign expire by themselves, typing by a timer in each entry
 * and viewing by its age, because the news of an end may never come. Handlers ignore the user's
 * own events and call notify() after a change. In the other direction, sendTyping() is throttled
 * and tellFocus() repeats itself until what it told still holds.
 */
#include "chat_signals.h"

#include "providers/chat/chat_parts.h"
#include "services/chat/chat_service.h"
#include "services/transport/web_socket_service.h"
#include "utils/background.h"
#include "utils/json.h"
#include "utils/shown_name.h"

using namespace std::chrono_literals;

static constexpr milliseconds typingIsShown = 4s;
// Shorter than the 4 seconds for which typing is shown, so that steady typing is renewed before it
// lapses at the other end.
static constexpr milliseconds typingPause = 3s;
// A viewer heard at 0 seconds counts until just before 75, so with word every 30 seconds one
// missed repetition does no harm.
static constexpr milliseconds viewerCounts = 75s;
static constexpr milliseconds repetition = 30s;

// Typing

std::optional<qint64> ChatSignals::typingUserId(qint64 chatId) const
{
    const auto typing = m_typing.find(chatId);
    return typing == m_typing.end() ? std::nullopt : std::optional(typing->second.userId);
}

QString ChatSignals::typingUser(qint64 chatId) const
{
    const auto typing = m_typing.find(chatId);
    return typing == m_typing.end() ? QString() : typing->second.name;
}

void ChatSignals::handleTyping(const SocketEvent &event)
{
    const qint64 userId = json::requiredStrictInt(event.data, "user_id");
    const auto chatId = event.channelChatId();
    if (!chatId || m_parts.session.isMe(userId))
        return;
    // There is one entry per chat, so a second person typing replaces the first and starts the
    // time anew.
    Typing &typing = m_typing[*chatId];
    typing.userId = userId;
    // The empty literal keeps the name from being null even if none is known, since null from
    // typingUser() means that nobody types.
    typing.name = QStringLiteral("") + shownName(event.data["user_name"].toString());
    typing.end.start(typingIsShown, [this, chatId = *chatId] {
        m_typing.erase(chatId);
        m_parts.notify();
    });
    m_parts.notify();
}

void ChatSignals::noteWritten(qint64 chatId, qint64 userId)
{
    // A message from somebody else leaves the entry alone. Unlike the timer's end, this doesn't
    // call notify().
    if (typingUserId(chatId) == userId)
        m_typing.erase(chatId);
}

void ChatSignals::sendTyping(qint64 chatId)
{
    if (m_typingPause.isActive())
        return;
    // The timer's callback is empty because only isActive() matters: further changes of the text
    // within 3 seconds send nothing.
    m_typingPause.start(typingPause, [] {});
    inBackground(m_parts.services.chats.sendTyping(chatId));
}

// Looking at a chat

bool ChatSignals::isViewing(qint64 chatId, qint64 userId) const
{
    const auto viewers = m_viewers.constFind(chatId);
    if (viewers == m_viewers.constEnd() || m_parts.session.isOffline)       // nobody would tell that they have left
        return false;
    const auto since = viewers->constFind(userId);
    return since != viewers->constEnd() && Clock::current().elapsed() - *since < viewerCounts;
}

void ChatSignals::handleViewing(const SocketEvent &event)
{
    const auto chatId = event.channelChatId();
    const auto userId = json::strictInt(event.data["user_id"]);
    if (!chatId || !userId || m_parts.session.isMe(*userId))
        return;
    if (json::flag(event.data["viewing"])) {
        m_viewers[*chatId].insert(*userId, Clock::current().elapsed());
        // Started only when idle; restarting it on each event could put the sweep off again and
        // again.
        if (!m_viewersSweep.isActive())
            m_viewersSweep.startRepeating(repetition, [this] { forgetOldViewers(); });
        m_parts.notify();
        return;
    }
    const auto viewers = m_viewers.find(*chatId);
    // An end for a viewer who isn't listed changes nothing, so nobody is notified.
    if (viewers == m_viewers.end() || !viewers->remove(*userId))
        return;
    if (viewers->isEmpty())
        m_viewers.erase(viewers);
    m_parts.notify();
}

void ChatSignals::forgetOldViewers()
{
    // isViewing() already denies viewers of this age; the sweep frees their entries and notifies,
    // as no event would announce that they lapsed.
    const milliseconds now = Clock::current().elapsed();
    qsizetype forgotten = 0;
    for (auto &viewers : m_viewers)
        forgotten += viewers.removeIf([now](const auto &viewer) { return now - viewer.value() >= viewerCounts; });
    m_viewers.removeIf([](const auto &viewers) { return viewers.value().isEmpty(); });
    if (m_viewers.isEmpty())
        m_viewersSweep.stop();
    if (forgotten > 0)
        m_parts.notify();
}

// A look may reach the service late, after the news of its end or of its connection's: what holds then is told again.
QCoro::Task<> ChatSignals::tellFocus()
{
    const Turn session = m_parts.session.generation.current();
    const QString connection = m_parts.services.socket.socketId();
    const auto chatId = m_parts.session.seenChatId();
    if (!chatId) {
        co_await m_parts.services.chats.unfocus(connection);
        co_return;
    }
    co_await m_parts.services.chats.focus(*chatId, connection);
    // If chat 7 was told and chat 9 is in sight by now, the new call tells 9; if none is, it calls
    // unfocus(). It ends once chat and connection are unchanged after the wait.
    if (session.isCurrent() && (m_parts.session.seenChatId() != chatId || m_parts.services.socket.socketId() != connection))
        tellFocus();
}

void ChatSignals::startFocusHeartbeat(qint64 chatId)
{
    m_focusHeartbeat.startRepeating(repetition, [this, chatId] {
        // A beat is skipped while this chat is out of sight, but the timer runs on and resumes
        // telling when the user looks again.
        if (m_parts.session.isLookingAt(chatId))
            tellFocus();
    });
}

void ChatSignals::reset()
{
    m_typing.clear();
    m_typingPause.stop();
    m_viewers.clear();
    m_viewersSweep.stop();
}
