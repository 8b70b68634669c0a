#pragma once

#include "providers/chat/list/chat_table.h"

#include <QQmlParserStatus>
#include <QtQml/qqmlregistration.h>

class SessionProviders;

// The chats that a post can be copied into, as they were listed when the user was asked.
class CopyTargets : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(QString query MEMBER m_query NOTIFY changed)
    Q_PROPERTY(QVariantList rows READ rows NOTIFY changed)          // `chatId`, `name` and `avatarUrl` of each

public:
    using QObject::QObject;

    QVariantList rows() const;

    void classBegin() override;
    void componentComplete() override {}

signals:
    void changed();

private:
    SessionProviders *m_providers = nullptr;
    QList<ChatPtr> m_chats;
    QString m_query;
};
