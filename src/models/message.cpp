#include "message.h"

#include "config/api_config.h"
#include "message_meta.h"
#include "utils/clock.h"
#include "utils/shown_name.h"

#include <QSet>

using namespace Qt::Literals::StringLiterals;

namespace {

qint64 nextTemporaryId(qint64 previousId)
{
    static QSet<qint64> taken;
    qint64 id = std::min(-Clock::current().now().toMSecsSinceEpoch(), previousId - 1);
    while (taken.contains(id))
        --id;
    taken.insert(id);
    return id;
}

} // namespace

Message Message::fromJson(const QJsonObject &json, json::Author author)
{
    Message message;
    message.id = json::requiredInt(json, "id");
    if (message.id < 1 && author == json::Author::Service)
        throw JsonError(u"%1 is no message of the service"_s.arg(message.id));
    message.chatId = json::requiredInt(json, "chat_id");
    message.userId = json::looseInt(json["user_id"_L1]).value_or(0);
    // The message is worth showing even when the author's record or the quoted message can't be read.
    message.user = json::readable<User>(json["user"_L1]);
    message.text = json::text(json["text"_L1]);
    message.type = json["type"_L1].toString(message.type);
    message.status = messageStatusOf(json["status"_L1].toString());
    message.replyToId = json::looseInt(json["reply_to_id"_L1]);
    if (auto replyTo = json::readable<Message>(json["reply_to"_L1], author))
        message.replyTo = std::make_shared<const Message>(std::move(*replyTo));
    const auto createdAt = json::time(json["created_at"_L1]);
    message.createdAt = createdAt ? *createdAt : Clock::current().now().toUTC();
    message.editedAt = json::time(json["edited_at"_L1]);
    message.attachments = json::records<Attachment>(json["attachments"_L1], author);
    message.reactions = json::records<Reaction>(json["reactions"_L1]);
    message.forwardedFrom = json::readable<ForwardedFrom>(json["forwarded_from"_L1]);
    message.honeycomb = json::readable<Honeycomb>(json["honeycomb"_L1]);
    message.mediaGroupId = json::filledText(json["media_group_id"_L1]);
    message.meta = message_meta::read(json["meta"_L1]);
    message.stickerPath = json::filledText(json["sticker_path"_L1]);
    message.stickerAgeRestricted = json::flag(json["sticker_age_restricted"_L1]);
    return message;
}

QJsonObject Message::toJson() const
{
    QJsonObject json{
        {"id"_L1, id},
        {"chat_id"_L1, chatId},
        {"user_id"_L1, userId},
        {"type"_L1, type},
        {"status"_L1, nameOf(status)},
        {"created_at"_L1, json::toIsoUtc(createdAt)},
        {"attachments"_L1, json::array(attachments)},
        {"reactions"_L1, json::array(reactions)},
    };
    if (user)
        json.insert("user"_L1, user->toJson());
    json::put(json, "text"_L1, text);
    json::put(json, "reply_to_id"_L1, replyToId);
    if (replyTo)
        json.insert("reply_to"_L1, replyTo->toJson());
    json::put(json, "edited_at"_L1, editedAt);
    if (forwardedFrom)
        json.insert("forwarded_from"_L1, forwardedFrom->toJson());
    if (honeycomb)
        json.insert("honeycomb"_L1, honeycomb->toJson());
    json::put(json, "media_group_id"_L1, mediaGroupId);
    json::put(json, "meta"_L1, meta);
    json::put(json, "sticker_path"_L1, stickerPath);
    if (stickerAgeRestricted)
        json.insert("sticker_age_restricted"_L1, true);
    return json;
}

Message Message::temporary(const Draft &draft)
{
    Message message;
    message.id = nextTemporaryId(draft.previousId);
    message.chatId = draft.chatId;
    message.userId = draft.userId;
    message.createdAt = draft.createdAt;
    message.text = draft.text;
    message.type = draft.type;
    message.status = MessageStatus::sending;
    message.isSending = true;
    message.meta = draft.meta;
    message.replyToId = draft.replyToId;
    message.replyTo = draft.replyTo;
    message.stickerPath = draft.stickerPath;
    message.mediaGroupId = draft.mediaGroupId;
    if (draft.attachment)
        message.attachments = {*draft.attachment};
    message.honeycomb = draft.honeycomb;
    return message;
}

QString Message::clientOpId() const
{
    return metaText("client_op_id"_L1);
}

QString Message::stickerUrl() const
{
    const QString address = ApiConfig::stickerAddress(stickerPath);
    return ApiConfig::isOfService(address) ? address : QString();
}

bool Message::stickerIsPremium() const
{
    return meta && json::isTrue(meta->value("is_premium"_L1));
}

QString Message::systemAction() const
{
    return metaText("action"_L1);
}

QString Message::systemUserName() const
{
    return shownName(metaText("user_name"_L1));
}

QString Message::systemTargetName() const
{
    return shownName(metaText("target_name"_L1));
}

QString Message::metaText(QLatin1String key) const
{
    return meta ? json::text(meta->value(key)) : QString();
}

bool AnsweredMessage::operator==(const AnsweredMessage &other) const
{
    return get() == other.get() || (*this && other && **this == *other);
}
