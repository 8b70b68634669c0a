/*
 * Carries one person of a settings list to QML by value.
 */
#pragma once

#include <QObject>
#include <QtQml/qqmlregistration.h>

// Somebody in a list of the settings.
struct ListedPerson
{
    Q_GADGET
    QML_VALUE_TYPE(listedPerson)
    Q_PROPERTY(qint64 id MEMBER id CONSTANT)
    Q_PROPERTY(QString name MEMBER name CONSTANT)
    Q_PROPERTY(QString avatarUrl MEMBER avatarUrl CONSTANT)
    Q_PROPERTY(QString zid MEMBER zid CONSTANT)
    Q_PROPERTY(bool isChosen MEMBER isChosen CONSTANT)

public:
    qint64 id = 0;
    QString name;
    QString avatarUrl;
    // The defaults here and below let a list give only id, name and avatar, in this order, as the
    // blocked people do.
    QString zid = {};
    bool isChosen = false;

    bool operator==(const ListedPerson &) const = default;
};
