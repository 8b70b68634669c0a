#pragma once

#include <QJsonObject>

#include <optional>

// Others write what a message's meta holds. Only what the program knows is kept, in memory and on the disk.
namespace message_meta {

std::optional<QJsonObject> read(const QJsonValue &meta);    // an object, or one written as text
QJsonObject known(const QJsonObject &meta);
// The same in a whole record: a message or an edit, with the one that it answers, or an event that tells of one.
QJsonObject withKnown(QJsonObject record);

}
