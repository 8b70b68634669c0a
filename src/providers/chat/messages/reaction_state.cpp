/*
 * Carries emoji reactions between the user, the message caches and the service, and keeps a list
 * of own messages with reactions not yet seen. An own choice is shown at once, remembered in
 * reactionGuard, sent through the outbox or directly, and taken back if that fails. Where
 * reactions are only counted, the service is asked first. What others do arrives by socket or
 * event log, is reconciled with the guard, stored, and then told to listeners by tellOf. Messages
 * that are not held here are looked up one at a time. Work that outlasts a change of account is
 * dropped by comparing session generations.
 */
#include "reaction_state.h"

#include "database/database_service.h"
#include "message_store.h"
#include "providers/chat/chat_notices.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_changes.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/list/chat_loader.h"
#include "providers/chat/sending/temp_reconciler.h"
#include "providers/chat/sending/text_sender.h"
#include "services/chat/chat_service.h"
#include "services/sync/outbox_service.h"
#include "services/transport/api_exception.h"
#include "utils/background.h"
#include "utils/debug_log_service.h"
#include "utils/json.h"

#include <QDebug>

// What the user does

QCoro::Task<bool> ReactionState::toggleReaction(qint64 messageId, QString emoji, QString myAvatar, QString myName)
{
    if (messageId < 0) {                    // it may have been sent while the user was choosing
        const auto realId = m_parts.temps.realIdForTemp(messageId);
        if (!realId)
            co_return false;                // nobody else has it yet
        messageId = *realId;
    }
    const auto me = m_parts.session.currentUserId;
    const MessagePtr message = co_await m_parts.messages.findMessage(messageId);
    if (!me || !message)
        co_return false;
    const qint64 chatId = message->chatId;

    QList<Reaction> reactions = message->reactions;
    const auto isOf = [](qint64 userId) { return [userId](const Reaction &reaction) { return reaction.userId == userId; }; };
    const ChatPtr chat = m_parts.list.getChat(chatId);
    // A reaction with userId 0 names nobody, so the new list cannot be worked out here by taking
    // out or adding the user's own entry.
    if ((chat && chat->isChannel()) || std::any_of(reactions.cbegin(), reactions.cend(), isOf(0)))
        co_return co_await askService(chatId, messageId, emoji);

    // A user has one reaction per message in this branch. Choosing the same emoji again removes it
    // (add is false); choosing another replaces the old one (add is true). The old entry is copied
    // because the removal below invalidates the iterator.
    const auto mine = std::find_if(reactions.cbegin(), reactions.cend(), isOf(*me));
    const Reaction old = mine == reactions.cend() ? Reaction() : *mine;
    const bool add = old.emoji != emoji;
    // Only a null string is filled in from the earlier reaction; an empty one is taken as given.
    if (myAvatar.isNull())
        myAvatar = old.userAvatar;
    if (myName.isNull())
        myName = old.userName;
    reactions.removeIf(isOf(*me));
    if (add)
        reactions.append(Reaction{.emoji = emoji, .userId = *me, .userName = myName, .userAvatar = myAvatar});
    store(chatId, messageId, reactions);
    // An empty emoji stands for a removed reaction, and takeBack must use the same form to find
    // this choice again. It is remembered before the request so that lists arriving meanwhile are
    // reconciled with it.
    m_parts.services.reactionGuard.remember(messageId, *me, add ? emoji : QString(), myAvatar, myName);
    DebugLogService::general(QStringLiteral("reaction MUTATE msg=%1 emoji=%2 add=%3 local=%4")
                                 .arg(QString::number(messageId), emoji, add ? "true" : "false",
                                      QString::number(reactions.size())));
    m_parts.notify();
    const bool isTaken = co_await tellService(chatId, messageId, emoji, add);
    // A removal gives false even when the service took it: true means that a reaction was added
    // and accepted.
    co_return isTaken && add;
}

// One after the other: of two choices the one that arrives last counts.
QCoro::Task<std::optional<QJsonObject>> ReactionState::toggleThere(qint64 messageId, QString emoji)
{
    // Taken before queueing, since the wait for a place may outlast the account. Without the
    // check, the choice would be sent in the name of the next one.
    const Turn generation = m_parts.session.generation.current();
    // The pass has to live until the answer is there, as it is what keeps the next choice waiting.
    const Turnstile::Pass place = co_await m_calls.enter();
    if (!generation.isCurrent())
        throw AccountSwitchedException();
    co_return co_await m_parts.services.chats.toggleReaction(messageId, emoji);
}

// Where the service counts the reactions, only its answer tells what they are.
QCoro::Task<bool> ReactionState::askService(qint64 chatId, qint64 messageId, QString emoji)
{
    const Turn generation = m_parts.session.generation.current();
    try {
        const auto answer = co_await toggleThere(messageId, emoji);
        const QJsonValue reactions = answer ? answer->value("reactions") : QJsonValue();
        if (!generation.isCurrent())
            co_return false;
        emit m_parts.provider.reactionAccepted(emoji);
        // An answer without a list still counts as accepted; the reactions shown then stay as they
        // were.
        if (reactions.isArray()) {
            store(chatId, messageId, json::records<Reaction>(reactions));
            m_parts.notify();
        }
        // Unlike on the other path, true here also covers a reaction that was removed.
        co_return true;
    } catch (const std::exception &failure) {
        qWarning("[ChatProvider] toggleReaction channel error: %s", failure.what());
        if (generation.isCurrent())
            emit m_parts.provider.reactionFailed(chatId);
    }
    co_return false;
}

QCoro::Task<bool> ReactionState::tellService(qint64 chatId, qint64 messageId, QString emoji, bool add)
{
    const Turn generation = m_parts.session.generation.current();
    // A choice that is in the outbox counts as taken, because sending it is then the worker's
    // task. If it cannot be queued, the direct request below is tried.
    if (m_parts.sender.isOutboxOpen()) {
        try {
            co_await m_parts.services.outbox.enqueueReact(add, chatId, emoji, messageId);
            DebugLogService::v2(QStringLiteral("toggleReaction(v2): msg=%1 emoji=%2 add=%3")
                                    .arg(QString::number(messageId), emoji, add ? "true" : "false"));
            // The entry is already queued when the account has changed, so the result stays true
            // and only the push to the worker is left out.
            if (generation.isCurrent())
                m_parts.services.worker.tick();
            co_return true;
        } catch (const std::exception &failure) {
            DebugLogService::v2(QStringLiteral("toggleReaction(v2) enqueue failed: %1 — fallback to v1")
                                    .arg(QString::fromUtf8(failure.what())), true);
        }
    }
    if (!generation.isCurrent())
        co_return false;
    try {
        co_await toggleThere(messageId, emoji);
        if (add && generation.isCurrent())
            emit m_parts.provider.reactionAccepted(emoji);
        co_return true;
    } catch (const std::exception &failure) {
        qWarning("[ChatProvider] toggleReaction API error: %s", failure.what());
    }
    // Stands after the handler because co_await is not allowed inside one.
    if (generation.isCurrent())
        co_await takeBack(chatId, messageId, emoji, add);
    co_return false;
}

// Nobody else sees it, so neither does its author: at once, and then what the service has in its place.
QCoro::Task<> ReactionState::takeBack(qint64 chatId, qint64 messageId, QString emoji, bool wasAdded)
{
    if (!m_parts.services.reactionGuard.forget(messageId, wasAdded ? emoji : QString()))
        co_return;                          // the user has chosen anew since
    const Turn generation = m_parts.session.generation.current();
    const qint64 me = m_parts.session.currentUserId.value_or(0);
    m_parts.messages.updateMessageInBothCaches(chatId, messageId, [=](Message message) {
        const auto isMine = [me](const Reaction &reaction) { return reaction.userId == me; };
        const bool hasMine = std::any_of(message.reactions.cbegin(), message.reactions.cend(), isMine);
        // Only the failed emoji is taken out. If B replaced A and B fails, the message shows no
        // own reaction until the fetched list below brings A back.
        if (wasAdded)
            message.reactions.removeIf([&](const Reaction &reaction) { return isMine(reaction) && reaction.emoji == emoji; });
        else if (!hasMine)
            message.reactions.append(Reaction{.emoji = emoji, .userId = me});
        return message;
    });
    m_parts.notify();
    emit m_parts.provider.reactionFailed(chatId);
    const auto server = co_await m_parts.fetcher.fetchMessage(chatId, messageId);
    // A choice made during the fetch is newer than the fetched list, which would hide it.
    if (!generation.isCurrent() || !server || m_parts.services.reactionGuard.isRemembered(messageId))
        co_return;
    store(chatId, messageId, server->reactions);
    m_parts.notify();
}

// Replaces the reactions outright, whereas storeTold also takes the own marks of the held message
// into account.
void ReactionState::store(qint64 chatId, qint64 messageId, const QList<Reaction> &reactions)
{
    m_parts.messages.updateMessageInBothCaches(chatId, messageId, [reactions](const Message &message) {
        Message changed = message;
        changed.reactions = reactions;
        return changed;
    });
}

void ReactionState::storeTold(qint64 chatId, qint64 messageId, const QList<Reaction> &told)
{
    m_parts.messages.updateMessageInBothCaches(chatId, messageId, [told](const Message &message) {
        Message changed = message;
        // Worked out inside the update, so that the reactions held at that very moment are used
        // and not an earlier copy.
        changed.reactions = Reaction::withOwnMarks(told, message.reactions);
        return changed;
    });
}

// What others do

void ReactionState::handleReactionChanged(const SocketEvent &event)
{
    const QJsonValue inner = event.data["data"];
    // The payload may lie flat in the event, or under "data" as an object or as a string of JSON.
    const QJsonObject data = inner.isUndefined() ? event.data
        : inner.isString() ? json::parseObject(inner.toString().toUtf8()) : inner.toObject();
    const auto messageId = json::looseInt(data["message_id"]);
    if (!messageId || !data["reactions"].isArray())
        return;
    // Reconciled before changeOf compares the counts, so that the comparison is made with the list
    // that will be shown.
    const QList<Reaction> reactions =
        m_parts.services.reactionGuard.reconcile(*messageId, json::records<Reaction>(data["reactions"]));
    const qint64 reactorId = json::looseInt(data["user_id"]).value_or(0);
    const auto chatId = m_parts.messages.chatOfMessage(*messageId);
    // Without a known chat the message may still be held as a distant one. If neither place has
    // it, the event must name its chat, or it is passed over.
    const MessagePtr message = chatId ? m_parts.messages.findLoadedMessage(*chatId, *messageId)
                                      : m_parts.messages.findDistant(*messageId);
    if (message)
        apply(changeOf(*message, reactorId, reactions));
    else if (const auto itsChat = event.channelChatId())
        inBackground(takeUnloaded(*itsChat, *messageId, reactorId, reactions));
}

// An open chat shows more than is loaded. What is stored is read and changed in one go: the log of events, which tells of
// the same, finds nothing new then.
QCoro::Task<> ReactionState::takeUnloaded(qint64 chatId, qint64 messageId, qint64 reactorId, QList<Reaction> reactions)
{
    const Turn session = m_parts.session.generation.current();
    // The reading is begun before storeTold and awaited after it. The other way round, changeOf
    // would compare the new list with itself and find nothing added.
    auto reading = m_parts.services.database.findMessage(messageId);
    storeTold(chatId, messageId, reactions);
    const std::optional<Message> before = co_await reading;
    // The message may have been deleted during the reading, and then nobody should be told of it.
    if (!session.isCurrent() || m_parts.messages.isGone(chatId, messageId))
        co_return;
    if (before)
        tellOf(changeOf(*before, reactorId, reactions));
    else
        lookUp({chatId, messageId, reactorId});
}

ReactionState::Change ReactionState::changeOf(const Message &before, qint64 reactorId, const QList<Reaction> &reactions) const
{
    const ChatSession &session = m_parts.session;
    // Judged by number alone: going from 2 to 3 is an addition, while one emoji swapped for
    // another leaves 2 and is none.
    const bool isAdded = reactions.size() > before.reactions.size();
    return {before.chatId, before.id, reactorId, reactions, isAdded,
            isAdded && session.isMe(before.userId) && !session.isMe(reactorId)};
}

void ReactionState::onV2ReactionApplied(const ReactionApplied &change)
{
    const MessagePtr loaded = m_parts.messages.findLoadedMessage(change.chatId, change.messageId);
    const MessagePtr known = loaded ? loaded : m_parts.messages.findDistant(change.messageId);
    const Unknown reaction{change.chatId, change.messageId, change.actorUserId.value_or(0),
                           known ? std::optional(known->reactions.size()) : std::nullopt};
    // Without a list, a removal matters only for a message that is held here, whose reactions must
    // be brought up to date. For an unknown one there is nothing to change.
    if (change.reactionsJson.isEmpty()) {                           // told without the others
        if (change.isAdded || known)
            lookUp(reaction);
        return;
    }
    const QJsonDocument told = QJsonDocument::fromJson(change.reactionsJson);
    if (told.isNull())
        qWarning("[ChatProvider] V2 reaction parse failed: the list is no JSON");
    const QList<Reaction> reactions =
        m_parts.services.reactionGuard.reconcile(change.messageId, json::records<Reaction>(told.array()));
    if (!change.isOwnMessage && !loaded) {
        storeTold(change.chatId, change.messageId, reactions);      // it may be on its way in a page that is older
        // Only an addition can be news to the user, so a removal ends with the stored list.
        if (change.isAdded)
            lookUp(reaction);
        return;
    }
    // An event without an actor does not count as another's, so it raises no news.
    const bool isByAnother = change.actorUserId && !m_parts.session.isMe(*change.actorUserId);
    apply({change.chatId, change.messageId, change.actorUserId.value_or(0), reactions, change.isAdded,
           change.isAdded && change.isOwnMessage == true && isByAnother});
}

// Only the service knows whose message from long ago it is.
void ReactionState::lookUp(const Unknown &reaction)
{
    // The turn is not current when no lookup runs or when one runs for an earlier account. In the
    // first case the list is empty anyway.
    if (!m_lookingUp.isCurrent())
        m_unknown.clear();                  // another account's
    const auto isSame = [&](const Unknown &other) { return other.messageId == reaction.messageId; };
    const bool isMine = m_parts.session.isMe(reaction.reactorId);
    // The first entry is the one already asked for, so an own choice skips it in the search for
    // duplicates. With message 5 on its way, a new own choice on 5 is queued again, but another
    // user's reaction on 5 is not.
    const int asked = isMine && !m_unknown.isEmpty();       // the answer on its way may be older than the latest choice
    // An own reaction is no news, and without countBefore no held message needs its list either. A
    // known count of 0 still counts as known.
    if ((isMine && !reaction.countBefore) || std::any_of(m_unknown.cbegin() + asked, m_unknown.cend(), isSame))
        return;
    m_unknown.append(reaction);
    if (!m_lookingUp.isCurrent())
        inBackground(lookUpAll());
}

QCoro::Task<> ReactionState::lookUpAll()
{
    // Set before the first wait, so that lookUp adds to the running loop and does not start a
    // second one.
    const Turn session = m_lookingUp = m_parts.session.generation.current();
    while (!m_unknown.isEmpty()) {
        const Unknown reaction = m_unknown.first();
        const auto message = co_await m_parts.fetcher.fetchMessage(reaction.chatId, reaction.messageId);
        // The queue is left untouched, since by now it may belong to the next account.
        if (!session.isCurrent())
            co_return;
        // Removed only after the answer, because lookUp relies on the first entry being the one
        // under way. The loop works on a copy, so entries added meanwhile do no harm.
        m_unknown.removeFirst();
        if (message)
            takeLookedUp(reaction, *message);
    }
    m_lookingUp = {};
}

void ReactionState::takeLookedUp(const Unknown &reaction, const Message &message)
{
    const auto isTheirs = [&](const Reaction &one) { return one.userId == reaction.reactorId; };
    const bool isThere = std::any_of(message.reactions.cbegin(), message.reactions.cend(), isTheirs);
    // An empty countBefore compares as less than any number, so then isThere alone tells whether
    // the reaction exists. With a known count of 2, an answer with 3 is news and one with 2 is
    // not.
    const bool isNews = !m_parts.session.isMe(reaction.reactorId) && reaction.countBefore < message.reactions.size();
    // Kept so that the next reaction to this message finds it and its author without another
    // lookup.
    if (!m_parts.messages.findLoadedMessage(reaction.chatId, message.id))
        m_parts.messages.noteDistant({message});
    // A known count means that the message was held here and its shown reactions need replacing.
    // The fetched list may be older than the user's latest choice, hence the guard.
    if (reaction.countBefore) {
        store(reaction.chatId, message.id, m_parts.services.reactionGuard.reconcile(message.id, message.reactions));
        m_parts.notify();
    }
    if (!isThere || !isNews || !m_parts.session.isMe(message.userId))
        return;
    noteUnseen(reaction.chatId, message.id);
    m_parts.notify();
    emit m_parts.provider.ownMessageReaction(message.id, reaction.reactorId);
}

void ReactionState::apply(const Change &change)
{
    // Stored first, so that whoever hears the signals from tellOf reads the new reactions.
    storeTold(change.chatId, change.messageId, change.reactions);
    tellOf(change);
}

void ReactionState::tellOf(const Change &change)
{
    const auto isCounted = [](const Reaction &reaction) { return reaction.userId == 0; };
    // A counted list does not say which emoji is the user's own, so the message is fetched. The
    // present size goes along as countBefore, which makes takeLookedUp store the result.
    if (m_parts.session.isMe(change.reactorId) && std::any_of(change.reactions.cbegin(), change.reactions.cend(), isCounted))
        lookUp({change.chatId, change.messageId, change.reactorId, change.reactions.size()});       // which one is it now?
    // After a new change, the message may be listed as unseen again.
    m_seen.remove(change.messageId);
    const auto isMine = [this](const Reaction &reaction) { return m_parts.session.isMe(reaction.userId); };
    if (change.isNews) {
        // When only own reactions or none are left, nothing unseen remains on the message. With
        // one by another user still there, the entry stays.
        noteUnseen(change.chatId, change.messageId);
    } else if (!change.isAdded && std::all_of(change.reactions.cbegin(), change.reactions.cend(), isMine)) {
        forgetUnseen(change.chatId, {change.messageId});
        m_parts.chatLoader.noteLostReaction(change.chatId);
    }

    m_parts.notify();
    emit m_parts.provider.reactionChanged(change.messageId, change.reactorId);
    if (change.isNews)
        emit m_parts.provider.ownMessageReaction(change.messageId, change.reactorId);
}

// Reactions that the user has not seen

ReactionState::UnseenByChat &ReactionState::unseen()
{
    // Kept per account, so a switch does not mix the lists; without a signed-in user the key is 0.
    // This creates a missing entry, which the const getter below avoids by using value().
    return m_unseen[m_parts.session.currentUserId.value_or(0)];
}

QList<qint64> ReactionState::getUnseenReactionIds(qint64 chatId) const
{
    return m_unseen.value(m_parts.session.currentUserId.value_or(0)).value(chatId);
}

// Of those that came while the program was closed only the number may be known: the newest messages are the likeliest.
// It is the number of reactions, and one message may have several.
void ReactionState::findUnseen(qint64 chatId)
{
    const ChatPtr chat = m_parts.list.getChat(chatId);
    // The token lives as long as a tellSeen is running for the chat. Until then the chat's number
    // may still include what has just been seen.
    const bool isBeingCounted = !m_recounts.value(chatId).expired();
    if (!chat || isBeingCounted || chat->unseenReactionsCount <= getUnseenReactionIds(chatId).size())
        return;
    const auto isByAnother = [this](const Reaction &reaction) { return !m_parts.session.isMe(reaction.userId); };
    const auto countAt = [isByAnother](const Message &message) {
        return qsizetype(std::count_if(message.reactions.cbegin(), message.reactions.cend(), isByAnother));
    };
    const MessageList messages = m_parts.messages.getAllMessages(chatId);
    QList<qint64> &ids = unseen()[chatId];
    qsizetype missing = chat->unseenReactionsCount;
    for (const qint64 id : std::as_const(ids)) {
        const MessagePtr message = m_parts.messages.findLoadedMessage(chatId, id);
        // A listed message that is not loaded counts as one reaction. With a total of 5, one
        // listed message with 3 reactions by others and one not loaded, 5 - 3 - 1 = 1 is still
        // missing.
        missing -= std::max<qsizetype>(1, message ? countAt(*message) : 0);
    }
    // Stops as soon as the number is covered. A message with 2 reactions takes missing from 1 to
    // -1, and older ones are not looked at.
    for (auto place = messages.rbegin(); place != messages.rend() && missing > 0; ++place) {
        const Message &message = **place;
        const qsizetype count = countAt(message);
        if (count == 0 || !m_parts.session.isMe(message.userId) || m_seen.contains(message.id) || ids.contains(message.id))
            continue;
        ids.append(message.id);
        missing -= count;
    }
    // Asking for the list above may have created an empty one, which must not stay behind as an
    // entry.
    if (ids.isEmpty())
        unseen().remove(chatId);
}

void ReactionState::noteUnseen(qint64 chatId, qint64 messageId)
{
    m_parts.changes.noteReaction(chatId);
    m_seen.remove(messageId);
    QList<qint64> &ids = unseen()[chatId];
    // Removing before prepending moves a message that is already listed to the front and avoids a
    // duplicate.
    ids.removeOne(messageId);
    ids.prepend(messageId);
}

void ReactionState::addUnseenReaction(qint64 chatId, qint64 messageId)
{
    // With the chat open before the user, the reaction is not unseen.
    if (m_parts.session.isLookingAt(chatId))
        return;
    noteUnseen(chatId, messageId);
    m_parts.notify();
    emit m_parts.provider.ownMessageReaction(messageId, 0);
}

void ReactionState::consumeUnseenReaction(qint64 chatId, qint64 messageId)
{
    // Read before forgetUnseen takes the entry out, as it decides below whether anything visible
    // has changed.
    const bool wasListed = getUnseenReactionIds(chatId).contains(messageId);
    forgetUnseen(chatId, {messageId});
    const ChatPtr chat = m_parts.list.getChat(chatId);
    const bool isCounted = chat && chat->unseenReactionsCount > 0;
    if (isCounted) {
        m_parts.list.patchChat(chatId, [](const Chat &chat) {
            Chat changed = chat;
            // Lowered by one at once, and only from above 0, so it cannot turn negative. The
            // service's own number follows through tellSeen.
            --changed.unseenReactionsCount;
            return changed;
        });
    }
    if (wasListed || isCounted)
        m_parts.notify();
    // Keeps findUnseen from listing the message again while the chat's number still hints at
    // something unseen.
    m_seen.insert(messageId);
    inBackground(tellSeen(chatId, messageId, isCounted));
}

// What was taken for unseen may have been another message's reaction, or one of several: the service knows how many are left.
QCoro::Task<> ReactionState::tellSeen(qint64 chatId, qint64 messageId, bool isCounted)
{
    const Turn session = m_parts.session.generation.current();
    // Calls for the same chat share one token through the weak pointer in m_recounts. It expires
    // when the last of them has finished, refresh included, and findUnseen holds back until then.
    std::shared_ptr<void> recount = m_recounts.value(chatId).lock();
    if (isCounted && !recount)
        m_recounts[chatId] = recount = std::make_shared<int>();
    m_parts.changes.noteReaction(chatId);
    co_await m_parts.services.chats.markReactionsSeen(chatId, messageId);
    if (session.isCurrent() && isCounted)
        co_await m_parts.chatLoader.refreshChatInfo(chatId);
}

void ReactionState::forgetUnseen(qint64 chatId, const QList<qint64> &messageIds)
{
    const auto ids = unseen().find(chatId);
    if (ids == unseen().end())
        return;
    // An empty list of ids means all messages of the chat.
    ids->removeIf([&](qint64 id) { return messageIds.isEmpty() || messageIds.contains(id); });
    if (!ids->isEmpty())
        return;
    unseen().erase(ids);
    // Sent only when the last entry goes, not for a chat that had none, and after the erasing, so
    // that receivers find the list already empty.
    emit m_parts.notices.noReactionIn(chatId);
}

// Who read a message

QCoro::Task<ReadReceiptInfo> ReactionState::getMessageReads(qint64 chatId, qint64 messageId)
{
    // A temporary id that has no real one yet becomes 0, which is answered below without a
    // request.
    if (messageId < 0)
        messageId = m_parts.temps.realIdForTemp(messageId).value_or(0);
    if (messageId == 0)
        co_return ReadReceiptInfo();        // nobody else has it yet
    try {
        const QJsonObject answer = co_await m_parts.services.chats.getMessageReads(chatId, messageId);
        co_return ReadReceiptInfo::fromJson(answer);
    } catch (const std::exception &failure) {
        // A failure is logged and gives the same empty result as a message that has not been sent.
        qWarning("[ChatProvider] getMessageReads error: %s", failure.what());
    }
    co_return ReadReceiptInfo();
}
