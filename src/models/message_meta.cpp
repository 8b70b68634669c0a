#include "message_meta.h"

#include "utils/custom_emoji_text.h"
#include "utils/json.h"

#include <span>

using namespace Qt::Literals::StringLiterals;

namespace {

constexpr qsizetype longestWord = 200, longestText = 10'000;
constexpr qsizetype mostEmojiText = 200'000;                // in a message's custom emoji: addresses, above all

// What is kept of a value; undefined when it is of another kind.
using Kind = QJsonValue (*)(const QJsonValue &);
struct Key
{
    QLatin1StringView name;
    Kind kind;
};

QJsonObject fields(const QJsonObject &object, std::span<const Key> keys)
{
    QJsonObject kept;
    for (const Key &key : keys) {
        if (const auto field = object.constFind(key.name); field != object.constEnd())
            kept.insert(key.name, key.kind(*field));        // nothing where it is undefined
    }
    return kept;
}

QJsonValue wholeUpTo(qsizetype longest, const QJsonValue &value)
{
    const bool isKept = value.isString() ? value.toString().size() <= longest : !value.isObject() && !value.isArray();
    return isKept ? value : QJsonValue(QJsonValue::Undefined);
}

// Numbers and flags, too, which may also be written as text
QJsonValue word(const QJsonValue &value)
{
    return wholeUpTo(longestWord, value);
}

QJsonValue text(const QJsonValue &value)
{
    return value.isString() ? value.toString().left(longestText) : word(value);
}

// Half of one leads elsewhere.
QJsonValue address(const QJsonValue &value)
{
    return wholeUpTo(longestText, value);
}

// Something is there, whatever it is.
QJsonValue mark(const QJsonValue &value)
{
    return value.isNull() ? value : QJsonValue(true);
}

// The text has an ordinary emoji in the place of each: there it is seen where one is left out.
QJsonValue customEmoji(const QJsonValue &value)
{
    QJsonArray kept;
    qsizetype room = mostEmojiText;
    for (const CustomEmojiEntity &entity : customEmojiEntities(QJsonObject{{"custom_emoji"_L1, value}})) {
        const EmojiStatus &emoji = entity.emoji;
        room -= emoji.emoji.size() + emoji.fileType.size() + emoji.url.size() + emoji.thumbUrl.size() + emoji.webpUrl.size();
        if (room < 0)
            break;
        kept.append(entity.toJson());
    }
    return kept;
}

QJsonValue page(const QJsonValue &value)
{
    static constexpr Key keys[] = {
        {"url"_L1, address}, {"title"_L1, text}, {"description"_L1, text}, {"site_name"_L1, text}, {"type"_L1, word},
        {"image_url"_L1, address}, {"image_width"_L1, word}, {"image_height"_L1, word},
        {"favicon_url"_L1, address}, {"icon_url"_L1, address},
    };
    return value.isObject() ? fields(value.toObject(), keys) : QJsonValue(QJsonValue::Undefined);
}

QJsonValue story(const QJsonValue &value)
{
    static constexpr Key keys[] = {{"story_id"_L1, word}, {"author_id"_L1, word}, {"media_type"_L1, word}, {"caption"_L1, text}};
    return value.isObject() ? fields(value.toObject(), keys) : QJsonValue(QJsonValue::Undefined);
}

constexpr Key metaKeys[] = {
    // By their authors
    {"client_op_id"_L1, word}, {"custom_emoji"_L1, customEmoji}, {"effect"_L1, word}, {"story_reply"_L1, story},
    {"link_preview"_L1, page}, {"no_link_preview"_L1, word},
    // By the service: of what happened in a chat, of calls, of stickers, and of its own messages
    {"action"_L1, word}, {"user_name"_L1, text}, {"target_name"_L1, text},
    {"kind"_L1, word}, {"call_type"_L1, word}, {"call_status"_L1, word}, {"call_duration"_L1, word}, {"call_initiator_id"_L1, word},
    {"is_premium"_L1, word}, {"effect_path"_L1, address},
    {"answered"_L1, mark},
};

} // namespace

QJsonObject message_meta::known(const QJsonObject &meta)
{
    return fields(meta, metaKeys);
}

std::optional<QJsonObject> message_meta::read(const QJsonValue &meta)
{
    if (!meta.isString())
        return meta.isObject() ? std::optional(known(meta.toObject())) : std::nullopt;
    const QJsonObject parsed = json::parseObject(meta.toString().toUtf8());
    return parsed.isEmpty() ? std::nullopt : std::optional(known(parsed));
}

QJsonObject message_meta::withKnown(QJsonObject record)
{
    if (record.contains("meta"_L1)) {
        const auto meta = read(record["meta"_L1]);
        record["meta"_L1] = meta ? QJsonValue(*meta) : QJsonValue();
    }
    if (record["custom_emoji"_L1].isArray())                // an edit has them beside its text
        record["custom_emoji"_L1] = customEmoji(record["custom_emoji"_L1]);
    for (const auto key : {"message"_L1, "reply_to"_L1}) {
        if (record[key].isObject())
            record[key] = withKnown(record[key].toObject());
    }
    return record;
}
