#pragma once

#include <QCoroTask>
#include <QList>
#include <QString>

#include <functional>
#include <stdexcept>

enum class NotificationCategory { messages, contacts, calls, updates };

struct DesktopNotification
{
    qint64 id = 0;
    QString title;
    QString body;
    NotificationCategory category = NotificationCategory::messages;
    bool hasSound = true;
    QString picture;        // a PNG file, or none
    QString payload;        // comes back with the click
};

struct ShownNotification
{
    qint64 id = 0;
    QString payload;

    bool operator==(const ShownNotification &) const = default;
};

// The desktop did not take a notification.
class NotifierError : public std::runtime_error
{
public:
    explicit NotifierError(const QString &what) : std::runtime_error(what.toStdString()) {}
};

// Notifications on the desktop. They stay until the user or the program takes them away.
class Notifier
{
public:
    virtual ~Notifier() = default;

    std::function<void(const QString &payload)> onClick;

    virtual QCoro::Task<> show(DesktopNotification notification) = 0;   // takes the place of one with the same id
    virtual QCoro::Task<> cancel(qint64 id) = 0;
    virtual QList<ShownNotification> shown() const = 0;
    QCoro::Task<> cancelAll();
};

// For tests: keeps what is on screen, and is clicked by hand.
class ScriptedNotifier : public Notifier
{
public:
    QList<DesktopNotification> onScreen;
    bool failing = false;

    QCoro::Task<> show(DesktopNotification notification) override;
    QCoro::Task<> cancel(qint64 id) override;
    QList<ShownNotification> shown() const override;
    void click(qint64 id);
};
