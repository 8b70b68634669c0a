/*
 * Talks to the emoji pack, search and status routes of the service, and keeps lists of recently
 * chosen emoji in the preferences. The remote calls build a path, await the answer and turn it
 * into models. The recent lists are local and apart from that: each user id and use has its own
 * key, and noteRecent rewrites the list that recent reads.
 */
#include "emoji_status_service.h"

#include "platform/preferences.h"
#include "services/transport/api_service.h"
#include "services/transport/call_answers.h"

using namespace Qt::Literals::StringLiterals;

namespace {

constexpr qsizetype mostRecent = 32;

QString recentKey(qint64 userId, EmojiStatusService::Use use)
{
    return (use == EmojiStatusService::Use::Status ? u"emoji_status_recent_"_s : u"emoji_text_recent_"_s) + QString::number(userId);
}

QString packPath(qint64 packId, const QString &rest = {})
{
    return u"/emoji-packs/%1"_s.arg(packId) + rest;
}

QString inForm(const QString &text)
{
    // Percent encoding turns a real plus into "%2B" first, so a plus put in for a space can't be
    // mistaken for it: "a b+c" becomes "a+b%2Bc".
    return QString::fromLatin1(QUrl::toPercentEncoding(text)).replace("%20"_L1, "+"_L1);
}

} // namespace

QCoro::Task<std::optional<EmojiStatus>> EmojiStatusService::setMine(std::optional<qint64> emojiId, std::optional<qint64> seconds)
{
    // The null is sent on purpose: without an emoji the body is just {"emoji_id": null}, which
    // clears the status.
    QJsonObject body{{"emoji_id"_L1, QJsonValue()}};
    if (emojiId) {
        body["emoji_id"_L1] = *emojiId;
        body["expires_in"_L1] = seconds ? QJsonValue(*seconds) : QJsonValue();
    }
    const QJsonValue answer = co_await m_api.put("/profile/emoji-status", body);
    co_return EmojiStatus::fromJson(answer["emoji_status"_L1]);
}

QCoro::Task<QList<EmojiPack>> EmojiStatusService::catalog()
{
    const QJsonValue answer = co_await m_api.get("/emoji-packs");
    // The list may come bare or wrapped in an object, under "data" or "packs".
    co_return json::readableList<EmojiPack>(answer.isArray() ? answer : json::firstOf(answer.toObject(), {"data", "packs"}));
}

QCoro::Task<std::optional<EmojiPack>> EmojiStatusService::pack(qint64 packId)
{
    const QJsonValue answer = co_await m_api.get(packPath(packId));
    co_return EmojiPack::fromJson(json::unwrapped(answer, {"data"}));
}

QCoro::Task<QList<EmojiStatus>> EmojiStatusService::search(QString category, QString text)
{
    QString path = u"/emojis/search?limit=120"_s;
    if (const QString query = text.trimmed(); !query.isEmpty())
        path += "&q=" + inForm(query);
    if (!category.isEmpty())
        path += "&category=" + inForm(category);
    const QJsonValue answer = co_await m_api.get(path);
    co_return EmojiStatus::listed(answer.isArray() ? answer : answer["data"_L1]);
}

QCoro::Task<> EmojiStatusService::install(qint64 packId)
{
    return doneWith(m_api.post(packPath(packId, u"/install"_s)));
}

QCoro::Task<> EmojiStatusService::uninstall(qint64 packId)
{
    return doneWith(m_api.remove(packPath(packId, u"/uninstall"_s)));
}

QList<EmojiStatus> EmojiStatusService::recent(qint64 userId, Use use) const
{
    const QString stored = m_preferences.getString(recentKey(userId, use)).value_or(QString());
    // If nothing is stored or the text is no JSON array, array() is empty.
    return EmojiStatus::listed(QJsonDocument::fromJson(stored.toUtf8()).array());
}

void EmojiStatusService::noteRecent(qint64 userId, const EmojiStatus &emoji, Use use)
{
    QList<EmojiStatus> emojis = recent(userId, use);
    // An emoji chosen again moves to the front instead of standing there twice, and its newer
    // record replaces the old one.
    emojis.removeIf([&](const EmojiStatus &other) { return other.id == emoji.id; });
    emojis.prepend(emoji);
    // The cut comes after the new one is in front, so a 33rd emoji pushes out the oldest.
    m_preferences.setString(recentKey(userId, use), QString::fromUtf8(json::compact(json::array(emojis.mid(0, mostRecent)))));
}
