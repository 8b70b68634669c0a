#pragma once

#include "utils/single_flight.h"
#include "utils/turns.h"

#include <QHash>
#include <QObject>

class ApiService;

// The names that the account's owner has given to other people. The service alone keeps them.
class NicknameProvider : public QObject
{
    Q_OBJECT
public:
    explicit NicknameProvider(ApiService &api, QObject *parent = nullptr) : QObject(parent), m_api(api) {}

    QCoro::Task<> load();                                               // once for each account; never fails
    QString nickname(qint64 userId) const { return m_nicknames.value(userId); }     // null when there is none
    bool hasNickname(qint64 userId) const { return m_nicknames.contains(userId); }
    QString displayName(qint64 userId, const QString &fallback) const { return m_nicknames.value(userId, fallback); }

    // Changed once the service has accepted; both throw what ApiService throws.
    QCoro::Task<> setNickname(qint64 userId, QString nickname);
    QCoro::Task<> removeNickname(qint64 userId);

    void clear();                                                       // another account follows

signals:
    void changed();

private:
    QCoro::Task<> fetch();
    QCoro::Task<bool> isAccepted(QCoro::Task<QJsonValue> request, const char *what);    // false: not for this account

    ApiService &m_api;
    QHash<qint64, QString> m_nicknames;
    bool m_isLoaded = false;
    SingleFlight<> m_loading;
    Turns m_accounts;
    Turns m_changes;                                                    // that the service has accepted
};
