#pragma once

#include "models/read_receipt.h"
#include "services/sync/event_batch.h"
#include "services/transport/web_socket_service.h"
#include "utils/turnstile.h"

struct ChatParts;

// Reactions to messages, and those to own messages that the user has not seen.
class ReactionState
{
public:
    explicit ReactionState(ChatParts &parts) : m_parts(parts) {}

    // True: the user's reaction was added or changed; false: it was taken back, or refused.
    QCoro::Task<bool> toggleReaction(qint64 messageId, QString emoji, QString myAvatar, QString myName);
    // The service has refused this choice of the user's.
    QCoro::Task<> takeBack(qint64 chatId, qint64 messageId, QString emoji, bool wasAdded);
    void handleReactionChanged(const SocketEvent &event);
    void onV2ReactionApplied(const ReactionApplied &change);

    // Own messages to which somebody has reacted since the user saw them. The screen of an open chat knows what is in sight.
    QList<qint64> getUnseenReactionIds(qint64 chatId) const;        // newest first
    void findUnseen(qint64 chatId);                                 // among the loaded messages, where only a number is known
    void addUnseenReaction(qint64 chatId, qint64 messageId);
    void consumeUnseenReaction(qint64 chatId, qint64 messageId);
    void forgetUnseen(qint64 chatId, const QList<qint64> &messageIds = {});     // none = all of the chat

    QCoro::Task<ReadReceiptInfo> getMessageReads(qint64 chatId, qint64 messageId);      // never fails

private:
    struct Change                           // the service's list, whichever way it came
    {
        qint64 chatId;
        qint64 messageId;
        qint64 reactorId;                   // 0 = unknown
        QList<Reaction> reactions;
        bool isAdded;
        bool isNews;                        // somebody else's reaction to an own message
    };
    Change changeOf(const Message &before, qint64 reactorId, const QList<Reaction> &reactions) const;
    void apply(const Change &change);
    void tellOf(const Change &change);                              // which is stored
    QCoro::Task<> takeUnloaded(qint64 chatId, qint64 messageId, qint64 reactorId, QList<Reaction> reactions);
    void store(qint64 chatId, qint64 messageId, const QList<Reaction> &reactions);
    void storeTold(qint64 chatId, qint64 messageId, const QList<Reaction> &told);       // as everybody is told
    // Both answer whether the choice holds.
    QCoro::Task<bool> askService(qint64 chatId, qint64 messageId, QString emoji);
    QCoro::Task<bool> tellService(qint64 chatId, qint64 messageId, QString emoji, bool add);
    QCoro::Task<std::optional<QJsonObject>> toggleThere(qint64 messageId, QString emoji);
    void noteUnseen(qint64 chatId, qint64 messageId);
    QCoro::Task<> tellSeen(qint64 chatId, qint64 messageId, bool isCounted);

    struct Unknown                          // a reaction to a message that isn't here, or of which too little is told
    {
        qint64 chatId;
        qint64 messageId;
        qint64 reactorId;
        std::optional<qsizetype> countBefore = {};                  // of its reactions, where it was looked at earlier
    };
    void lookUp(const Unknown &reaction);
    QCoro::Task<> lookUpAll();
    void takeLookedUp(const Unknown &reaction, const Message &message);

    using UnseenByChat = QHash<qint64, QList<qint64>>;              // without empty lists
    UnseenByChat &unseen();

    ChatParts &m_parts;
    QHash<qint64, UnseenByChat> m_unseen;                           // by user: two accounts may share a chat
    QSet<qint64> m_seen;                                            // messages, since the last reaction to each
    QHash<qint64, std::weak_ptr<void>> m_recounts;                  // by chat: alive until the service has said how many are left
    QList<Unknown> m_unknown;
    Turn m_lookingUp;
    Turnstile m_calls{1};
};
