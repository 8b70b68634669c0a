#pragma once

#include "attachment.h"
#include "forwarded_from.h"
#include "honeycomb.h"
#include "message_status.h"
#include "reaction.h"
#include "user.h"

#include <memory>

struct Message;

// The message that another one answers. Two are equal when they say the same.
struct AnsweredMessage : std::shared_ptr<const Message>
{
    using shared_ptr::shared_ptr;
    AnsweredMessage(std::shared_ptr<const Message> message) : shared_ptr(std::move(message)) {}
    bool operator==(const AnsweredMessage &other) const;
};

// One chat message. A negative id marks a local message that the service has not confirmed yet.
struct Message
{
    qint64 id = 0;
    qint64 chatId = 0;
    qint64 userId = 0;
    std::optional<User> user;
    QString text;
    QString type = QStringLiteral("text");
    MessageStatus status = MessageStatus::sent;
    std::optional<qint64> replyToId;
    AnsweredMessage replyTo;
    QDateTime createdAt;                    // the time of reading, where the service sends none
    std::optional<QDateTime> editedAt;
    QList<Attachment> attachments;
    QList<Reaction> reactions;
    std::optional<ForwardedFrom> forwardedFrom;
    std::optional<Honeycomb> honeycomb;
    QString mediaGroupId;
    std::optional<QJsonObject> meta;        // what message_meta knows
    QString stickerPath;
    bool stickerAgeRestricted = false;
    bool isSending = false;

    // Throws JsonError without the required keys, and when the service sends a local id.
    static Message fromJson(const QJsonObject &json, json::Author author = json::Author::Service);
    QJsonObject toJson() const;

    struct Draft                            // what a new local message is made of
    {
        qint64 chatId = 0;
        qint64 userId = 0;
        QDateTime createdAt;
        QString text;
        QString type = QStringLiteral("text");
        std::optional<QJsonObject> meta;
        std::optional<qint64> replyToId;
        std::shared_ptr<const Message> replyTo;
        QString stickerPath;
        QString mediaGroupId;
        std::optional<Attachment> attachment;
        std::optional<Honeycomb> honeycomb;
        qint64 previousId = 0;              // of the chat's last local message; 0 = there is none
    };
    // Status "sending" and an id that no other local message has: minus the current time in milliseconds, or, where
    // that is taken, the next one below. It is below the previous one's, also when the clock was set back since.
    static Message temporary(const Draft &draft);

    bool isTemporary() const { return id < 0; }
    bool isSystem() const { return type == QLatin1String("system"); }
    bool isSticker() const { return type == QLatin1String("sticker"); }
    QString clientOpId() const;             // null when the message carries none

    QString stickerUrl() const;             // null without a sticker, and for one that lies with somebody else
    bool stickerIsPremium() const;
    QString systemAction() const;
    QString systemUserName() const;
    QString systemTargetName() const;

    bool operator==(const Message &) const = default;

private:
    QString metaText(QLatin1String key) const;
};
