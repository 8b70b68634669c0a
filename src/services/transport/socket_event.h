#pragma once

#include <QJsonObject>
#include <QString>

#include <optional>

// One frame of the socket, with its data decoded.
struct SocketEvent
{
    QString name;                           // without a leading "."
    QString channel;                        // null when the frame names none
    QJsonObject data;                       // {} when the data is no object

    std::optional<qint64> channelChatId() const;        // from "private-chat.<id>"
};

// A frame as it came.
struct SocketFrame
{
    QString name;                           // without a leading "."
    QString channel;
    QJsonValue data;                        // decoded where it was JSON text, as is usual
    bool isReadable = true;                 // the text held JSON

    static std::optional<SocketFrame> read(const QString &text);

    // Throws JsonError when the data is not readable.
    SocketEvent decoded() const;
};
