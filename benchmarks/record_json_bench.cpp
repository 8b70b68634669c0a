/*
 * Times the reading of a message and of a chat, and the writing of a message, each against Qt's
 * bare JSON work on the same content. One message text is the source of everything: main builds
 * the chat from it, takes the three plain times, and hands each to measureAgainst as the base for
 * the full conversion. What lies between the two times is the cost of the models.
 */
#include "measure.h"

#include "models/chat.h"
#include "utils/json.h"

#include <QJsonDocument>

namespace {

// The nested user has to stay, as main dereferences message.user to fill the chat's members.
const QByteArray s_message = R"({"id": 900123, "chat_id": 42, "user_id": 7, "type": "image", "status": "delivered",
    "text": "Дом у моря, вид с балкона. Завтра пришлю остальные снимки", "created_at": "2026-01-31T12:00:00.000Z",
    "user": {"id": 7, "name": "Анна Петрова", "avatar": "avatars/7.jpg", "zid": "100007", "contact_status": "accepted",
             "emoji_status": {"id": 3, "pack_id": 1, "emoji": "🌊", "thumb_url": "https://kolta.example/e/3.webp"}},
    "reply_to_id": 900100, "reply_to": {"id": 900100, "chat_id": 42, "user_id": 8, "text": "Как добрались?",
                                        "created_at": "2026-01-31T11:58:00.000Z"},
    "attachments": [{"id": 55, "type": "image", "path": "files/55.jpg", "size": 482133, "filename": "IMG_0055.jpg",
                     "mime_type": "image/jpeg", "width": 1600, "height": 1200, "thumbnail": "thumbs/55.jpg"}],
    "reactions": [{"emoji": "❤️", "user_id": 8, "user_name": "Борис", "count": 1, "reacted": true}],
    "meta": {"client_op_id": "6f1c0a52-8a53-4c39-9a37-5f1df5a0c001"}})";

template<typename Work>
void measureAgainst(const char *what, const char *plain, double plainTime, Work work)
{
    // The result is handed on instead of dropped, since an optimizer may leave out work whose
    // result nobody uses.
    measure::print(what, measure::nanoseconds([&work] { measure::keep(work()); }), plain, plainTime);
}

} // namespace

int main()
{
    const Message message = Message::fromJson(json::parseObject(s_message));
    Chat chat;
    chat.id = 42;
    chat.type = QStringLiteral("personal");
    chat.members = {*message.user, *message.user};
    chat.lastMessage = message;
    const QByteArray chatText = json::compact(chat.toJson());
    // Made once, outside the timing, so that the plain writing covers only turning an object into
    // text, while the measured one builds the object anew each time.
    const QJsonObject written = message.toJson();

    const double parse = measure::nanoseconds([] { measure::keep(QJsonDocument::fromJson(s_message)); });
    const double chatParse = measure::nanoseconds([&] { measure::keep(QJsonDocument::fromJson(chatText)); });
    const double write = measure::nanoseconds([&] { measure::keep(json::compact(written)); });

    measureAgainst("read a message from JSON", "a plain parse", parse,
                   [] { return Message::fromJson(json::parseObject(s_message)); });
    measureAgainst("read a chat from JSON", "a plain parse", chatParse,
                   [&] { return Chat::fromJson(json::parseObject(chatText)); });
    measureAgainst("write a message as JSON", "plainly writing it", write,
                   [&] { return json::compact(message.toJson()); });
}
