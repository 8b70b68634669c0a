#pragma once

#include "models/transcript.h"
#include "services/account/account_part.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QJsonObject>
#include <QObject>
#include <QSet>

#include <map>

class ApiService;
class DatabaseService;
class WebSocketService;

// The transcripts of voice messages. The service makes them; they are asked for, followed while they grow, and kept.
class TranscriptService : public QObject, public AccountPart
{
    Q_OBJECT

public:
    TranscriptService(ApiService &api, DatabaseService &database, WebSocketService &socket);
    ~TranscriptService() override;

    QCoro::Task<> init();                                   // once the account's data are open
    QCoro::Task<> reloadFromDb();                           // they are another account's now
    void forgetAccount() override;

    Transcript of(qint64 messageId) const { return m_known.value(messageId); }
    QCoro::Task<> request(qint64 messageId, qint64 chatId);
    // For a message that comes into view: one after the other, and not for all that a long day scrolls past.
    void autoRequest(qint64 messageId, qint64 chatId);
    void noteDeleted(qint64 messageId);                     // what is still on its way isn't kept

signals:
    void changed();

private:
    struct Poll;

    QCoro::Task<> load();
    void set(qint64 messageId, const Transcript &transcript, qint64 chatId);
    void startPolling(qint64 messageId, qint64 chatId);
    void tick(qint64 messageId);
    QCoro::Task<> ask(qint64 messageId);
    void applyEvent(const QJsonObject &data);
    void requestNext();

    ApiService &m_api;
    DatabaseService &m_database;
    WebSocketService &m_socket;
    bool m_isInitialised = false;
    Turns m_epoch;                                          // moves on with every reset
    QHash<qint64, Transcript> m_known;
    QSet<qint64> m_requested;                               // and not answered yet
    std::map<qint64, std::unique_ptr<Poll>> m_polls;
    QList<std::pair<qint64, qint64>> m_queue;               // messages with their chats
    QSet<qint64> m_queued;                                  // ever, since the last reset
    Timer m_queueTimer;
    QSet<qint64> m_deleted;
};
