#pragma once

#include "models/account_scope.h"
#include "providers/chat/list/chat_table.h"

#include <functional>

class Texts;

// A chat to which something can be sent on, as the picker shows it.
struct Recipient
{
    qint64 chatId = 0;
    QString name;
    QString subtitle;                       // "" without one
    QString avatarUrl;                      // "" without a picture
    bool isSelf = false;                    // the notes to oneself
    bool isGroup = false;

    bool operator==(const Recipient &) const = default;
};

// What is to choose from.
struct RecipientOffer
{
    QList<ChatPtr> chats;                   // channels among them are left out
    std::optional<AccountScope> account;    // whose they are; absent = the active one's
    std::optional<qint64> myUserId;
    qint64 selfChatId = 0;                  // 0 = there is none
    qint64 excludedChatId = 0;              // 0 = none
    QList<qint64> recentIds;                // the latest first
    std::function<QString(qint64 userId)> nickname = [](qint64) { return QString(); };
};

struct RecipientRows
{
    QList<Recipient> all;                   // the notes to oneself, those used lately, the others
    QList<Recipient> quick;                 // the first of these, in a strip of their own; empty during a search
};

RecipientRows recipientRows(const RecipientOffer &offer, const QString &query, const Texts &texts);
