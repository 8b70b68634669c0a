#pragma once

#include "bottom_bar.h"
#include "open_screens.h"
#include "page_rest.h"
#include "screens/chat/bubble/conversation_messages.h"
#include "screens/chat/composer/composer.h"
#include "screens/chat/list/conversation_list.h"
#include "screens/chat/panels/chooser.h"
#include "screens/chat/pins/pinned_bar.h"
#include "screens/chat/previews/file_drop.h"
#include "screens/chat/previews/send_previews.h"
#include "screens/chat/recording/voice_messages.h"
#include "screens/chat/sending/file_picking.h"
#include "screens/chat/sending/file_sending.h"
#include "screens/chat/sending/pasting.h"
#include "screens/chat/search/chat_search.h"

#include <QQuickItem>

// The screen of one open chat, from its opening to its closing. Give it the chat's record; it is open once it is made.
class ChatScreenItem : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(ChatPtr record MEMBER m_record NOTIFY recordChanged REQUIRED)  // as it was known when it was opened
    Q_PROPERTY(qint64 targetMessageId MEMBER m_targetMessageId)             // 0 = none in particular
    Q_PROPERTY(qreal textScale MEMBER m_textScale NOTIFY textScaleChanged)
    Q_PROPERTY(bool isFromNotification MEMBER m_isFromNotification)
    Q_PROPERTY(bool isArriving MEMBER m_isArriving NOTIFY arrivingChanged)  // the page still slides in
    Q_PROPERTY(bool showsRoundRecorder MEMBER m_showsRoundRecorder NOTIFY roundRecorderChanged)

    Q_PROPERTY(bool isOpen READ isOpen NOTIFY opened)
    Q_PROPERTY(qint64 chatId READ chatId CONSTANT)
    Q_PROPERTY(ConversationList *list READ list NOTIFY opened)
    Q_PROPERTY(ConversationMessages *messages READ messages NOTIFY opened)
    Q_PROPERTY(PinnedBar *pins READ pins NOTIFY opened)
    Q_PROPERTY(ChatSearch *search READ search NOTIFY opened)
    Q_PROPERTY(Composer *composer READ composer NOTIFY opened)
    Q_PROPERTY(Choosers *choosers READ choosers NOTIFY opened)
    Q_PROPERTY(FileSending *files READ files NOTIFY opened)
    Q_PROPERTY(FilePicking *picking READ picking NOTIFY opened)
    Q_PROPERTY(Pasting *pasting READ pasting NOTIFY opened)
    Q_PROPERTY(VoiceMessages *voice READ voice NOTIFY opened)
    Q_PROPERTY(FileDrop *fileDrop READ fileDrop NOTIFY opened)
    Q_PROPERTY(GlideWindow *glideWindow READ glideWindow NOTIFY opened)
    Q_PROPERTY(bool isInFront READ isInFront NOTIFY inFrontChanged)         // of all open chats, and to be seen
    Q_PROPERTY(bool isWritable READ isWritable NOTIFY barChanged)
    Q_PROPERTY(bool isChannel READ isChannel NOTIFY barChanged)
    Q_PROPERTY(bool hasEnded MEMBER m_hasEnded NOTIFY barChanged)           // the chat was deleted or left, perhaps elsewhere
    Q_PROPERTY(QString plate READ plate NOTIFY barChanged)                  // why nothing can be written; or ""
    Q_PROPERTY(QString plateIcon READ plateIcon NOTIFY barChanged)

public:
    explicit ChatScreenItem(QQuickItem *parent = nullptr);
    ~ChatScreenItem() override;

    bool isOpen() const { return m_list != nullptr; }
    bool canBeSeen() const { return isVisible() && m_session.isCurrent(); }
    qint64 chatId() const { return m_record ? m_record->id : 0; }
    ConversationList *list() const { return m_list.get(); }
    ConversationMessages *messages() const { return m_messages.get(); }
    PinnedBar *pins() const { return m_pins.get(); }
    ChatSearch *search() const { return m_search.get(); }
    Composer *composer() const { return m_composer.get(); }
    Choosers *choosers() const { return m_choosers.get(); }
    FileSending *files() const { return m_files.get(); }
    FilePicking *picking() const { return m_picking.get(); }
    Pasting *pasting() const { return m_pasting.get(); }
    VoiceMessages *voice() const { return m_voice.get(); }
    FileDrop *fileDrop() const { return m_fileDrop.get(); }
    GlideWindow *glideWindow() const { return m_screens ? &m_screens->glideWindow : nullptr; }
    bool isInFront() const { return m_screens && m_screens->isRead(*this); }
    bool isWritable() const { return m_bar == BottomBar::Composer; }
    bool holdsWork() const;                                 // that is lost when it closes: beside texts, which are kept
    bool isChannel() const { return m_bar == BottomBar::Channel; }
    QString plate() const;
    QString plateIcon() const;

    void enterText() const;                                 // it gets the keyboard, unless nothing can be typed now
    Q_INVOKABLE void sendRoundVideo(const QString &path, int seconds);
    Q_INVOKABLE void close();                               // before it is gone: the next screen may be of the same chat

signals:
    void recordChanged();
    void textScaleChanged();
    void arrivingChanged();
    void roundRecorderChanged();
    void opened();
    void inFrontChanged();
    void barChanged();
    void back();                                            // the user wants to leave

protected:
    void componentComplete() override;
    void keyPressEvent(QKeyEvent *event) override;          // of keys that nothing else wants

private:
    void makeParts();
    void makeWaysOfFiles();
    void connectHooks();
    bool canType() const;                                   // there is a place for it, to be seen
    void updateBar();
    void afterNextFrame(const std::function<void()> &then);

    QCoro::Task<> load();
    void askAboutPeople();
    QCoro::Task<> refresh();
    void markRead();                                        // when it is looked at
    void takeBackEdits();                                   // likewise: those that were refused
    void shrinkWindows();
    void takeInSent(const QString &text);
    QCoro::Task<> forward(QList<qint64> messageIds);
    void openOnTop(const Chat &chat);

    ChatProvider &chats() const;
    const Texts &texts() const;
    ChatPtr chat() const;                                   // as it is known now
    bool isJumping() const { return m_targetMessageId != 0 && !m_isFromNotification; }

    ChatPtr m_record;
    qint64 m_targetMessageId = 0;
    qreal m_textScale = 1;
    bool m_isFromNotification = false;
    bool m_isArriving = false;
    bool m_showsRoundRecorder = false;

    SessionProviders *m_providers = nullptr;
    OpenScreens *m_screens = nullptr;
    std::unique_ptr<ConversationList> m_list;
    std::unique_ptr<ConversationMessages> m_messages;
    std::unique_ptr<PinnedBar> m_pins;
    std::unique_ptr<ChatSearch> m_search;
    std::unique_ptr<Composer> m_composer;
    std::unique_ptr<Choosers> m_choosers;
    std::unique_ptr<SendPreviews> m_previews;
    std::unique_ptr<FileSending> m_files;
    std::unique_ptr<FilePicking> m_picking;
    std::unique_ptr<VoiceMessages> m_voice;
    std::unique_ptr<FileDrop> m_fileDrop;
    std::unique_ptr<Pasting> m_pasting;
    PageRest m_rest;
    BottomBar m_bar = BottomBar::Composer;
    Turn m_session;                                         // as long as the user has got the chat
    ChatPtr m_listed;                                       // as it was last known; null as long as it wasn't listed
    bool m_hasEnded = false;
    bool m_isClosed = false;
    Turns m_life;
};
