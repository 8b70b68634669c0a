#pragma once

#include <QStringList>
#include <QUrl>

// Ordinary emoji in texts. Each is drawn as a picture of one public set, never by the system's font.

// The emoji that the text begins with, in UTF-16 units: with its skin tone, variation selector, joined parts and tags.
// 0 when it begins with none.
qsizetype emojiLength(QStringView text);

bool isEmoji(const QString &character);              // as splitEmojiSequences() gives it

QString emojiToCodepoint(const QString &emoji);     // "1f44d-1f3fd", as the pictures are named
QString appleEmojiUrl(const QString &emoji);        // where its picture lies
bool isAppleEmojiUrl(const QUrl &url);              // anybody can put other files on the same host

// The emoji of a text that holds nothing else but white space; other texts fall into characters and emoji.
QStringList splitEmojiSequences(const QString &text);

// Calls plain(start, length) and emoji(start, length) for the stretches of a text, in order.
template<typename Plain, typename Emoji>
void forEachEmoji(QStringView text, Plain plain, Emoji emoji)
{
    qsizetype plainStart = 0;
    for (qsizetype position = 0; position < text.size();) {
        const qsizetype length = emojiLength(text.mid(position));
        if (length == 0) {
            ++position;
            continue;
        }
        if (position > plainStart)
            plain(plainStart, position - plainStart);
        emoji(position, length);
        position += length;
        plainStart = position;
    }
    if (plainStart < text.size())
        plain(plainStart, text.size() - plainStart);
}
