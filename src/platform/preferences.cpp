#include "preferences.h"

#include "utils/debug_log_service.h"
#include "utils/whole_file.h"
#include "utils/writing.h"

#include <QCoreApplication>
#include <QDir>
#include <QFileInfo>
#include <QJsonArray>
#include <QJsonDocument>

#include <cmath>

namespace {

// A file that can't be understood stays beside the new one: it may hold what somebody wants back.
void setAside(const QString &path, const QString &why)
{
    QString aside = path + ".damaged";
    for (int copy = 2; QFile::exists(aside); ++copy)
        aside = path + ".damaged-" + QString::number(copy);
    const bool isMoved = QFile::rename(path, aside);
    DebugLogService::error("Preferences could not be read (" + why + "), "
                           + (isMoved ? "kept as " + QFileInfo(aside).fileName() : QString("and not set aside")));
}

QJsonObject readValues(const QString &path)
{
    QFile file(path);
    if (!file.exists())
        return {};
    if (!file.open(QIODevice::ReadOnly)) {
        setAside(path, file.errorString());
        return {};
    }
    QJsonParseError error;
    const auto document = QJsonDocument::fromJson(file.readAll(), &error);
    if (document.isObject())
        return document.object();
    setAside(path, error.error ? error.errorString() : QString("no settings in it"));
    return {};
}

bool writeValues(const QString &path, const QJsonObject &values)
{
    QDir().mkpath(QFileInfo(path).path());
    WholeFile file(path);
    if (file.put(QJsonDocument(values).toJson()))
        return true;
    const QString failure = "Preferences could not be saved: " + file.errorString();
    QMetaObject::invokeMethod(QCoreApplication::instance(), [failure] { DebugLogService::error(failure); });
    return false;
}

} // namespace

Preferences::Preferences(const QString &path) : m_path(path), m_values(readValues(path))
{
    m_writer.setMaxThreadCount(1);             // one file after another, in order
}

Preferences::~Preferences()
{
    flush();
}

std::optional<QString> Preferences::getString(const QString &key) const
{
    const auto value = m_values.value(key);
    return value.isString() ? std::optional(value.toString()) : std::nullopt;
}

std::optional<bool> Preferences::getBool(const QString &key) const
{
    const auto value = m_values.value(key);
    return value.isBool() ? std::optional(value.toBool()) : std::nullopt;
}

std::optional<qint64> Preferences::getInt(const QString &key) const
{
    const auto value = m_values.value(key);
    if (!value.isDouble() || value.toDouble() != std::floor(value.toDouble()))
        return std::nullopt;
    return value.toInteger();
}

std::optional<double> Preferences::getDouble(const QString &key) const
{
    const auto value = m_values.value(key);
    return value.isDouble() ? std::optional(value.toDouble()) : std::nullopt;
}

std::optional<QStringList> Preferences::getStringList(const QString &key) const
{
    const auto value = m_values.value(key);
    if (!value.isArray())
        return std::nullopt;
    QStringList texts;
    for (const auto &text : value.toArray())
        texts << text.toString();
    return texts;
}

bool Preferences::contains(const QString &key) const
{
    return m_values.contains(key);
}

QStringList Preferences::keys() const
{
    return m_values.keys();
}

void Preferences::setString(const QString &key, const QString &value)
{
    set(key, value);
}

void Preferences::setBool(const QString &key, bool value)
{
    set(key, value);
}

void Preferences::setInt(const QString &key, qint64 value)
{
    set(key, value);
}

void Preferences::setDouble(const QString &key, double value)
{
    set(key, value);
}

void Preferences::setStringList(const QString &key, const QStringList &value)
{
    set(key, QJsonArray::fromStringList(value));
}

void Preferences::remove(const QString &key)
{
    set(key, QJsonValue::Undefined);
}

void Preferences::set(const QString &key, const QJsonValue &value)
{
    if (m_values.value(key) == value)
        return;
    if (value.isUndefined())
        m_values.remove(key);
    else
        m_values.insert(key, value);
    ++m_version;
    if (!m_saving.isActive())
        m_saving.start(milliseconds(0), [this] { save(); });
}

void Preferences::save()
{
    m_writer.start([this, values = m_values, version = m_version, writing = Writing()] {
        if (writeValues(m_path, values))
            m_savedVersion = version;
    });
}

bool Preferences::flush()
{
    m_writer.waitForDone();
    if (m_savedVersion != m_version) {
        save();
        m_writer.waitForDone();
    }
    return m_savedVersion == m_version;
}
