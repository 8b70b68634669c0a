#pragma once

#include "database/account_database.h"

#include <QJsonObject>

// What was done to a message before the service had confirmed it: an edit, or its withdrawal.
struct UnsentChange
{
    qint64 temporaryId = 0;                 // of the message; a later change takes the place of an earlier one
    QString clientOpId;                     // of the message
    qint64 chatId = 0;
    std::optional<QJsonObject> edit;        // absent: the message was withdrawn
    std::optional<qint64> confirmedId;      // read only: the message has got through since
};

// These changes, until they have reached the service.
class UnsentChangesRepository
{
public:
    explicit UnsentChangesRepository(AccountDatabase &database) : m_database(database) {}

    QCoro::Task<> put(UnsentChange change);
    QCoro::Task<> remove(qint64 temporaryId);
    QCoro::Task<QList<UnsentChange>> all();             // forgets those of messages that never got through

private:
    AccountDatabase &m_database;
};
