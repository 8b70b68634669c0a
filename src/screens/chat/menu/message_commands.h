#pragma once

#include "deletion_choice.h"
#include "message_menu_item.h"
#include "message_readers.h"
#include "screens/chat/files/file_commands.h"
#include "screens/chat/stickers/sticker_commands.h"
#include "utils/turns.h"
#include "widgets/toast/app_toast.h"

#include <QCoroTask>
#include <QQuickItem>

class ConversationMessages;
class MessageRowItem;
class SessionProviders;
class Texts;

// What the user does with the messages of an open chat, beside writing. What the service refuses is as it was before,
// and the user is told.
class MessageCommands : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to an open chat")
    Q_MOC_INCLUDE("screens/chat/bubble/message_row_item.h")
    Q_PROPERTY(MessageReaders *readers READ readers CONSTANT)
    Q_PROPERTY(FileCommands *files READ files CONSTANT)
    Q_PROPERTY(StickerCommands *stickers READ stickers CONSTANT)

public:
    MessageCommands(SessionProviders &providers, AppToast &toast, const Texts &texts, ConversationMessages &messages, qint64 chatId);

    Q_INVOKABLE QVariantList menuOf(const MessagePtr &message, bool isLifted = false);     // messageMenuItems; asks for the readers, too
    MessageReaders *readers() { return &m_readers; }
    FileCommands *files() { return &m_files; }
    StickerCommands *stickers() { return &m_stickers; }
    Q_INVOKABLE DeletionChoice deletionOf(const MessagePtr &message) const;

    // What was chosen in the menu. The row has gone when it is out of sight.
    Q_INVOKABLE void run(const MessageMenuItem &item, const MessagePtr &message, MessageRowItem *row);

    Q_INVOKABLE void react(const MessagePtr &message, const QString &emoji);
    Q_INVOKABLE void logFlight(const MessagePtr &message, const QRectF &from, const QPointF &to) const;    // of an emoji to it
    Q_INVOKABLE bool isMine(qint64 messageId) const;
    Q_INVOKABLE bool canDelete(qint64 messageId) const;                    // from where it is looked at
    Q_INVOKABLE void askToDelete(qint64 messageId);
    Q_INVOKABLE void remove(const MessagePtr &message, bool forEveryone);  // an album as a whole
    Q_INVOKABLE void report(const MessagePtr &message, const QString &reason);

signals:
    void menuWanted(MessageRowItem *row, QQuickItem *bubble, const QPointF &pointer);
    void liftedMenuWanted(MessageRowItem *row, QQuickItem *bubble);
    void copyWanted(const QString &text);
    void readersWanted();
    void deletionWanted();
    void deletionWantedOf(const MessagePtr &message);                      // without its menu
    void reportWanted();

private:
    void copy(const Message &message, MessageRowItem *row);
    bool isSharingLive(const Message &message) const;
    void copyPictures(const Message &message);
    QCoro::Task<> toggleReaction(qint64 messageId, QString emoji);
    QCoro::Task<> sendReport(qint64 messageId, QString reason);

    SessionProviders &m_providers;
    AppToast &m_toast;
    const Texts &m_texts;
    ConversationMessages &m_messages;
    const qint64 m_chatId;
    MessageReaders m_readers;
    FileCommands m_files;
    StickerCommands m_stickers;
    Turns m_life;
};
