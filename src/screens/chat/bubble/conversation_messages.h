#pragma once

#include "message_selection.h"
#include "message_surroundings.h"
#include "providers/chat/list/chat_table.h"
#include "screens/chat/links/chat_door.h"
#include "screens/chat/media/inline_playback.h"
#include "screens/chat/media/media_frames.h"
#include "screens/chat/sounds/sound_file.h"
#include "screens/chat/reactions/fresh_reactions.h"
#include "screens/chat/selection/message_cursor.h"
#include "screens/chat/selection/message_deletion.h"
#include "screens/chat/selection/selected_messages.h"
#include "screens/media/media_tile.h"
#include "widgets/toast/app_toast.h"

#include <QCoroTask>

class ConversationList;
class LinkVisits;
class MessageCommands;
class SessionProviders;
class UploadTask;
class Texts;

// What the rows of an open chat know of it, and what they ask for.
class ConversationMessages : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to an open chat")
    Q_MOC_INCLUDE("screens/chat/links/link_visits.h")
    Q_MOC_INCLUDE("screens/chat/menu/message_commands.h")
    Q_PROPERTY(MessageCommands *commands READ commands CONSTANT)
    Q_PROPERTY(QString viewedUrl MEMBER m_viewedUrl NOTIFY viewedUrlChanged)        // of the picture that fills the window
    Q_PROPERTY(LinkVisits *visits READ visits CONSTANT)
    Q_PROPERTY(SelectedMessages *selected READ selected CONSTANT)
    Q_PROPERTY(MessageCursor *cursor READ cursor CONSTANT)
    Q_PROPERTY(MessageDeletion *deletion READ deletion CONSTANT)
    Q_PROPERTY(FreshReactions *reactions READ reactions CONSTANT)

public:
    // `opened` is the chat as it was when the user opened it.
    ConversationMessages(SessionProviders &providers, AppToast &toast, const Texts &texts, ConversationList &list,
                         const Chat &opened, QObject *parent = nullptr);
    ~ConversationMessages() override;

    ChatPtr chat() const;                                   // as it is known now
    MessagePtr find(qint64 messageId) const;                // displayed, or only in memory; null = neither
    MessageCommands *commands() const { return m_commands.get(); }
    LinkVisits *visits() const { return m_visits.get(); }
    SelectedMessages *selected() { return &m_selected; }
    MessageCursor *cursor() { return &m_cursor; }
    MessageDeletion *deletion() { return &m_deletion; }
    FreshReactions *reactions() { return &m_reactions; }
    const Texts &texts() const { return m_texts; }
    MessageSurroundings around(const Message &message) const;
    MessageSelection &selection() { return m_selection; }
    QList<qint64> siblings(qint64 messageId) const;         // its album's messages; else it alone
    Q_INVOKABLE QVariantList albumOf(qint64 messageId) const;       // the same, for QML
    Q_INVOKABLE bool isGone(qint64 messageId) const;        // deleted, perhaps by its author
    const MediaFrames &frames() const { return m_frames; }
    InlinePlayback &inlineVideos() { return m_inlineVideos; }
    Q_INVOKABLE void setScrolling(bool isScrolling) { m_inlineVideos.setScrollActive(isScrolling); }
    QList<MediaTile> pictures() const;                      // all that are known of the chat, oldest first
    void learnShape(const Attachment &file);
    UploadTask *uploadOf(qint64 messageId) const;           // null when nothing of it is under way
    void setTextScale(qreal scale) { m_textScale = scale; }         // before the first row asks
    void setSearch(const QString &query, qint64 currentHit);        // an empty query: no search

    // How a message comes in; only the first to ask is told.
    struct Entrance
    {
        bool appears = false;                               // grows and rises into its place
        enum { None, AsItAppears, Alone } fade = None;
    };
    Entrance takeEntrance(const Message &message);

    Q_INVOKABLE void toggleSelection(qint64 messageId) { m_selection.toggle(siblings(messageId)); }
    Q_INVOKABLE void toggleSingleSelection(qint64 messageId) { m_selection.toggle({messageId}); }     // one of an album
    Q_INVOKABLE void forwardTo(qint64 messageId) { emit forwardWanted(siblings(messageId)); }      // the user is asked where
    Q_INVOKABLE void jumpTo(qint64 messageId);
    Q_INVOKABLE void readOn(qint64 messageId);              // a very long text is shown a part at a time
    Q_INVOKABLE void retry(qint64 messageId);
    Q_INVOKABLE void playSound(const SoundFile &sound);
    Q_INVOKABLE void retryUpload(qint64 messageId);
    Q_INVOKABLE void cancelUpload(qint64 messageId);
    Q_INVOKABLE void openAuthor(qint64 userId);             // the personal chat with a member; it is made when there is none
    Q_INVOKABLE void openPerson(qint64 userId);             // only a chat that exists
    Q_INVOKABLE void openChat(qint64 chatId) { m_door.open(chatId); }

signals:
    void changed();
    void languageChanged();
    void viewedUrlChanged();
    void chatOpened(const Chat &chat);                      // it is to be shown
    void answerWanted(const MessagePtr &message);
    void editWanted(const MessagePtr &message);
    void pinToggleWanted(const MessagePtr &message);
    void forwardWanted(const QList<qint64> &messageIds);

private:
    bool isMine(const Message &message) const;
    const User *memberOf(const Chat &chat, qint64 userId) const;
    QHash<qint64, QString> reactingAvatars(const Message &message, const Chat &chat) const;
    void takeSender(MessageSurroundings &around, const Message &message, const Chat &chat) const;
    void index();

    SessionProviders &m_providers;
    AppToast &m_toast;
    const Texts &m_texts;
    ConversationList &m_list;
    const ChatPtr m_opened;
    QHash<qint64, qsizetype> m_places;                      // in the list, by id
    QHash<qint64, MessageList> m_albums;                    // of those that are part of one
    mutable QList<User> m_members;                          // as they were when somebody was last looked for
    mutable QHash<qint64, qsizetype> m_memberPlaces;        // among them, by id
    MessageSelection m_selection;
    const MediaFrames m_frames;
    InlinePlayback m_inlineVideos;
    QString m_viewedUrl;
    SelectedMessages m_selected;
    MessageCursor m_cursor;
    MessageDeletion m_deletion;
    FreshReactions m_reactions;
    qreal m_textScale = 1;
    QHash<qint64, int> m_textParts;                         // that are shown, by the message's id; else one
    QString m_query;
    qint64 m_currentHit = 0;
    ChatDoor m_door;
    const std::unique_ptr<MessageCommands> m_commands;
    const std::unique_ptr<LinkVisits> m_visits;
};
