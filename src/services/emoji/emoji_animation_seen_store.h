#pragma once

#include "platform/preferences.h"

#include <QSet>

struct Message;

// Which messages have shown their animation already, so that it doesn't run again when they are scrolled back to. For
// all accounts of this machine.
class EmojiAnimationSeenStore
{
public:
    explicit EmojiAnimationSeenStore(Preferences &preferences);

    static QString keyOf(const Message &message);           // stays when a sent message gets its real id
    static QString effectKeyOf(const Message &message);     // for the effect of its sticker

    bool hasPlayed(const QString &key) const { return m_keys.contains(key); }
    void markPlayed(const QString &key);

private:
    void add(const QString &key);

    Preferences &m_preferences;
    QSet<QString> m_keys;
    QStringList m_order;                                    // the oldest first
    Timer m_saving;
};
