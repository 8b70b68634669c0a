#pragma once

#include "platform/preferences.h"
#include "utils/timer.h"

#include <QHash>
#include <QObject>

// The shapes (width / height) of pictures and videos that were shown before, by their key in the media cache or their
// address: what is not loaded yet already gets its place. The newest thousand are kept in the preferences.
class MediaDimsCache : public QObject
{
    Q_OBJECT
public:
    static constexpr int capacity = 1000;

    explicit MediaDimsCache(Preferences &preferences) : m_preferences(preferences) {}
    ~MediaDimsCache() override;

    void ensureLoaded();
    std::optional<double> get(const QString &key);              // loads first where that has not happened
    std::optional<double> peek(const QString &key) const;       // only what is in memory
    void put(const QString &key, double ratio);
    void clearAll();

    // While it is set, views put off changes of their layout: the conversation is moving.
    bool holdLayout = false;

signals:
    void changed();                         // once for all changes of one turn of the event loop

private:
    void announce();
    void save();

    Preferences &m_preferences;
    QHash<QString, double> m_ratios;
    QStringList m_keys;                     // oldest first
    bool m_isLoaded = false;
    bool m_isAnnouncing = false;
    Timer m_saving;
};
