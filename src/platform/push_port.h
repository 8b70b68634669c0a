#pragma once

#include <QCoroTask>
#include <QDateTime>
#include <QHash>

#include <functional>
#include <optional>

// What a push service brings.
struct PushMessage
{
    QHash<QString, QString> data;
    QString title;                          // of its notification; null without one
    QString body;
    QString id;
    std::optional<QDateTime> sentAt = {};
    bool isCounted = false;                 // the program has heard of it in another way, too

    QString type() const { return data.value(QStringLiteral("type")); }
    std::optional<qint64> number(const QString &key) const;            // absent unless it is a whole number
};

// The service that reaches an installation while its own connection is closed. No desktop has one: there the program
// hands in what its socket brings.
class PushPort
{
public:
    virtual ~PushPort() = default;

    std::function<void(const PushMessage &)> onMessage;                 // while the program runs
    std::function<void(const PushMessage &)> onOpened;                  // its notification was clicked
    std::function<void(const QString &token)> onNewToken;

    virtual bool hasService() const { return false; }
    virtual QCoro::Task<QString> requestPermission() { return permission(); }
    virtual QCoro::Task<QString> permission() { co_return QStringLiteral("authorized"); }   // these throw
    virtual QCoro::Task<QString> token() { co_return QString(); }       // null without one
    virtual QCoro::Task<std::optional<PushMessage>> initialMessage() { co_return std::nullopt; }        // it started the program
};

// For tests.
class ScriptedPushPort : public PushPort
{
public:
    QString currentToken;
    std::optional<PushMessage> started;
    bool isFailing = false;

    bool hasService() const override { return true; }
    QCoro::Task<QString> permission() override { co_return QStringLiteral("authorized"); }
    QCoro::Task<QString> token() override
    {
        if (isFailing)
            throw std::runtime_error("no push service");
        co_return QString(currentToken);
    }
    QCoro::Task<std::optional<PushMessage>> initialMessage() override { co_return std::optional(started); }
};
