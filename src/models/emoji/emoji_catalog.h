#pragma once

#include <QStringList>

#include <vector>

// An ordinary emoji, as people choose it.
struct EmojiEntry
{
    QString text;
    QString name;                           // in English
    QString nameWords;                      // to find it by: in small letters, each after a space
    QString otherWords;
    bool hasTones = false;                  // of the skin

    QString withTone(int tone) const;       // 1 = light to 5 = dark
};

struct EmojiCategory
{
    QString name;                           // "smileys"
    std::vector<EmojiEntry> emojis;
};

// All ordinary emoji, in the order in which they are offered.
class EmojiCatalog
{
public:
    static const EmojiCatalog &instance();

    const std::vector<EmojiCategory> &categories() const { return m_categories; }
    const EmojiEntry *find(const QString &emoji) const;         // null: unknown, or with a skin tone
    // Each word of the query begins one of theirs. Those whose name says it all come first.
    QStringList search(const QString &query) const;

private:
    EmojiCatalog();

    std::vector<EmojiCategory> m_categories;
    QHash<QString, const EmojiEntry *> m_byText;
};
