#pragma once

#include <QJsonObject>

#include <optional>

// A read-only feed of the service.
struct NewsChannel
{
    qint64 id = 0;
    QString name;
    std::optional<qint64> chatId;           // of the channel's chat

    static NewsChannel fromJson(const QJsonObject &json);      // throws JsonError without an "id"
};
