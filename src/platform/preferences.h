#pragma once

#include "utils/timer.h"

#include <QJsonObject>
#include <QStringList>
#include <QThreadPool>

#include <atomic>
#include <optional>

// The program's settings: typed values under keys, kept in one file that is always whole. Reading is
// immediate; the changes of one turn of the event loop are written together, by a worker: disks can be slow.
class Preferences
{
public:
    explicit Preferences(const QString &path);
    ~Preferences();

    std::optional<QString> getString(const QString &key) const;
    std::optional<bool> getBool(const QString &key) const;
    std::optional<qint64> getInt(const QString &key) const;
    std::optional<double> getDouble(const QString &key) const;
    std::optional<QStringList> getStringList(const QString &key) const;
    bool contains(const QString &key) const;
    QStringList keys() const;

    void setString(const QString &key, const QString &value);
    void setBool(const QString &key, bool value);
    void setInt(const QString &key, qint64 value);
    void setDouble(const QString &key, double value);
    void setStringList(const QString &key, const QStringList &value);
    void remove(const QString &key);

    bool flush();               // writes what is not in the file yet; false when it can't be written

private:
    void set(const QString &key, const QJsonValue &value);
    void save();

    QString m_path;
    QJsonObject m_values;
    quint64 m_version = 0;
    std::atomic<quint64> m_savedVersion = 0;
    Timer m_saving;
    QThreadPool m_writer;
};
