#pragma once

#include "providers/shell/content_sharing.h"
#include "screens/chat/links/chat_door.h"
#include "screens/chat/links/link_visits.h"

class Navigator;
class OpenScreens;
struct OpenRequest;

// What other programs ask this one for: to open its links, and to send on what they share. Without anybody signed in the
// latest of each waits for the next sign-in.
class OutsideRequests : public QObject
{
    Q_OBJECT

public:
    OutsideRequests(SessionProviders &providers, const OpenScreens &screens, Navigator &navigator, AppToast &toast, const Texts &texts,
                    std::function<void(const Chat &)> openChat);

    void open(const OpenRequest &request);
    void openLink(const QUrl &link);
    void share(const SharedContent &content);

signals:
    void intruding();                                       // a link leads somewhere, whatever the user is doing here

private:
    bool isSomebodyIn() const;
    void deliver();
    QCoro::Task<> visit(QString handle);
    void makeRoom();

    SessionProviders &m_providers;
    const OpenScreens &m_screens;
    Navigator &m_navigator;
    AppToast &m_toast;
    const Texts &m_texts;
    ChatDoor m_door;
    LinkVisits m_visits;
    QString m_handle;                                       // null: none waits
    std::optional<SharedContent> m_content;
    Turns m_life;
};
