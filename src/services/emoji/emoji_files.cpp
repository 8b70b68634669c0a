/*
 * Searches one short list for each question. An entry is told apart by the exact spelling of its
 * emoji, and only pathFor falls back to a looser comparison.
 */
#include "emoji_files.h"

namespace {

QString bare(QString emoji)
{
    // U+FE0F asks for the coloured form and U+FE0E for the text form, so "2764 fe0f" and "2764"
    // both come out as "2764".
    return emoji.remove(QChar(0xFE0F)).remove(QChar(0xFE0E));
}

auto isOf(const QString &emoji)
{
    // The lambda holds a reference, so the emoji has to outlive the search.
    return [&emoji](const EmojiFiles::File &file) { return file.emoji == emoji; };
}

} // namespace

QString EmojiFiles::pathFor(const QString &emoji) const
{
    if (const QString path = find(emoji).path; !path.isNull())
        return path;
    const QString wanted = bare(emoji);
    const auto similar = std::find_if(m_files.begin(), m_files.end(), [&](const File &file) { return bare(file.emoji) == wanted; });
    return similar == m_files.end() ? QString() : similar->path;
}

EmojiFiles::File EmojiFiles::find(const QString &emoji) const
{
    const auto found = std::find_if(m_files.begin(), m_files.end(), isOf(emoji));
    return found == m_files.end() ? File() : *found;
}

void EmojiFiles::put(const File &file)
{
    const auto known = std::find_if(m_files.begin(), m_files.end(), isOf(file.emoji));
    if (known == m_files.end()) {
        m_files.append(file);
        return;
    }
    known->path = file.path;
    if (!file.hash.isNull())
        known->hash = file.hash;
}

bool EmojiFiles::remove(const QString &emoji)
{
    return m_files.removeIf(isOf(emoji)) > 0;
}
