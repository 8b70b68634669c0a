/*
 * Keeps an ordered list of pinned message ids per chat, along with the messages themselves, and
 * mirrors both into the account's preferences. Changes made here and changes told by the socket
 * meet in setIds, which stores the list, drops bodies that are no longer pinned and signals. A
 * full list from the service replaces all ids, but only if nothing changed while it was on its way
 * and no pin or unpin request is still open. The provider's coroutines take a session turn before
 * they wait and leave the state alone if the account has changed since. load() fixes whose
 * preferences are written.
 */
#include "pinned_messages_provider.h"

#include "services/chat/chat_service.h"
#include "services/chat/user_patch.h"
#include "services/transport/api_service.h"
#include "services/transport/refusal.h"
#include "services/transport/web_socket_service.h"
#include "utils/json.h"

#include <QDebug>

namespace {

const QString idsPrefix = QStringLiteral("pins2_");
const QString bodiesPrefix = QStringLiteral("pinbodies_");

// A value that is no array is read as a list of one. Items that looseInt cannot read are left out,
// so the result may be shorter than the input.
QList<qint64> parseIds(const QJsonValue &value)
{
    QList<qint64> ids;
    for (const QJsonValue &item : value.isArray() ? value.toArray() : QJsonArray{value}) {
        if (const auto id = json::looseInt(item))
            ids.append(*id);
    }
    return ids;
}

// With the prefix "pins2_", the key "pins2_42" gives 42, while "pins2_x" and "pinbodies_42" give
// nothing: isId stays false unless the whole rest of the key is a number.
std::optional<qint64> chatOfKey(const QString &key, const QString &prefix)
{
    bool isId = false;
    const qint64 chatId = key.startsWith(prefix) ? key.mid(prefix.size()).toLongLong(&isId) : 0;
    return isId ? std::optional(chatId) : std::nullopt;
}

QString pinPath(qint64 chatId)
{
    return QStringLiteral("/chats/%1/pin").arg(chatId);
}

void complain(const QString &what, const std::exception &failure, const char *consequence = "")
{
    qWarning().noquote().nospace() << "[PinnedMessagesProvider] " << what << ": " << failure.what() << consequence;
}

// The service may know only the older form, which names no message.
QCoro::Task<> requestUnpin(ApiService &api, qint64 chatId, qint64 messageId)
{
    try {
        co_await api.remove(pinPath(chatId) + u'/' + QString::number(messageId));
        co_return;
    } catch (const ApiException &refusal) {
        // Only a 404 leads on to the older path; any other refusal goes to the caller. The second
        // request stands after the handler because co_await is not allowed inside one.
        if (refusal.status != 404)
            throw;
    }
    co_await api.remove(pinPath(chatId));
}

} // namespace

PinnedMessagesProvider::PinnedMessagesProvider(ApiService &api, ChatService &chats, WebSocketService &socket,
                                               Preferences &preferences, const AccountRegistry &accounts,
                                               QObject *parent)
    : QObject(parent), m_api(api), m_chats(chats), m_preferences(preferences), m_accounts(accounts)
{
    for (const bool isUnset : {false, true}) {
        socket.on(isUnset ? "chat.pin.unset" : "chat.pin.set", this, [this, isUnset](const SocketEvent &event) {
            const QJsonValue all = event.data["message_ids"];
            // An absent list must stay distinct from an empty one: an empty array means that no
            // pin is left, while nullopt means that message_id alone tells what changed.
            applyRemoteChange(json::requiredInt(event.data, "chat_id"), json::looseInt(event.data["message_id"]),
                              all.isArray() ? std::optional(parseIds(all)) : std::nullopt, isUnset);
        });
    }
    // Events may have been missed while the connection was down. The bodies stay on show, but each
    // is fetched again the next time it is asked for.
    connect(&socket, &WebSocketService::resubscribed, this, [this] {
        m_certainBodies.clear();
        refreshFromServer();
    });
}

std::optional<Message> PinnedMessagesProvider::getPinnedMessageBody(qint64 chatId, qint64 messageId) const
{
    const QMap<qint64, Message> bodies = m_pinnedBodies.value(chatId);
    const auto body = bodies.find(messageId);
    return body == bodies.end() ? std::nullopt : std::optional(*body);
}

// Loading

void PinnedMessagesProvider::load()
{
    if (m_loaded)
        return;
    // Set before readStored, because prefs() takes its scope from here. It also makes a second
    // load() do nothing until resetForAccount empties it.
    m_loaded = m_accounts.scope();
    readStored();
    emit changed();
    refreshFromServer();
}

void PinnedMessagesProvider::readStored()
{
    const AccountPrefs stored = prefs();
    for (const QString &key : stored.getKeys()) {
        if (const auto chatId = chatOfKey(key, idsPrefix)) {
            const QStringList texts = stored.getStringList(key).value_or(QStringList());
            // Chats with an empty or unreadable list get no entry, which keeps the rule that every
            // chat in m_pinnedIds has a pin.
            if (const QList<qint64> ids = parseIds(QJsonArray::fromStringList(texts)); !ids.isEmpty())
                m_pinnedIds[*chatId] = ids;
        } else if (const auto chatId = chatOfKey(key, bodiesPrefix)) {
            const QByteArray text = stored.getString(key).value_or(QString()).toUtf8();
            for (const QJsonValue &item : QJsonDocument::fromJson(text).array()) {
                if (const auto message = json::readable<Message>(item))
                    m_pinnedBodies[*chatId].insert(message->id, *message);
            }
        }
    }
}

QCoro::Task<> PinnedMessagesProvider::refreshFromServer()
{
    const Turn session = m_sessions.current(), list = m_lists.next();
    // Starts out as a turn that is not current, so that the loop below asks at least once.
    Turn unchanged;
    QJsonValue answer;
    while (!unchanged.isCurrent()) {        // an answer from before the latest pin would take it away again
        unchanged = m_changes.current();
        try {
            answer = co_await m_api.get("/chats/pins");
        } catch (const std::exception &failure) {
            complain("refreshFromServer error", failure);
            // The retry carries this call's list turn, which stops being current when a newer
            // refresh starts or the account changes.
            if (session.isCurrent() && isPassing(std::current_exception()))
                m_api.askLater(list, [this] { refreshFromServer(); });
            co_return;
        }
        if (!session.isCurrent())
            co_return;
    }
    // The list may lack a pin that is already shown here but has not reached the service. It is
    // dropped, and end() asks again after the last open request.
    if (m_underWay > 0) {
        m_isBehind = true;
        co_return;
    }
    const auto pins = json::object(answer["pins"]);
    if (!pins) {
        qWarning("[PinnedMessagesProvider] ⚠️ unexpected /chats/pins shape");
        co_return;
    }
    // Chats that the new list no longer names must be gone through as well. If 1 and 2 had pins
    // and the answer names only 2, chat 1 still needs its stored ids and bodies removed.
    const QList<qint64> chatsBefore = m_pinnedIds.keys() + m_pinnedBodies.keys();
    m_pinnedIds.clear();
    for (auto entry = pins->begin(); entry != pins->end(); ++entry) {
        const auto chatId = json::looseInt(entry.key());
        if (const QList<qint64> ids = parseIds(*entry); chatId && !ids.isEmpty())
            m_pinnedIds[*chatId] = ids;
    }
    for (const qint64 chatId : chatsBefore + m_pinnedIds.keys()) {
        storeIds(chatId);
        pruneBodies(chatId);
    }
    emit changed();
}

// Changes

void PinnedMessagesProvider::applyRemoteChange(qint64 chatId, std::optional<qint64> messageId,
                                               std::optional<QList<qint64>> allIds, bool isUnset)
{
    m_changes.next();                           // a list that is on its way may be older
    const QList<qint64> current = getPinnedMessageIds(chatId);
    // From [7, 5], setting 9 gives [9, 7, 5], and setting 5 again leaves it in its place.
    // Unsetting 5 gives [7], and unsetting without an id empties the list.
    QList<qint64> ids = current;
    if (allIds)
        ids = *allIds;
    else if (isUnset && messageId)
        ids.removeAll(*messageId);
    else if (isUnset)
        ids.clear();
    else if (messageId && !ids.contains(*messageId))
        ids.prepend(*messageId);
    if (ids != current)
        setIds(chatId, ids);
    // All members are told the same, also of messages that this one has cleared or deleted: their own list leaves them out.
    const auto isNews = [&](qint64 id) { return id != messageId && !current.contains(id); };
    // With [7] here, an event for 9 that lists [9, 7, 5] brings 5 as news, so the account's own
    // list is fetched to settle whether 5 belongs here.
    if (std::any_of(ids.cbegin(), ids.cend(), isNews))
        refreshFromServer();
}

QCoro::Task<> PinnedMessagesProvider::pin(qint64 chatId, qint64 messageId)
{
    if (isPinned(chatId, messageId))
        co_return;
    const Turn session = m_sessions.current();
    setIds(chatId, QList<qint64>{messageId} + getPinnedMessageIds(chatId));
    begin();
    try {
        const QJsonObject body{{"message_id", messageId}};
        co_await m_api.post(pinPath(chatId), body);
    } catch (const std::exception &failure) {
        // Must come before the refresh below: while the request still counts as open,
        // refreshFromServer would put the new list aside.
        if (session.isCurrent())
            end();
        complain(QStringLiteral("pin error chat=%1").arg(chatId), failure, " — reverting");
        if (session.isCurrent()) {
            // Takes out this one id instead of restoring the earlier list, so that other pins
            // changed during the request are kept.
            applyRemoteChange(chatId, messageId, {}, true);
            refreshFromServer();                // it may have counted all the same
        }
        throw;
    }
    // resetForAccount has already set the counter to 0. Counting down for an old session would
    // make it -1, and the next begin() would then give 0 and let a list through too early.
    if (session.isCurrent())
        end();
}

QCoro::Task<> PinnedMessagesProvider::unpin(qint64 chatId, std::optional<qint64> messageId)
{
    QList<qint64> ids = getPinnedMessageIds(chatId);
    // With no pins, value(0) yields 0, which is not found in the empty list, so the method returns
    // without asking the service.
    const qint64 target = messageId.value_or(ids.value(0));
    const qsizetype place = ids.indexOf(target);
    if (place < 0)
        co_return;
    const Turn session = m_sessions.current();
    ids.removeAt(place);
    setIds(chatId, ids);
    begin();
    try {
        co_await requestUnpin(m_api, chatId, target);
    } catch (const std::exception &failure) {
        if (session.isCurrent())
            end();
        complain(QStringLiteral("unpin error chat=%1").arg(chatId), failure, " — reverting");
        if (session.isCurrent() && !isPinned(chatId, target)) {
            ids = getPinnedMessageIds(chatId);
            // The list may have shrunk meanwhile. If 5 stood at place 2 in [9, 7, 5] and only [9]
            // is left, it goes in at min(2, 1) = 1.
            ids.insert(std::min(place, ids.size()), target);
            setIds(chatId, ids);
            refreshFromServer();
        }
        throw;
    }
    if (session.isCurrent())
        end();
}

void PinnedMessagesProvider::end()
{
    // Makes a list that was requested before this point count as outdated. m_isBehind is read and
    // reset only when the count reaches 0, so it survives while other requests are open.
    m_changes.next();
    if (--m_underWay == 0 && std::exchange(m_isBehind, false))
        refreshFromServer();
}

// The map has to change first, since storeIds and pruneBodies both read the ids back from it.
void PinnedMessagesProvider::setIds(qint64 chatId, const QList<qint64> &ids)
{
    m_changes.next();
    if (ids.isEmpty())
        m_pinnedIds.remove(chatId);
    else
        m_pinnedIds[chatId] = ids;
    storeIds(chatId);
    pruneBodies(chatId);
    emit changed();
}

// The messages themselves

void PinnedMessagesProvider::cachePinnedBody(qint64 chatId, const Message &message)
{
    m_certainBodies.insert({chatId, message.id});
    m_pinnedBodies[chatId].insert(message.id, message);
    storeBodies(chatId);
    emit changed();
}

QCoro::Task<> PinnedMessagesProvider::ensurePinnedBodyLoaded(qint64 chatId, qint64 messageId)
{
    const Place fetch(chatId, messageId);
    // m_certainBodies is not cleaned when a message is unpinned, so the body itself must be there
    // too. After a repeated pin it is fetched anew.
    const bool isKept = m_certainBodies.contains(fetch) && getPinnedMessageBody(chatId, messageId);
    if (!isPinned(chatId, messageId) || isKept || m_bodyFetches.contains(fetch))
        co_return;
    m_bodyFetches.insert(fetch);
    const Turn session = m_sessions.current();
    const auto message = co_await m_chats.fetchSingleMessage(chatId, messageId);
    if (!session.isCurrent())
        co_return;
    // changeBody takes the mark away to show that the fetched text may be old. If it cached a
    // changed body, the repeated call finds that and stops; otherwise it fetches once more.
    if (!m_bodyFetches.remove(fetch))           // it was changed since it was asked for
        co_await ensurePinnedBodyLoaded(chatId, messageId);
    else if (message && isPinned(chatId, messageId))
        cachePinnedBody(chatId, *message);
}

void PinnedMessagesProvider::changeBody(qint64 chatId, qint64 messageId, const std::function<Message(const Message &)> &change)
{
    // Done even when no body is held yet, because a fetch on its way could otherwise bring back
    // the text from before the change.
    m_bodyFetches.remove({chatId, messageId});
    const auto body = getPinnedMessageBody(chatId, messageId);
    if (const Message changed = body ? change(*body) : Message(); body && changed != *body)
        cachePinnedBody(chatId, changed);
}

void PinnedMessagesProvider::patchAuthor(const UserPatch &patch)
{
    bool isAnyChanged = false;
    for (auto chat = m_pinnedBodies.begin(); chat != m_pinnedBodies.end(); ++chat) {
        bool isChanged = false;
        for (Message &body : *chat) {
            const auto patched = patch.applyToAuthor(body);
            if (!patched || patched->user == body.user)
                continue;
            body = *patched;
            isChanged = true;
        }
        // Only chats in which an author really changed are written, and one signal at the end
        // covers them all.
        if (isChanged)
            storeBodies(chat.key());
        isAnyChanged |= isChanged;
    }
    if (isAnyChanged)
        emit changed();
}

// Expects m_pinnedIds to be up to date. When the last body goes, the chat's entry is erased and
// storeBodies then removes the stored key.
void PinnedMessagesProvider::pruneBodies(qint64 chatId)
{
    const auto bodies = m_pinnedBodies.find(chatId);
    if (bodies == m_pinnedBodies.end())
        return;
    const QList<qint64> ids = getPinnedMessageIds(chatId);
    bodies->removeIf([&](auto body) { return !ids.contains(body.key()); });
    if (bodies->isEmpty())
        m_pinnedBodies.erase(bodies);
    storeBodies(chatId);
}

// What is stored

AccountPrefs PinnedMessagesProvider::prefs() const
{
    // Once loaded, the scope stays that of the loaded account, even if the registry has moved on
    // to another.
    return AccountPrefs(m_preferences, m_loaded.value_or(m_accounts.scope()));
}

void PinnedMessagesProvider::storeIds(qint64 chatId)
{
    QStringList texts;
    for (const qint64 id : getPinnedMessageIds(chatId))
        texts.append(QString::number(id));
    const QString key = idsPrefix + QString::number(chatId);
    if (texts.isEmpty())
        prefs().remove(key);
    else
        prefs().setStringList(key, texts);
}

void PinnedMessagesProvider::storeBodies(qint64 chatId)
{
    const QList<Message> bodies = m_pinnedBodies.value(chatId).values();
    const QString key = bodiesPrefix + QString::number(chatId);
    if (bodies.isEmpty())
        prefs().remove(key);
    else
        prefs().setString(key, QString::fromUtf8(json::compact(json::array(bodies))));
}

void PinnedMessagesProvider::clearChatLocal(qint64 chatId)
{
    m_pinnedBodies.remove(chatId);
    // Called directly because pruneBodies returns early for a chat without bodies in memory and
    // would leave the stored key behind.
    storeBodies(chatId);
    setIds(chatId, {});
}

void PinnedMessagesProvider::forgetCleared(qint64 chatId, qint64 upToId)
{
    // Counts as a change even without pins here, since a list on its way may still name cleared
    // messages. With [9, 7, 5] and upToId 7, only 9 stays.
    m_changes.next();
    QList<qint64> ids = getPinnedMessageIds(chatId);
    if (ids.isEmpty())
        return;
    if (upToId == 0)
        refreshFromServer();
    else if (ids.removeIf([upToId](qint64 id) { return id <= upToId; }) > 0)
        setIds(chatId, ids);
}

void PinnedMessagesProvider::resetForAccount()
{
    // Ends the session for all waiting coroutines, which is why the counter and the fetch marks
    // can be reset below without their later counting down or removing.
    m_sessions.next();
    m_lists.next();
    m_underWay = 0;
    m_isBehind = false;
    m_loaded.reset();
    m_pinnedIds.clear();
    m_pinnedBodies.clear();
    m_certainBodies.clear();
    m_bodyFetches.clear();
    emit changed();
}

void PinnedMessagesProvider::clear()
{
    // Taken before the reset, which empties m_loaded; afterwards prefs() would follow the
    // registry's present scope and might reach another account's keys.
    AccountPrefs stored = prefs();
    resetForAccount();
    for (const QString &key : stored.getKeys()) {
        if (key.startsWith(idsPrefix) || key.startsWith(bodiesPrefix))
            stored.remove(key);
    }
}
