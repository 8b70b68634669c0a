#pragma once

#include "models/storage_quota.h"

#include <QtQml/qqmlregistration.h>

#include <optional>

// How full the account's storage is, in words and as a bar.
struct StorageLook
{
    Q_GADGET
    QML_VALUE_TYPE(storageLook)
    Q_PROPERTY(QString use MEMBER use CONSTANT)
    Q_PROPERTY(QString percent MEMBER percent CONSTANT)
    Q_PROPERTY(qreal share MEMBER share CONSTANT)
    Q_PROPERTY(bool isTight MEMBER isTight CONSTANT)
    Q_PROPERTY(bool isNearlyFull MEMBER isNearlyFull CONSTANT)

public:
    QString use;                            // "12.3 MB из 1024 MB"; null while it isn't known
    QString percent;
    qreal share = 0;                        // 0 to 1
    bool isTight = false;
    bool isNearlyFull = false;

    static StorageLook of(const std::optional<StorageQuota> &quota);
};
