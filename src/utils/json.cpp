/*
 * Reads typed values out of JSON and writes them back, with three answers to a value that doesn't
 * fit. The plain readers report it as absent, the required ones turn that absence into a JsonError
 * through required(), and textAt(), intAt() and numberAt() first ask has(), so that a missing or
 * null value is absent while one of the wrong kind still throws. The remaining functions pick a
 * value or list out of an envelope and turn values into text.
 */
#include "json.h"

#include "endless_spaces.h"

#include <QJsonDocument>

#include <cmath>
#include <limits>

namespace {

// toInteger() falls back to its argument for anything but a whole number: 3.0 reads as 3, while
// 3.5 and "3" are absent. The fallback is the smallest qint64, so that one number reads as absent
// too.
std::optional<qint64> exactInt(const QJsonValue &value)
{
    constexpr qint64 none = std::numeric_limits<qint64>::min();
    const qint64 read = value.toInteger(none);
    return read == none ? std::nullopt : std::optional(read);
}

template<typename T>
T required(const std::optional<T> &value, const char *key)
{
    if (!value)
        throw JsonError(QStringLiteral("\"%1\" is missing or of the wrong type").arg(QLatin1String(key)));
    return *value;
}

} // namespace

namespace json {

std::optional<qint64> strictInt(const QJsonValue &value)
{
    return exactInt(value);
}

std::optional<qint64> looseInt(const QJsonValue &value)
{
    // A text is settled here: "12" gives 12, but "1.5" is absent instead of being cut like the
    // number 1.5.
    if (value.isString()) {
        bool isNumber = false;
        const qint64 read = value.toString().toLongLong(&isNumber);
        return isNumber ? std::optional(read) : std::nullopt;
    }
    if (const auto exact = exactInt(value))
        return exact;
    // Just below 2^63, about 9.22e18. Converting a double beyond the range of qint64 is undefined
    // behaviour, so larger values are turned away before the cast, which cuts towards zero: -3.7
    // becomes -3.
    constexpr double limit = 9.2e18;
    if (!value.isDouble() || std::abs(value.toDouble()) > limit)
        return std::nullopt;
    return qint64(value.toDouble());
}

std::optional<double> strictNumber(const QJsonValue &value)
{
    return value.isDouble() ? std::optional(value.toDouble()) : std::nullopt;
}

std::optional<double> looseNumber(const QJsonValue &value)
{
    if (!value.isString())
        return strictNumber(value);
    bool isNumber = false;
    const double read = value.toString().toDouble(&isNumber);
    return isNumber && std::isfinite(read) ? std::optional(read) : std::nullopt;
}

bool isTrue(const QJsonValue &value, bool otherwise)
{
    return value.toBool(otherwise);
}

bool flag(const QJsonValue &value)
{
    return value.toBool() || value.toDouble() == 1;
}

QString text(const QJsonValue &value)
{
    QString read = value.toString();
    breakEndlessSpaces(read);
    return read;
}

QString filledText(const QJsonValue &value)
{
    // Makes an empty text null, and so one that put() leaves out.
    const QString read = text(value);
    return read.isEmpty() ? QString() : read;
}

std::optional<QDateTime> time(const QJsonValue &value)
{
    if (!value.isString())
        return std::nullopt;
    // A time without an offset is taken as local time before it is converted to UTC.
    const QDateTime read = QDateTime::fromString(value.toString(), Qt::ISODateWithMs);
    return read.isValid() ? std::optional(read.toUTC()) : std::nullopt;
}

std::optional<QJsonObject> object(const QJsonValue &value)
{
    return value.isObject() ? std::optional(value.toObject()) : std::nullopt;
}

QString toIsoUtc(const QDateTime &time)
{
    return time.toUTC().toString(Qt::ISODateWithMs);
}

qint64 requiredInt(const QJsonObject &json, const char *key)
{
    return required(looseInt(json.value(QLatin1String(key))), key);
}

qint64 requiredStrictInt(const QJsonObject &json, const char *key)
{
    return required(strictInt(json.value(QLatin1String(key))), key);
}

double requiredNumber(const QJsonObject &json, const char *key)
{
    return required(strictNumber(json.value(QLatin1String(key))), key);
}

bool has(const QJsonObject &json, const char *key)
{
    const QJsonValue value = json.value(QLatin1String(key));
    return !value.isUndefined() && !value.isNull();
}

QString textAt(const QJsonObject &json, const char *key)
{
    // With {"a": null} the answer is null, with {"a": 5} requiredText() throws.
    return has(json, key) ? requiredText(json, key) : QString();
}

std::optional<qint64> intAt(const QJsonObject &json, const char *key)
{
    // Strict: a fraction such as 3.5 throws here instead of being cut.
    return has(json, key) ? std::optional(requiredStrictInt(json, key)) : std::nullopt;
}

std::optional<double> numberAt(const QJsonObject &json, const char *key)
{
    return has(json, key) ? std::optional(requiredNumber(json, key)) : std::nullopt;
}

QString requiredText(const QJsonObject &json, const char *key)
{
    // The kind is checked before text() is called, so that an empty text passes as present.
    const QJsonValue value = json.value(QLatin1String(key));
    return required(value.isString() ? std::optional(text(value)) : std::nullopt, key);
}

QDateTime requiredTime(const QJsonObject &json, const char *key)
{
    return required(time(json.value(QLatin1String(key))), key);
}

QJsonValue firstOf(const QJsonObject &json, std::initializer_list<const char *> keys)
{
    for (const char *key : keys) {
        const QJsonValue value = json.value(QLatin1String(key));
        // Only undefined and null are skipped: false, 0 and "" are values and end the search.
        if (!value.isUndefined() && !value.isNull())
            return value;
    }
    return QJsonValue::Undefined;
}

QJsonValue unwrapped(const QJsonValue &value, std::initializer_list<const char *> keys)
{
    for (const char *key : keys) {
        // Indexing a value that is no object gives undefined, so any value may be passed. The
        // order of the keys decides when several match.
        const QJsonValue inner = value[QLatin1String(key)];
        if (inner.isObject())
            return inner;
    }
    return value;
}

std::optional<QJsonArray> listIn(const QJsonValue &value, std::initializer_list<const char *> keys)
{
    // An empty list is still a list, which callers can tell from nullopt.
    if (value.isArray())
        return value.toArray();
    for (const char *key : keys) {
        const QJsonValue inner = value[QLatin1String(key)];
        if (inner.isArray())
            return inner.toArray();
    }
    return std::nullopt;
}

QJsonArray array(const QList<qint64> &ids)
{
    QJsonArray written;
    for (const qint64 id : ids)
        written.append(id);
    return written;
}

QList<QJsonObject> objects(const QJsonArray &array)
{
    QList<QJsonObject> found;
    for (const QJsonValue &value : array) {
        if (value.isObject())
            found.append(value.toObject());
    }
    return found;
}

QJsonObject parseObject(const QByteArray &text)
{
    // Text that can't be parsed gives a null document, whose object is empty: a failure looks the
    // same as "{}".
    return QJsonDocument::fromJson(text).object();
}

QByteArray compact(const QJsonValue &value)
{
    if (value.isObject())
        return QJsonDocument(value.toObject()).toJson(QJsonDocument::Compact);
    if (value.isArray())
        return QJsonDocument(value.toArray()).toJson(QJsonDocument::Compact);
    // A document holds only an object or a list at its top. A single value is therefore written as
    // a list of one and loses its brackets: 5 becomes [5], then 5.
    const QByteArray inList = QJsonDocument(QJsonArray{value}).toJson(QJsonDocument::Compact);
    return inList.mid(1, inList.size() - 2);
}

void put(QJsonObject &json, QLatin1String key, const QString &text)
{
    // An empty text that isn't null is written. For a null one, a value already under the key
    // stays.
    if (!text.isNull())
        json.insert(key, text);
}

void put(QJsonObject &json, QLatin1String key, const std::optional<QDateTime> &time)
{
    if (time)
        json.insert(key, toIsoUtc(*time));
}

} // namespace json
