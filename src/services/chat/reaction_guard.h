#pragma once

#include "models/reaction.h"
#include "utils/clock.h"

#include <QHash>
#include <QJsonArray>

#include <chrono>
#include <optional>

// Remembers the signed-in user's latest choice on each message for half a minute, and makes lists that may be older
// than it agree. A copy is a snapshot that any thread may ask.
class ReactionGuard
{
public:
    static constexpr std::chrono::seconds memory{30};

    // A null emoji means that the user took the reaction back.
    void remember(qint64 messageId, qint64 userId, const QString &emoji, const QString &avatar, const QString &name);

    // This choice was refused; false when the user has made another one since.
    bool forget(qint64 messageId, const QString &emoji);

    bool isRemembered(qint64 messageId) const { return live(messageId).has_value(); }
    QList<Reaction> reconcile(qint64 messageId, const QList<Reaction> &reactions) const;
    QJsonArray reconcileJson(qint64 messageId, const QJsonArray &raw) const;

private:
    struct Mine
    {
        qint64 userId = 0;
        QString emoji;
        milliseconds until{0};              // on the clock's elapsed time
        QString name;
        QString avatar;
    };

    std::optional<Mine> live(qint64 messageId) const;

    QHash<qint64, Mine> m_mine;
};
