#pragma once

#include <QDateTime>
#include <QJsonObject>
#include <QtQml/qqmlregistration.h>

// Somebody who has seen a story.
struct StoryWatcher
{
    Q_GADGET
    QML_VALUE_TYPE(storyWatcher)
    Q_PROPERTY(qint64 id MEMBER id CONSTANT)
    Q_PROPERTY(QString name MEMBER name CONSTANT)
    Q_PROPERTY(QString avatarUrl MEMBER avatarUrl CONSTANT)
    Q_PROPERTY(QString when READ when CONSTANT)
    Q_PROPERTY(bool hasLiked MEMBER hasLiked CONSTANT)

public:
    qint64 id = 0;                          // 0 = the service doesn't say
    QString name;
    QString avatarUrl;
    QString viewedAt;                       // as the service writes it, and so in order
    bool hasLiked = false;

    // Entries are flat, or have the person under "user". Those who liked it come first; then the newest.
    static QList<StoryWatcher> listOf(const QList<QJsonObject> &entries);
    QString when() const;                   // "вчера в 23:40"; empty when nobody knows

    bool operator==(const StoryWatcher &) const = default;
};

QString watchersTitle(int count);           // "21 просмотревший"
