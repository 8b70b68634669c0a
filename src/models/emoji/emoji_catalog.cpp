#include "emoji_catalog.h"

using namespace Qt::Literals::StringLiterals;

namespace {

QString wordsOf(const QString &text)
{
    static const QRegularExpression between(u"[\\s:,“”()]+"_s);
    return u' ' + text.toLower().split(between, Qt::SkipEmptyParts).join(u' ');
}

// Beside this file; make_emoji.py tells how it is written.
std::vector<EmojiEntry> readCategory(const QString &name)
{
    QFile file(u":/emoji/%1.txt"_s.arg(name));
    if (!file.open(QIODevice::ReadOnly))
        qFatal("the emoji \"%s\" are missing", qPrintable(name));
    std::vector<EmojiEntry> entries;
    for (const QString &line : QString::fromUtf8(file.readAll()).split(u'\n', Qt::SkipEmptyParts)) {
        const QStringList fields = line.split(u'\t');
        if (fields.size() > 1)
            entries.push_back({fields[0], fields[1], wordsOf(fields[1]), wordsOf(fields.value(2)), fields.value(3) == "tones"_L1});
    }
    return entries;
}

} // namespace

QString EmojiEntry::withTone(int tone) const
{
    static const QList<uint> people{0x1F468, 0x1F469, 0x1F9D1};
    const uint color = 0x1F3FA + tone;
    QList<uint> characters = text.toUcs4();
    if (characters.value(1) == 0xFE0F)
        characters.removeAt(1);
    if (characters.size() > 1 && people.contains(characters.last()))        // two people, of one tone
        characters.append(color);
    characters.insert(1, color);
    QString toned;
    for (const uint character : characters)
        toned += QChar::fromUcs4(character);
    return toned;
}

const EmojiCatalog &EmojiCatalog::instance()
{
    static const EmojiCatalog catalog;
    return catalog;
}

EmojiCatalog::EmojiCatalog()
{
    for (const char *name : {"smileys", "animals", "foods", "activities", "travel", "objects", "symbols", "flags"})
        m_categories.push_back({QLatin1String(name), readCategory(QLatin1String(name))});
    for (const EmojiCategory &category : m_categories) {
        for (const EmojiEntry &entry : category.emojis)
            m_byText.insert(entry.text, &entry);
    }
}

const EmojiEntry *EmojiCatalog::find(const QString &emoji) const
{
    return m_byText.value(emoji);
}

QStringList EmojiCatalog::search(const QString &query) const
{
    const QStringList wanted = wordsOf(query).split(u' ', Qt::SkipEmptyParts);
    if (wanted.isEmpty())
        return {};
    const auto hold = [&wanted](const QString &words) {
        return std::all_of(wanted.begin(), wanted.end(), [&words](const QString &word) { return words.contains(u' ' + word); });
    };
    QStringList named, others;
    for (const EmojiCategory &category : m_categories) {
        for (const EmojiEntry &entry : category.emojis) {
            if (hold(entry.nameWords))
                named.append(entry.text);
            else if (hold(entry.nameWords + entry.otherWords))
                others.append(entry.text);
        }
    }
    return named + others;
}
