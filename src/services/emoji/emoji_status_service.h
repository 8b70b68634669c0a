#pragma once

#include "models/emoji_pack.h"

#include <QCoroTask>

class ApiService;
class Preferences;

// Packs of custom emoji, the search for one, and the user's own status. The calls throw what ApiService throws; an answer
// that can't be read is an empty one.
class EmojiStatusService
{
public:
    enum class Use { Status, Text };                        // what a custom emoji was chosen for

    EmojiStatusService(ApiService &api, Preferences &preferences) : m_api(api), m_preferences(preferences) {}

    // Answers the status as the service has it now. Without an emoji it is cleared, without a lifetime it stays.
    QCoro::Task<std::optional<EmojiStatus>> setMine(std::optional<qint64> emojiId, std::optional<qint64> seconds = {});

    QCoro::Task<QList<EmojiPack>> catalog();                // without their emoji
    QCoro::Task<std::optional<EmojiPack>> pack(qint64 packId);
    QCoro::Task<QList<EmojiStatus>> search(QString category, QString text);         // either may be empty
    QCoro::Task<> install(qint64 packId);
    QCoro::Task<> uninstall(qint64 packId);

    // What a person of this machine chose last, the newest first.
    QList<EmojiStatus> recent(qint64 userId, Use use = Use::Status) const;
    void noteRecent(qint64 userId, const EmojiStatus &emoji, Use use = Use::Status);

private:
    ApiService &m_api;
    Preferences &m_preferences;
};
