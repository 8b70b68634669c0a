#pragma once

#include "models/custom_emoji.h"

#include <QHash>
#include <QJsonArray>
#include <QRegularExpression>

// Custom emoji inside texts. While somebody writes, each stands in the text as a token, ":ce512:". A sent text holds an
// ordinary emoji in its place, and the message's meta tells where the custom ones belong.

using KnownEmoji = QHash<qint64, EmojiStatus>;      // by id

// A custom emoji's place in a sent text, in UTF-16 units.
struct CustomEmojiEntity
{
    qsizetype offset = 0;
    qsizetype length = 0;
    EmojiStatus emoji;

    static std::optional<CustomEmojiEntity> fromJson(const QJsonValue &value);     // an object, or one written as text
    QJsonObject toJson() const;

    bool operator==(const CustomEmojiEntity &) const = default;
};
using CustomEmojiEntities = QList<CustomEmojiEntity>;

QString customEmojiToken(qint64 id);
const QRegularExpression &customEmojiTokenRegex();          // captures the id

struct EncodedText
{
    QString text;
    CustomEmojiEntities entities;           // in the order of the text
};
// The way out of every text field: tokens of known emoji become ordinary emoji and entities, others stay as they are.
EncodedText encodeCustomEmoji(const QString &text, const KnownEmoji &known);
// The way back into one. Entities that the text has no room for are left out.
QString tokensFromEntities(const QString &text, const CustomEmojiEntities &entities);

CustomEmojiEntities customEmojiEntities(const std::optional<QJsonObject> &meta);     // sorted; what can't be read is left out
QJsonArray customEmojiJson(const CustomEmojiEntities &entities);
KnownEmoji emojiOf(const CustomEmojiEntities &entities);

Q_DECLARE_METATYPE(KnownEmoji)

// A single sign, no words: who covers those with a picture has them copied, and sent on, by people who can't see them.
bool mayBeCovered(QStringView text);

// Calls plain(start, length) and emoji(entity) for the stretches of a text, in order. Of entities that overlap the first
// counts; one that reaches past the text, or covers words, is left out.
template<typename Plain, typename Emoji>
void forEachCustomEmoji(const QString &text, const CustomEmojiEntities &entities, Plain plain, Emoji emoji)
{
    qsizetype position = 0;
    for (const CustomEmojiEntity &entity : entities) {
        if (entity.offset < position || entity.length < 0 || entity.length > text.size() - entity.offset
            || !mayBeCovered(QStringView(text).mid(entity.offset, entity.length)))
            continue;
        if (entity.offset > position)
            plain(position, entity.offset - position);
        emoji(entity);
        position = entity.offset + entity.length;
    }
    if (position < text.size())
        plain(position, text.size() - position);
}
