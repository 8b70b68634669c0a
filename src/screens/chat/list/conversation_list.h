#pragma once

#include "conversation_rows.h"
#include "date_badge.h"
#include "displayed_messages.h"
#include "glide_window.h"
#include "message_source.h"
#include "providers/chat/messages/chat_memory.h"
#include "widgets/list/endless_list.h"

class SessionProviders;

// The messages of an open chat in their list: kept equal to the chat's, extended towards older ones while the user
// scrolls up, and exchanged for the surroundings of an old message when the user jumps to it.
class ConversationList : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to an open chat")
    Q_PROPERTY(EndlessList *view READ view WRITE setView NOTIFY viewChanged)
    Q_PROPERTY(QAbstractItemModel *rows READ rows CONSTANT)
    Q_PROPERTY(DateBadge *dateBadge READ dateBadge CONSTANT)
    Q_PROPERTY(qreal bottomBarHeight MEMBER m_bottomBarHeight NOTIFY bottomBarHeightChanged)
    Q_PROPERTY(Content content READ content NOTIFY contentChanged)
    Q_PROPERTY(bool revealed READ isRevealed NOTIFY revealedChanged)
    Q_PROPERTY(bool jumping READ isJumping NOTIFY revealedChanged)         // hidden until the jump on opening is made
    Q_PROPERTY(bool showScrollDown READ showsScrollDown NOTIFY showScrollDownChanged)

public:
    enum Content { Messages, Loading, NoConnection, Empty };
    Q_ENUM(Content)

    // `isJumping`: the list stays hidden until jumpThenReveal() is done.
    ConversationList(SessionProviders &providers, GlideWindow &glideWindow, const Texts &texts, qint64 chatId,
                     bool isJumping);
    ~ConversationList() override;

    EndlessList *view() const { return m_view; }
    void setView(EndlessList *view);
    QAbstractItemModel *rows() { return &m_rows; }
    DateBadge *dateBadge() { return &m_dateBadge; }
    Content content() const { return m_content; }
    bool isRevealed() const { return m_isRevealed; }
    bool isJumping() const { return m_isJumping; }
    bool showsScrollDown() const { return m_showsScrollDown; }

    DisplayedMessages &displayed() { return m_displayed; }
    MessagePtr find(qint64 messageId) const;                // displayed, or only in memory; null = neither
    bool followsDatabase() const { return m_source.followsDatabase(); }    // else what is in memory

    // What the screen tells
    void seed();                                            // the messages in memory have come, or become more
    void merge();                                           // the newest version of the chat's messages, again
    void merge(const MessageList &incoming);
    void showSent(const QString &text);                     // the user's newest message, before it is stored
    void setHeld(bool isHeld);                              // nothing is merged while the page moves
    void setPendingDeletion(const QSet<qint64> &ids);       // hidden, and may come back
    void reveal();
    void savePlace();                                       // for the next time that the chat is opened

    // Jumps
    QCoro::Task<> scrollToMessage(qint64 id);
    QCoro::Task<> jumpThenReveal(qint64 id);
    void settleOnNotifiedMessage(qint64 id);
    Q_INVOKABLE void scrollToBottom();
    Q_INVOKABLE void scrollByPage(bool up);
    void exitAnchor();

signals:
    void viewChanged();
    void bottomBarHeightChanged();
    void contentChanged();
    void revealedChanged();
    void showScrollDownChanged();
    void replaced();                                        // other messages are displayed; the rows follow at once
    void shown();                                           // other messages, or the same in another form

private:
    MergeFacts facts() const;
    void apply(const DisplayedMessages::Outcome &outcome);
    void showRows();
    void restorePlace();
    void updateContent();
    void setShowsScrollDown(bool isShown);

    void onOffsetChanged();
    void onScrolled();
    QCoro::Task<> loadMoreMessages();
    QCoro::Task<> enterAnchor(qint64 id);
    QCoro::Task<> anchorLoadMore(bool isOlder);
    QCoro::Task<> refreshAnchor();
    void comeNear(qint64 id);

    SessionProviders &m_providers;
    GlideWindow &m_glideWindow;
    const qint64 m_chatId;
    DisplayedMessages m_displayed;
    MessageSource m_source;
    ConversationRows m_rows;
    DateBadge m_dateBadge;
    QPointer<EndlessList> m_view;
    qreal m_bottomBarHeight = 0;

    std::optional<ScrollPlace> m_place;         // where the user left the chat, until it is there again
    QSet<qint64> m_pendingDeletion;
    bool m_isHeld = false;
    Content m_content = Loading;
    bool m_isRevealed = false;
    bool m_isJumping;
    Timer m_opening;                                        // an empty chat says so only after a while
    Timer m_grace;                                          // of messages that have vanished
    Timer m_jumpLimit;                                      // nobody waits longer for the jump on opening

    bool m_showsScrollDown = false;
    bool m_isScrollingToBottom = false;
    bool m_hadOlder = false;                                // when the rows were shown
    bool m_anchorHasOlder = true;
    bool m_anchorHasNewer = true;
    bool m_isAnchorLoading = false;
    Turns m_jumps;                                          // a new jump ends the one before
    Turns m_anchors;                                        // moves on when the list shows another part of the chat
    Turns m_life;
};
