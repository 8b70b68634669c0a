#pragma once

#include "providers/chat/list/chat_table.h"
#include "providers/games/games.h"
#include "utils/turns.h"

#include <QQmlParserStatus>
#include <QtQml/qqmlregistration.h>

class AppToast;

// What stands behind a page, sheet or mark of the games has in common.
class GameModel : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ANONYMOUS
    Q_PROPERTY(qint64 chatId READ chatId WRITE setChatId NOTIFY chatIdChanged)

public:
    qint64 chatId() const { return m_chatId; }
    void setChatId(qint64 chatId);

    Q_INVOKABLE void leave() { m_life.next(); }             // what it stands behind is closing: answers come too late

    void classBegin() override;
    void componentComplete() override {}

signals:
    void chatIdChanged();
    void changed();

protected:
    SessionProviders &providers() const { return *m_providers; }
    Games &games() const;
    ChatPtr chat() const { return chatWith(m_chatId); }     // null when it isn't listed
    ChatPtr chatWith(qint64 chatId) const;
    Turn life() const { return m_life.current(); }
    void tell(const QString &text) const;
    void tellFailure(const QString &text) const;

private:
    SessionProviders *m_providers = nullptr;
    AppToast *m_toast = nullptr;
    qint64 m_chatId = 0;
    Turns m_life;
};

QString memberName(const ChatPtr &chat, std::optional<qint64> userId, const QString &otherwise);
void logFailure(const char *what, const std::exception &error);
