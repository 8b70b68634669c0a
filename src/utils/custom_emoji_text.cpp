/*
 * Turns a text with emoji tokens into one with ordinary emoji and a list of entities, and back.
 * encodeCustomEmoji() goes the one way, with the emoji it is given. For the other,
 * customEmojiEntities() reads the list from a message's meta and tokensFromEntities() puts the
 * tokens in. Offsets count in the text with ordinary emoji, not in the one with tokens.
 */
#include "custom_emoji_text.h"

#include "emoji.h"
#include "graphemes.h"
#include "json.h"

#include <QJsonDocument>

using namespace Qt::Literals::StringLiterals;

namespace {

constexpr auto s_metaKey = "custom_emoji"_L1;
const QString s_fallback = u"🙂"_s;

// A value may have been written as text, once more.
QJsonValue decoded(const QJsonValue &value)
{
    if (!value.isString())
        return value;
    // Text that isn't JSON ends as an empty object, so callers find no entries in it and need no
    // error path.
    const QJsonDocument document = QJsonDocument::fromJson(value.toString().toUtf8());
    return document.isArray() ? QJsonValue(document.array()) : QJsonValue(document.object());
}

QString textOf(const QJsonValue &value, const QString &otherwise)
{
    // Only a missing or null value gives way to the other text; an empty string counts as given.
    return value.isUndefined() || value.isNull() ? otherwise : value.toVariant().toString();
}

CustomEmojiEntities sorted(CustomEmojiEntities entities)
{
    // Stable, so that of entities with the same offset the one listed first is still tried first
    // by forEachCustomEmoji().
    std::stable_sort(entities.begin(), entities.end(), [](const auto &a, const auto &b) { return a.offset < b.offset; });
    return entities;
}

} // namespace

std::optional<CustomEmojiEntity> CustomEmojiEntity::fromJson(const QJsonValue &value)
{
    const QJsonObject json = decoded(value).toObject();
    const auto offset = json::looseInt(json["o"_L1]), length = json::looseInt(json["l"_L1]), id = json::looseInt(json["id"_L1]);
    const QString picture = textOf(json["thumb"_L1], {});
    // Place, id and thumb are required, everything below has a default. Whether the place fits the
    // text can't be told here, as the text isn't known; forEachCustomEmoji() checks that.
    if (!offset || !length || !id || picture.isEmpty())
        return std::nullopt;

    EmojiStatus emoji;
    emoji.id = *id;
    emoji.packId = json::strictInt(json["pack"_L1]).value_or(0);
    emoji.emoji = textOf(json["e"_L1], u""_s);
    emoji.fileType = textOf(json["t"_L1], emoji.fileType);
    emoji.url = textOf(json["url"_L1], picture);
    emoji.thumbUrl = picture;
    emoji.webpUrl = json::text(json["webp"_L1]);
    emoji.needsRepainting = json::isTrue(json["paint"_L1]);
    return CustomEmojiEntity{qsizetype(*offset), qsizetype(*length), emoji};
}

QJsonObject CustomEmojiEntity::toJson() const
{
    return {
        {"o"_L1, qint64(offset)},
        {"l"_L1, qint64(length)},
        {"id"_L1, emoji.id},
        {"pack"_L1, emoji.packId},
        {"e"_L1, emoji.emoji},
        {"t"_L1, emoji.fileType},
        {"url"_L1, emoji.url},
        {"thumb"_L1, emoji.thumbUrl},
        {"webp"_L1, emoji.webpUrl.isNull() ? QJsonValue() : QJsonValue(emoji.webpUrl)},
        {"paint"_L1, emoji.needsRepainting},
    };
}

QString customEmojiToken(qint64 id)
{
    return u":ce%1:"_s.arg(id);
}

const QRegularExpression &customEmojiTokenRegex()
{
    static const QRegularExpression token(u":ce(\\d+):"_s);
    return token;
}

bool mayBeCovered(QStringView text)
{
    constexpr qsizetype longest = 64;                       // of one sign: a long text isn't read for each that claims to cover it
    if (text.size() > longest)
        return false;
    if (text.isEmpty() || emojiLength(text) == text.size())
        return true;
    const QChar first = text.front();
    // All of ASCII counts as words, digits and punctuation included. Beyond it, a letter or number
    // that belongs to a certain script does: "é" is a word, "★" is not and passes if it is a
    // single grapheme.
    const bool isWord = first.unicode() <= 0x7F || (first.isLetterOrNumber() && first.script() != QChar::Script_Common);
    return !isWord && graphemes::first(text.toString()) == text;
}

EncodedText encodeCustomEmoji(const QString &text, const KnownEmoji &known)
{
    EncodedText encoded;
    qsizetype copied = 0;
    for (auto tokens = customEmojiTokenRegex().globalMatch(text); tokens.hasNext();) {
        const QRegularExpressionMatch token = tokens.next();
        bool isNumber = false;
        const auto emoji = known.constFind(token.capturedView(1).toLongLong(&isNumber));
        // A number too large for qint64 or an unknown id is passed over. As copied stays where it
        // was, the token is taken along with the next stretch of plain text.
        if (!isNumber || emoji == known.constEnd())
            continue;
        const QString fallback = emoji->emoji.isEmpty() ? s_fallback : emoji->emoji;
        encoded.text += QStringView(text).mid(copied, token.capturedStart() - copied);
        // The offset is read before the fallback is added, so it points at the fallback's start.
        // "Hi :ce512:!" with 🙂 becomes "Hi 🙂!" with offset 3 and length 2, as this emoji takes two
        // UTF-16 units.
        encoded.entities.append({encoded.text.size(), fallback.size(), *emoji});
        encoded.text += fallback;
        copied = token.capturedEnd();
    }
    encoded.text += QStringView(text).mid(copied);
    return encoded;
}

QString tokensFromEntities(const QString &text, const CustomEmojiEntities &entities)
{
    QString tokens;
    // Sorted, because forEachCustomEmoji() only walks forward and would drop an entity that starts
    // before the end of an earlier one.
    forEachCustomEmoji(text, sorted(entities),
        [&](qsizetype start, qsizetype length) { tokens += QStringView(text).mid(start, length); },
        [&](const CustomEmojiEntity &entity) { tokens += customEmojiToken(entity.emoji.id); });
    return tokens;
}

CustomEmojiEntities customEmojiEntities(const std::optional<QJsonObject> &meta)
{
    CustomEmojiEntities entities;
    if (!meta || !meta->contains(s_metaKey))
        return entities;
    const QJsonValue value = decoded(meta->value(s_metaKey));
    const auto read = [&entities](const auto &entries) {
        for (const QJsonValue &entry : entries) {
            if (const auto entity = CustomEmojiEntity::fromJson(entry))
                entities.append(*entity);
        }
    };
    // The entries may be an array or the values of an object, whose keys are ignored. Anything
    // else reads as an empty array.
    if (value.isObject())
        read(value.toObject());
    else
        read(value.toArray());
    return sorted(entities);
}

QJsonArray customEmojiJson(const CustomEmojiEntities &entities)
{
    QJsonArray list;
    for (const CustomEmojiEntity &entity : entities)
        list.append(entity.toJson());
    return list;
}

KnownEmoji emojiOf(const CustomEmojiEntities &entities)
{
    KnownEmoji known;
    // When an id occurs twice, the later entity's emoji replaces the earlier one.
    for (const CustomEmojiEntity &entity : entities)
        known.insert(entity.emoji.id, entity.emoji);
    return known;
}
