#pragma once

#include "services/account/account_part.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QHash>
#include <QJsonObject>
#include <QObject>
#include <QSet>

#include <optional>

class ChatService;

// Whom or what public handles belong to, as the service has told the signed-in account.
class LinkedPlaces : public QObject, public AccountPart
{
    Q_OBJECT

public:
    explicit LinkedPlaces(ChatService &service) : m_service(service) {}

    std::optional<QJsonObject> known(const QString &handle) const;
    bool isUnknown(const QString &handle) const { return m_unknown.contains(handle); }     // the service knows nobody of that name

    // Asks, again if need be; none when the service can't tell. Never fails.
    QCoro::Task<std::optional<QJsonObject>> resolve(QString handle);

    void forgetAccount() override;

signals:
    void changed(const QString &handle);                    // more, or something else, is known of it
    void refused(qint64 chatId, const QString &text);       // what the user wanted there by a link

private:
    struct Answer
    {
        std::optional<QJsonObject> place;
        bool isUnknown = false;             // else there was no answer, and it can be asked again
    };
    QCoro::Task<Answer> ask(QString handle);

    ChatService &m_service;
    QHash<QString, QJsonObject> m_known;
    QSet<QString> m_unknown;
    Turns m_session;
};
