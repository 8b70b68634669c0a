#pragma once

#include "conversation_messages.h"
#include "effects/text_effect.h"
#include "message_look.h"
#include "utils/timer.h"

#include <QQuickItem>

// One row of a conversation, as its message and those around it ask for. Give it `messages`; the list gives the rest.
class MessageRowItem : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(ConversationMessages *messages MEMBER m_messages WRITE setMessages NOTIFY messagesChanged REQUIRED)
    Q_PROPERTY(qint64 recordId MEMBER m_recordId NOTIFY recordIdChanged)
    Q_PROPERTY(MessagePtr message MEMBER m_message WRITE setMessage NOTIFY messageChanged)
    Q_PROPERTY(MessageLook look READ look NOTIFY lookChanged)
    Q_PROPERTY(QString writtenText READ writtenText NOTIFY lookChanged)             // with its marks
    Q_PROPERTY(QString cardText READ cardText NOTIFY lookChanged)                   // while it is dragged
    Q_PROPERTY(bool isRevealed MEMBER m_isRevealed NOTIFY revealedChanged)          // what its text's spoilers hide
    Q_PROPERTY(TextEffect *textEffect READ textEffect NOTIFY textEffectChanged)     // null: its text stands still
    Q_PROPERTY(bool isJustEdited READ isJustEdited NOTIFY justEditedChanged)        // for a moment after each edit

    Q_PROPERTY(bool hasReactions READ hasReactions NOTIFY lookChanged)              // or had some since the row was made
    Q_PROPERTY(bool gotReactions READ gotReactions NOTIFY lookChanged)              // the first came after that

    // How the message came in; settled when the row is made
    Q_PROPERTY(bool appears READ appears NOTIFY entranceChanged)
    Q_PROPERTY(bool fadesAsItAppears READ fadesAsItAppears NOTIFY entranceChanged)
    Q_PROPERTY(bool fadesAlone READ fadesAlone NOTIFY entranceChanged)

    // How it goes when it is deleted
    Q_PROPERTY(bool isBurnt READ isBurnt NOTIFY leavingChanged)
    Q_PROPERTY(bool isFolding READ isFolding NOTIFY leavingChanged)                 // its room closes
    Q_PROPERTY(bool isFoldingSlowly READ isFoldingSlowly NOTIFY leavingChanged)

public:
    using QQuickItem::QQuickItem;

    ConversationMessages *messages() const { return m_messages; }
    void setMessages(ConversationMessages *messages);
    void setMessage(const MessagePtr &message);
    const MessagePtr &message() const { return m_message; }
    const MessageLook &look() const { return m_look; }
    QString writtenText() const;
    QString cardText() const;
    TextEffect *textEffect() const { return m_textEffect.get(); }
    bool isJustEdited() const { return m_editing.isActive(); }
    bool hasReactions() const { return m_hasReactions; }
    bool gotReactions() const { return m_gotReactions; }
    bool appears() const { return m_entrance.appears; }
    bool fadesAsItAppears() const { return m_entrance.fade == ConversationMessages::Entrance::AsItAppears; }
    bool fadesAlone() const { return m_entrance.fade == ConversationMessages::Entrance::Alone; }
    bool isBurnt() const { return m_leaving.isBurnt; }
    bool isFolding() const { return m_leaving.isFolding; }
    bool isFoldingSlowly() const { return m_leaving.isSlow; }

    Q_INVOKABLE void copy();                                // what is selected in it, else all of its text

signals:
    void messagesChanged();
    void recordIdChanged();
    void messageChanged();
    void lookChanged();
    void revealedChanged();
    void textEffectChanged();
    void justEditedChanged();
    void entranceChanged();
    void leavingChanged();

protected:
    void componentComplete() override;
    void itemChange(ItemChange change, const ItemChangeData &data) override;

private:
    void refresh();                                         // when something that it shows has changed
    void rebuild();
    void leave();
    void takeEffect();                                      // the message's own
    void playEffect();                                      // once somebody sees it

    QPointer<ConversationMessages> m_messages;
    qint64 m_recordId = 0;
    MessagePtr m_message;
    MessageSurroundings m_around;
    MessageLook m_look;
    bool m_isRevealed = false;
    std::unique_ptr<TextEffect> m_textEffect;
    bool m_hasReactions = false;
    bool m_gotReactions = false;
    ConversationMessages::Entrance m_entrance;
    MessageDeletion::Leaving m_leaving;
    Timer m_editing;
    Timer m_clock;                                          // until a slow message says that it is slow
};
