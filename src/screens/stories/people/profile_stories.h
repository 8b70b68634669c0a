#pragma once

#include "models/story.h"
#include "utils/turns.h"
#include "utils/value_rows.h"

#include <QCoroTask>
#include <QtQml/qqmlregistration.h>

// What a person's card shows of one story.
struct ProfileStoryTile
{
    Q_GADGET
    QML_VALUE_TYPE(profileStoryTile)
    Q_PROPERTY(qint64 id MEMBER id CONSTANT)
    Q_PROPERTY(QString thumbnailUrl MEMBER thumbnailUrl CONSTANT)
    Q_PROPERTY(bool isVideo MEMBER isVideo CONSTANT)
    Q_PROPERTY(bool hasExpired MEMBER hasExpired CONSTANT)
    Q_PROPERTY(int viewCount MEMBER viewCount CONSTANT)

public:
    qint64 id = 0;
    QString thumbnailUrl;
    bool isVideo = false;
    bool hasExpired = false;
    int viewCount = 0;

    bool operator==(const ProfileStoryTile &) const = default;
};

// The stories of one person, asked of the service itself: the feed has only those of the day.
class ProfileStories : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(qint64 userId MEMBER m_userId WRITE setUserId NOTIFY userIdChanged)
    Q_PROPERTY(QAbstractItemModel *tiles READ tiles CONSTANT)           // the newest first

public:
    using QObject::QObject;

    void setUserId(qint64 userId);
    QAbstractItemModel *tiles() { return &m_tiles; }
    Q_INVOKABLE void open(int tile);

signals:
    void userIdChanged();

private:
    QCoro::Task<> load();
    QCoro::Task<> watch(int index);
    void show(const QList<Story> &stories);

    qint64 m_userId = 0;
    QList<Story> m_stories;                 // the oldest first
    ValueRows<ProfileStoryTile> m_tiles;
    Turns m_loads;
};
