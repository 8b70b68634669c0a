#pragma once

#include <QJsonObject>
#include <QtQml/qqmlregistration.h>

#include <optional>

struct Chat;

// What the service says of a group's storage, in bytes.
struct StorageFigures
{
    qint64 used = 0;
    std::optional<qint64> limit;

    static std::optional<StorageFigures> fromJson(const QJsonObject &answer);       // absent without what is used
};

// How full a group's storage is.
struct GroupStorage
{
    Q_GADGET
    QML_VALUE_TYPE(groupStorage)
    Q_PROPERTY(QString text MEMBER text CONSTANT)
    Q_PROPERTY(double fraction MEMBER fraction CONSTANT)
    Q_PROPERTY(bool isNearlyFull READ isNearlyFull CONSTANT)
    Q_PROPERTY(bool isFull READ isFull CONSTANT)

public:
    QString text;
    double fraction = 0;

    static GroupStorage of(const Chat &group, const std::optional<StorageFigures> &fetched);

    bool isNearlyFull() const { return fraction > 0.85; }
    bool isFull() const { return fraction >= 1; }

    bool operator==(const GroupStorage &) const = default;
};
