#pragma once

#include <QDateTime>
#include <QJsonObject>
#include <QStringList>

#include <optional>

// A custom emoji: placed in a text, or shown as a person's status (then with an expiry).
// In all records an absent text is a null QString; anything else that may be absent is an optional.
struct EmojiStatus
{
    qint64 id = 0;
    qint64 packId = 0;
    QString emoji;                          // ordinary emoji shown in its place
    QString fileType = QStringLiteral("webp");
    QString url;
    QString thumbUrl;
    QString webpUrl;
    bool needsRepainting = false;
    std::optional<QDateTime> expiresAt;
    QStringList keywords;
    bool isListed = false;                  // by the service itself, which may keep its files anywhere

    static std::optional<EmojiStatus> fromJson(const QJsonValue &value);   // never fails
    static QList<EmojiStatus> listed(const QJsonValue &list);
    QJsonObject toJson() const;

    bool isExpired() const;
    bool isLottie() const;
    bool canMove() const;
    bool mayBeFetched() const;              // else its author would learn who sees it, and when
    QString pictureUrl(bool isMoving) const;            // of the file that shows it; that of a still one is small

    bool operator==(const EmojiStatus &) const = default;
};
