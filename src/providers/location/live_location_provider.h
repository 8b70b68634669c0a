#pragma once

#include "models/live_location.h"
#include "platform/position/position_source.h"
#include "services/account/account_part.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <QMap>
#include <QSet>

class AccountRegistry;
class LocationService;
class PositionUploads;
class Preferences;
struct ChatSession;
struct Message;

// Every shared place that the program knows, by its message. Shares begin on a phone; a running one of the user's own
// is taken over, and goes on with this machine's positions.
class LiveLocationProvider : public QObject, public AccountPart
{
    Q_OBJECT

public:
    struct Ports
    {
        LocationService &service;
        PositionSource &positions;
        const ChatSession &session;
        Preferences &preferences;
        const AccountRegistry &accounts;
    };

    explicit LiveLocationProvider(const Ports &ports);
    ~LiveLocationProvider() override;

    std::optional<LiveLocation> of(qint64 messageId) const;
    QList<LiveLocation> inChat(qint64 chatId) const;        // those that run, the freshest first
    bool anyLiveIn(qint64 chatId) const { return !inChat(chatId).isEmpty(); }
    const std::optional<LiveLocation> &ownBroadcast() const { return m_own; }

    void seed(const Message &message);
    QCoro::Task<> loadChat(qint64 chatId);
    void onEvent(const QString &kind, const QJsonObject &payload);          // JsonError for what can't be read
    void leaveChat(qint64 chatId);                          // it is gone from the user's chats
    void catchUp();                                         // the connection is back

    // Of the own broadcast; they answer whether the service has agreed
    QCoro::Task<bool> extend(int seconds);                  // 0 = until it is stopped
    QCoro::Task<bool> setDestination(QString title, GeoPoint place);
    QCoro::Task<bool> setCheckpoint(int radiusM, QString title, GeoPoint place);
    QCoro::Task<bool> clearDestination();
    QCoro::Task<bool> clearCheckpoint();
    QCoro::Task<bool> stop();
    // Here it ends at once and for good. A service that hasn't heard of it is told again and again.
    QCoro::Task<bool> stopShare(qint64 messageId);

    QCoro::Task<bool> ensurePermission();
    QCoro::Task<std::optional<Position>> currentPosition();

    void forgetAccount() override;

signals:
    void changed();
    void seeded();                                          // a message that is shown has told of a running share
    void stopFailed();

private:
    using Change = std::function<void(LiveLocation &own, const QJsonObject &answer)>;

    QCoro::Task<> readTracks(qint64 chatId);
    void merge(qint64 chatId, const QList<QJsonObject> &listed, quint64 askedAt);
    bool takePosition(qint64 messageId, bool isStart, const QJsonObject &payload);
    bool takeMark(qint64 messageId, const QString &kind, const QJsonValue &mark);

    void offer(const LiveLocation &location);
    void armDeadline();
    void moveOwn(const Position &position);
    void followOwn(const LiveLocation &told);
    void endOwn();
    void deactivate(qint64 messageId);
    QCoro::Task<bool> changeOwn(QCoro::Task<QJsonObject> call, Change change, const char *logged = nullptr);
    QCoro::Task<bool> tellStop(qint64 messageId, const char *logged);
    void tellStops();
    QStringList untoldStops() const;
    void noteStop(qint64 messageId, bool isTold);
    bool isOwn(qint64 messageId) const { return m_own && m_own->id == messageId; }

    const Ports m_ports;
    QMap<qint64, LiveLocation> m_locations;
    QHash<qint64, quint64> m_switchedAt;                    // when each began or ended: older answers don't know of it
    quint64 m_moment = 0;
    QSet<qint64> m_stopped;                                 // by the user
    QHash<qint64, bool> m_readingTracks;                    // by chat: whether it is to be asked again
    std::optional<LiveLocation> m_own;
    qint64 m_next = 0;                                      // another own one, which waits for the end of that
    std::unique_ptr<PositionUploads> m_uploads;
    Timer m_deadline;
    Timer m_untoldStops;
    Turns m_account;
    Turns m_broadcast;
};

std::optional<qint64> wholeNumberAt(const QJsonObject &payload, QLatin1StringView key);         // no texts
