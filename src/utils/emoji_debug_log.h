#pragma once

#include <QSet>
#include <QStringList>

struct Message;

// What became of the latest emoji in texts, to look at while debugging: found, and their pictures loaded or not.
class EmojiDebugLog
{
public:
    void logMatch(const QString &emoji);
    void logLoad(const QString &emoji, const QString &address, bool isThere);       // the first outcome of an address

    // To the program's log: what a message says of its custom emoji, once.
    void logCustomEmoji(const Message &message);

    const QStringList &lines() const { return m_lines; }        // the newest 50, oldest first
    int matches() const { return m_matches; }
    int loads() const { return m_loads; }
    int failures() const { return m_failures; }

private:
    void add(const QString &line);

    QStringList m_lines;
    QSet<QString> m_addresses;
    QSet<qint64> m_messages;
    int m_matches = 0;
    int m_loads = 0;
    int m_failures = 0;
};
