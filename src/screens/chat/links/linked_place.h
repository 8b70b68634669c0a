#pragma once

#include <QJsonObject>
#include <QtQml/qqmlregistration.h>

// The person or group behind a public handle.
struct LinkedPlace
{
    Q_GADGET
    QML_VALUE_TYPE(linkedPlace)
    Q_PROPERTY(bool isPerson MEMBER isPerson CONSTANT)
    Q_PROPERTY(QString name MEMBER name CONSTANT)
    Q_PROPERTY(QString members READ members CONSTANT)
    Q_PROPERTY(bool isPublic MEMBER isPublic CONSTANT)
    Q_PROPERTY(bool isMember MEMBER isMember CONSTANT)
    Q_PROPERTY(bool hasAsked MEMBER hasAsked CONSTANT)
    Q_PROPERTY(QString invitation READ invitation CONSTANT)                 // what a tap does; "" when a sign says it

public:
    QString handle;
    bool isPerson = false;
    qint64 id = 0;                          // 0 = the service didn't say
    QString name;

    // Of a person
    qint64 chatId = 0;                      // 0 = there is none
    QString zid;
    QString avatar;
    bool isContact = false;

    // Of a group
    qint64 membersCount = 0;
    bool isPublic = false;
    bool isMember = false;
    bool hasAsked = false;                  // to be let in

    static LinkedPlace of(const QString &handle, const QJsonObject &answer);
    QString members() const;
    QString invitation() const;

    bool operator==(const LinkedPlace &) const = default;
};
