#pragma once

#include "merge_facts.h"

// The messages that a conversation shows: its own copy, oldest first, into which every new version of the chat's
// messages is merged. While the list shows the surroundings of an old message, new versions wait aside.
class DisplayedMessages
{
public:
    struct Outcome
    {
        bool isChanged = false;                 // the list must be shown anew
        bool reveals = false;                   // there is something to see, or surely nothing
        QList<qint64> gliding;                  // the newest messages, for the glide to be armed with
        bool opensGlideWindow = false;
        std::optional<QDateTime> newestSeen;
        bool hasVanished = false;               // some are shown that the source no longer has: merge again after grace
    };
    static constexpr std::chrono::seconds grace{30};

    explicit DisplayedMessages(std::function<void(const QString &)> trace = [](const QString &) {}) : m_trace(std::move(trace)) {}

    const MessageList &messages() const { return m_messages; }
    int indexOf(qint64 id) const;               // -1 when it isn't there

    void open(const MessageList &window);       // shows what is in memory when the chat is opened
    // What is in memory once it has been loaded. Answers whether the list must be shown anew.
    bool seed(const MessageList &window, const MergeFacts &facts);
    Outcome sync(const MessageList &incoming, const MergeFacts &facts);
    bool hasDeferred() const { return m_deferred.has_value(); }
    Outcome release(const MergeFacts &facts);   // merges what came while the screen was held
    void removeLocally(qint64 id);              // from the next merge on
    MessageList withReplies(const MessageList &messages, const MergeFacts &facts) const;

    // How a message comes in. Its delegate takes the marks when it is made.
    bool takeAppear(qint64 id) { return m_appearIds.remove(id); }
    bool takeSendFlight(qint64 id) { return m_sendFlightIds.remove(id); }
    bool isGliding(qint64 id) const { return m_glidingIds.contains(id); }
    void closeGlideWindow();
    // These did not glide after all. Answers whether some appear instead.
    bool onGlideSkipped(const QList<qint64> &ids, const std::function<bool(qint64)> &isBuilt);

    // The id under which a confirmed message was shown before; 0 = none.
    qint64 formerId(const Message &message, const MergeFacts &facts) const;

    // The surroundings of an old message
    std::optional<qint64> anchorMessageId() const { return m_anchorMessageId; }
    void enterAnchor(qint64 id, const MessageList &around);
    void extendAnchor(const MessageList &page, bool isOlder);
    const MessageList &around() const { return m_around; }                  // also those that were deleted meanwhile
    // Takes in how some of them are stored now, and what was deleted. Answers whether the list must be shown anew.
    bool refreshAnchor(const MessageList &stored, const MergeFacts &facts);
    bool isAllGone() const;                     // all of them were deleted; none is merely hidden
    void exitAnchor();
    bool reachesParked() const;                 // its newest message is the chat's newest

private:
    bool isRemoved(const Message &message, const MergeFacts &facts) const;
    MessageList withoutRemoved(const MessageList &incoming, const MergeFacts &facts) const;
    bool keepVanished(MessageList &merged, const MessageList &incoming, const MergeFacts &facts);
    MessageList newMessages(const MessageList &merged) const;
    QList<qint64> glideInsert(const MessageList &merged, const MessageList &added, const MergeFacts &facts) const;
    bool markFirstSent(const MessageList &merged, const MergeFacts &facts);
    void markAppearing(const MessageList &added, const MergeFacts &facts);
    void noteSeen(const MessageList &merged);
    bool looksTheSame(const MessageList &merged) const;
    void show(const MessageList &merged);
    void noteOperations(const MessageList &messages);

    std::function<void(const QString &)> m_trace;
    MessageList m_messages;
    QSet<qint64> m_displayedIds;                // of the last version; others are new
    QHash<qint64, QDateTime> m_firstSeenAt;
    bool m_isAwaitingFirstLoad = true;          // until then nothing is new
    std::optional<MessageList> m_deferred;
    QSet<qint64> m_locallyRemovedIds;
    QHash<QString, qint64> m_operations;        // temporary ids, shown now or a version ago, by the client's operations

    QSet<qint64> m_appearIds;
    QSet<qint64> m_glidingIds;
    QSet<qint64> m_sendFlightIds;

    std::optional<qint64> m_anchorMessageId;
    MessageList m_parked;
    MessageList m_around;
    QSet<qint64> m_goneIds;                     // of those around; a refused deletion brings them back
};
