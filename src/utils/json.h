#pragma once

#include <QDateTime>
#include <QJsonArray>
#include <QJsonObject>

#include <algorithm>
#include <optional>
#include <stdexcept>

// A record without something that it can't do without.
class JsonError : public std::runtime_error
{
public:
    explicit JsonError(const QString &what) : std::runtime_error(what.toStdString()) {}
};

// Readers of single values, named by what they accept. A value of another kind reads as absent.
namespace json {

std::optional<qint64> strictInt(const QJsonValue &value);      // a whole JSON number
std::optional<qint64> looseInt(const QJsonValue &value);       // any number (cut to whole) or decimal text
std::optional<double> strictNumber(const QJsonValue &value);
std::optional<double> looseNumber(const QJsonValue &value);    // a number or its text
bool isTrue(const QJsonValue &value, bool otherwise = false);  // true / false; anything else = otherwise
bool flag(const QJsonValue &value);                            // true or 1
QString text(const QJsonValue &value);                         // null unless a text
QString filledText(const QJsonValue &value);                   // null unless a text that is not empty
std::optional<QDateTime> time(const QJsonValue &value);        // ISO 8601; answered in UTC: the time zone may change
std::optional<QJsonObject> object(const QJsonValue &value);
QString toIsoUtc(const QDateTime &time);                       // "2026-01-31T12:00:00.000Z"

qint64 requiredInt(const QJsonObject &json, const char *key);          // looseInt, or JsonError
qint64 requiredStrictInt(const QJsonObject &json, const char *key);
double requiredNumber(const QJsonObject &json, const char *key);
QString requiredText(const QJsonObject &json, const char *key);
QDateTime requiredTime(const QJsonObject &json, const char *key);

// What may be left out, but is of one kind where it stands: JsonError for any other.
bool has(const QJsonObject &json, const char *key);            // and not null
QString textAt(const QJsonObject &json, const char *key);      // null when left out
std::optional<qint64> intAt(const QJsonObject &json, const char *key);
std::optional<double> numberAt(const QJsonObject &json, const char *key);

// The value of the first key that is there and not null.
QJsonValue firstOf(const QJsonObject &json, std::initializer_list<const char *> keys);
// The first object found under one of the keys, else the value itself.
QJsonValue unwrapped(const QJsonValue &value, std::initializer_list<const char *> keys);
// The list itself, or the list under one of the keys; absent when there is none.
std::optional<QJsonArray> listIn(const QJsonValue &value, std::initializer_list<const char *> keys);

QJsonObject parseObject(const QByteArray &text);               // {} unless an object
QByteArray compact(const QJsonValue &value);

// Writes one value under a key; what is absent is left out.
void put(QJsonObject &json, QLatin1String key, const QString &text);
void put(QJsonObject &json, QLatin1String key, const std::optional<QDateTime> &time);
template<typename T>
void put(QJsonObject &json, QLatin1String key, const std::optional<T> &value)
{
    if (value)
        json.insert(key, *value);
}

// Whose text a record is read from. Only what this program has written may name files of this machine and messages
// that are not sent yet.
enum class Author { Service, Program };

// The records of a list; throws what the reading of one throws.
template<typename Record, typename... More>
QList<Record> records(const QJsonValue &value, More... more)
{
    QList<Record> read;
    const QJsonArray array = value.toArray();
    read.reserve(array.size());
    for (const QJsonValue &item : array) {
        if (item.isObject())
            read.append(Record::fromJson(item.toObject(), more...));
    }
    return read;
}

// The same, of a list that holds nothing else.
template<typename Record>
QList<Record> allRecords(const QJsonValue &value)
{
    const QJsonArray array = value.toArray();
    if (!std::all_of(array.begin(), array.end(), [](const QJsonValue &item) { return item.isObject(); }))
        throw JsonError(QStringLiteral("The list holds more than records"));
    return records<Record>(array);
}

// One record; absent when there is none or it can't be read.
template<typename Record, typename... More>
std::optional<Record> readable(const QJsonValue &value, More... more)
{
    if (!value.isObject())
        return std::nullopt;
    try {
        return Record::fromJson(value.toObject(), more...);
    } catch (const JsonError &) {
        return std::nullopt;
    }
}

// Those of a list that can be read; for records whose fromJson answers nothing for the others.
template<typename Record>
QList<Record> readableList(const QJsonValue &value)
{
    QList<Record> read;
    for (const QJsonValue &item : value.toArray()) {
        if (const std::optional<Record> record = Record::fromJson(item))
            read.append(*record);
    }
    return read;
}

QJsonArray array(const QList<qint64> &ids);
QList<QJsonObject> objects(const QJsonArray &array);           // without its other elements

template<typename Record>
QJsonArray array(const QList<Record> &records)
{
    QJsonArray written;
    for (const Record &record : records)
        written.append(record.toJson());
    return written;
}

} // namespace json
