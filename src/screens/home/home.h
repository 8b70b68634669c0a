/*
 * Gives QML one object through which it reaches the list, the search, the open chat and the other
 * parts of the first screen. The parts are made in classBegin, before QML evaluates bindings on
 * this object, so their properties can be CONSTANT. Home owns them and lends plain pointers to
 * QML. Beside them it keeps whether the window is seen, which drives the pausing and resuming of
 * the list.
 */
#pragma once

#include "open_chat.h"
#include "screens/home/list/chat_actions.h"
#include "screens/home/list/listed_chats.h"
#include "screens/home/search/sidebar_search.h"
#include "screens/home/sidebar/own_profile.h"
#include "screens/home/sidebar/program_update.h"
#include "screens/home/sidebar/sidebar_width.h"

#include <QQmlParserStatus>

class SessionProviders;

// The signed-in account's first screen. With it the account's services start.
class Home : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(SidebarWidth *sidebar READ sidebar CONSTANT)
    Q_PROPERTY(OwnProfile *me READ me CONSTANT)
    Q_PROPERTY(ListedChats *chats READ chats CONSTANT)
    Q_PROPERTY(OpenChat *openChat READ openChat CONSTANT)
    Q_PROPERTY(ChatActions *actions READ actions CONSTANT)
    Q_PROPERTY(SidebarSearch *search READ search CONSTANT)
    Q_PROPERTY(ProgramUpdate *update READ update CONSTANT)
    Q_PROPERTY(bool canLock READ canLock NOTIFY lockChanged)                // the program, by its PIN
    Q_PROPERTY(bool isShown READ isShown WRITE setShown NOTIFY shownChanged)        // the window can be seen

public:
    explicit Home(QObject *parent = nullptr);
    ~Home() override;

    // This pointer and the ones below are null until classBegin has run, and stay valid as long as
    // Home lives.
    SidebarWidth *sidebar() const { return m_sidebar.get(); }
    OwnProfile *me() const { return m_me.get(); }
    ListedChats *chats() const { return m_chats.get(); }
    OpenChat *openChat() const { return m_openChat.get(); }
    ChatActions *actions() const { return m_actions.get(); }
    SidebarSearch *search() const { return m_search.get(); }
    ProgramUpdate *update() const { return m_update.get(); }
    bool canLock() const;
    Q_INVOKABLE void lock();
    Q_INVOKABLE void toggleHiddenChats();               // unless they are revealed in another way
    Q_INVOKABLE QString nameOf(qint64 chatId) const;    // as the service has it, without a nickname
    Q_INVOKABLE void forward(const QVariantList &messageIds, qint64 chatId);
    bool isShown() const { return m_isShown; }
    void setShown(bool isShown);

    void classBegin() override;
    // Nothing is left to do here, as classBegin has built and started everything.
    void componentComplete() override {}

signals:
    void lockChanged();
    void shownChanged();

private:
    void startAccount();
    QCoro::Task<> start(qint64 userId);
    QCoro::Task<> openAccount(qint64 userId);

    // Borrowed from the QML engine. The methods use it unchecked, so none of them may be called
    // before classBegin.
    SessionProviders *m_providers = nullptr;
    // Members are destroyed in reverse order, so the search and the actions go before the OpenChat
    // they refer to.
    std::unique_ptr<SidebarWidth> m_sidebar;
    std::unique_ptr<OwnProfile> m_me;
    std::unique_ptr<ListedChats> m_chats;
    std::unique_ptr<OpenChat> m_openChat;
    std::unique_ptr<ChatActions> m_actions;
    std::unique_ptr<SidebarSearch> m_search;
    std::unique_ptr<ProgramUpdate> m_update;
    // Starts as true, so a first setShown(true) changes nothing.
    bool m_isShown = true;
    bool m_wasPaused = false;
};
