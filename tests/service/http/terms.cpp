/*
 * Keeps a table of calls with the query, body and headers each may carry, and measures requests
 * against it. Terms::of turns the table into a hash on first use and hands out the entry for a
 * method and a route's pattern. faultIn on that entry goes through the steps of the path, the
 * query, the headers and the body in this order and returns the first fault as a sentence, or a
 * null text. Names and kinds are compared by value_kind; what only shows when several members are
 * seen together is left to contradictionIn.
 */
#include "terms.h"

#include "form.h"
#include "value_kind.h"

#include <QJsonArray>

namespace standin {

namespace {

// Macros and not constants, because the compiler joins neighbouring string literals, which lets a
// row put them in the middle of its own text. The spaces at the seams are the row's business:
// without one, two members would run into each other.
#define INSTALLATION "platform:=windows device_id?:text app_version?:text device_name?:text os_version?:text"
#define SOCKET "socket_id?:filled"
#define REASON "reason:=spam|abuse|inappropriate|other"
#define PLACE "lat:number lng:number title:text"

// A bar with spaces around it parts whole forms, one without spaces parts the fixed texts of a
// single member: "a:=x|y b:id | c:id" means a and b together, or c alone. The place of the
// question mark matters too: "expires_in:id?" must be sent but may be null, "expires_in?:id" may
// be left out but can't be null.
struct Row
{
    // Method, one space and the route's pattern with its braces: the key that Terms::of looks up,
    // letter for letter.
    const char *call;
    const char *query;
    const char *body;
    // Bits of Terms::Headers. A row that names none asks for JSON and demands neither a device id
    // nor an idempotency key.
    int headers = Terms::Json;
};

// The order of the rows means nothing, as they end up in a hash, but a call that stood here twice
// would keep just its last row. An example of a limited list is user_ids:id[50]+, where 1 to 50
// ids pass, but an empty list or 51 ids don't.
const Row rows[] = {
    // Sign-in and account
    {"POST /login", "", "email:text password:text " INSTALLATION " | zid:digits password:text " INSTALLATION},
    {"POST /register", "", "name:text email:text password:text password_confirmation:text birth_date?:date"},
    {"GET /me", "", ""},
    {"POST /logout", "", ""},
    {"DELETE /user/account", "", ""},
    {"GET /storage", "", ""},
    {"POST /forgot-password", "", "email:text | zid:digits"},
    {"POST /reset-password", "", "email:text code:text password:text password_confirmation:text"
                                 " | zid:digits code:text password:text password_confirmation:text"},
    {"POST /auth/qr", "", INSTALLATION},
    {"GET /auth/qr/{token}", "secret:filled", ""},
    {"GET /sessions", "", ""},
    {"DELETE /sessions/{session}", "", ""},
    {"DELETE /sessions/others", "", ""},
    {"POST /broadcasting/auth", "", "socket_id:filled channel_name:filled", Terms::Either},

    // Chats
    {"GET /chats", "", ""},
    {"GET /chats/{chat}", "", ""},
    {"GET /chats/unread-count", "", ""},
    {"POST /chats", "", "user_id:id"},
    {"DELETE /chats/{chat}", "for_all?:=1", ""},
    {"POST /chats/{chat}/clear", "for_all:=0|1", "", Terms::Device},
    {"POST /chats/{chat}/mute", "", ""},
    {"PUT /chats/pinned", "", "chat_ids:id[]"},
    {"POST /chats/{chat}/focus", "", SOCKET, Terms::Device},
    {"POST /chats/unfocus", "", SOCKET, Terms::Device},
    {"POST /chats/focus/disconnect", "", "socket_id:filled", Terms::Device},
    {"POST /chats/{chat}/typing", "", ""},
    {"GET /chats/{chat}/attachments/counts", "", ""},
    {"GET /chats/{chat}/attachments", "kind:=media|audio|file limit:id before_id?:id", ""},

    // Messages
    {"GET /chats/{chat}/messages", "limit:id before_id?:id", ""},
    {"POST /chats/{chat}/messages", "", "text:text reply_to_id?:id meta?:meta+"
                                        " | text:= sticker_path:filled type:=sticker reply_to_id?:id meta?:meta+",
     Terms::Device | Terms::Key},
    {"PUT /chats/{chat}/messages/{msg}", "", "text:text custom_emoji?:emoji[]"},
    {"DELETE /messages/{msg}", "for_all:=0|1", ""},
    {"POST /messages/forward", "", "message_ids:id[]+ chat_ids:id[]+"},
    {"POST /messages/{msg}/report", "", REASON},
    {"POST /chats/{chat}/read", "", SOCKET},
    {"POST /chats/{chat}/delivered", "", SOCKET},
    {"GET /chats/{chat}/messages/{msg}/reads", "", ""},
    {"POST /messages/{msg}/react", "", "emoji:filled"},
    {"POST /chats/{chat}/reactions/seen", "", "message_id:id", Terms::Device},
    {"GET /chats/pins", "", ""},
    {"POST /chats/{chat}/pin", "", "message_id:id"},
    {"DELETE /chats/{chat}/pin/{msg}", "", ""},
    {"DELETE /chats/{chat}/pin", "", ""},
    {"GET /link-preview", "url:filled", ""},
    {"POST /l/{token}/{action}", "", ""},

    // The second generation
    {"GET /v2/capabilities", "", ""},
    {"POST /v2/chats/{chat}/messages", "", "text:text reply_to_id?:id mentions?:id[]+ meta?:meta+", Terms::Keyed},
    {"PATCH /v2/messages/{msg}", "", "text:text custom_emoji?:emoji[]", Terms::Keyed},
    {"DELETE /v2/messages/{msg}", "for_all?:=true|false", "", Terms::Keyed},
    {"POST /v2/messages/{msg}/reactions", "", "emoji:filled action:=add|remove", Terms::Keyed},
    {"POST /v2/chats/{chat}/read", "", "up_to_message_id:id", Terms::Keyed},
    {"POST /v2/chats/{chat}/clear", "", "for_all:bool", Terms::Keyed},
    {"POST /v2/messages/{msg}/pin", "", "", Terms::Keyed},
    {"POST /v2/messages/{msg}/unpin", "", "", Terms::Keyed},
    {"GET /v2/sync", "since_event_id:count limit:id", ""},
    {"GET /v2/chats", "", ""},
    {"POST /v2/sessions/connect", "", "device_id:uuid last_event_id:count platform:=windows platform_data:platform"
                                      " ws_connection_id?:filled window_visible:bool"},
    {"POST /v2/sessions/heartbeat", "", "device_id:uuid window_visible:bool"},
    {"POST /v2/sessions/visibility", "", "device_id:uuid visible:bool"},
    {"POST /v2/sessions/disconnect", "", "device_id:uuid"},

    // Files
    {"POST /files/check-hash", "", "sha256:sha256 file_size:count"},
    {"POST /chats/{chat}/media", "",
     "file:file text?:filled custom_emoji?:emoji[]+ is_voice?:=true type?:=audio|file|video|sticker media_group_id?:digits"
     " reply_to_id?:id width?:id height?:id"
     " | stored_file_id:id text?:filled custom_emoji?:emoji[]+ is_voice?:true type?:=audio|file|video|sticker"
     " media_group_id?:digits reply_to_id?:id",
     Terms::Device | Terms::Key | Terms::Either},
    {"POST /messages/honeycomb", "", "chat_id:id duration:count video:file thumbnail:file",
     Terms::Device | Terms::Key | Terms::Multipart},
    {"GET /me/storage", "", ""},
    {"GET /chats/{chat}/storage", "", ""},
    {"POST /messages/{msg}/transcribe", "", ""},
    {"GET /messages/{msg}/transcript", "", ""},

    // People
    {"GET /contacts", "", ""},
    {"POST /contacts", "", "user_id:id"},
    {"DELETE /contacts/{user}", "", ""},
    {"GET /contact-requests/incoming", "", ""},
    {"POST /contact-requests/{request}/accept", "", ""},
    {"POST /contact-requests/{request}/reject", "", ""},
    {"GET /contacts/blocked", "", ""},
    {"POST /contacts/{user}/block", "", ""},
    {"POST /contacts/{user}/unblock", "", ""},
    {"POST /contacts/sync", "", "phones:phone[]"},
    {"GET /contacts/nicknames", "", ""},
    {"PUT /contacts/{user}/nickname", "", "nickname:filled"},
    {"DELETE /contacts/{user}/nickname", "", ""},
    {"GET /users/search", "q:filled | zid:digits | phone:phone", ""},
    {"GET /users/{user}", "", ""},
    {"GET /users/{user}/photos", "", ""},
    {"POST /users/{user}/report", "", REASON},
    {"GET /users/{user}/status", "", ""},
    {"POST /users/statuses", "", "user_ids:id[50]+"},
    {"POST /user/offline", "", ""},

    // Groups
    {"POST /chats/group", "", "name:text user_ids:id[]"},
    {"PUT /chats/{chat}/group", "", "name?:text description?:text is_public?:bool"},
    {"POST /chats/{chat}/group/avatar", "", "avatar:file", Terms::Multipart},
    {"POST /chats/{chat}/members", "", "user_ids:id[]+"},
    {"DELETE /chats/{chat}/members/{user}", "", ""},
    {"POST /chats/{chat}/members/{user}/mute", "", ""},
    {"PUT /chats/{chat}/members/{user}/history", "", "open:bool"},
    {"PUT /chats/{chat}/members/{user}/role", "", "role:=admin|member"},
    {"POST /groups/{chat}/members/{user}/block", "", "block:bool"},
    {"POST /chats/{chat}/leave", "", ""},
    {"POST /groups/{chat}/join", "", ""},
    {"POST /groups/{chat}/request-join", "", ""},
    {"GET /groups/{chat}/join-requests", "status:=pending", ""},
    {"POST /groups/{chat}/join-requests/{request}", "", "action:=approve|reject"},
    {"GET /resolve/{handle}", "", ""},
    {"GET /groups/resolve/{handle}", "", ""},

    // News channels
    {"GET /news/channels", "limit:id", ""},
    {"GET /news/channels/search", "q:text limit?:id", ""},
    {"GET /news/channels/{channel}/posts", "page:id", ""},
    {"POST /news/channels/{channel}/subscribe", "", ""},
    {"DELETE /news/channels/{channel}/subscribe", "", ""},
    {"PUT /news/channels/{channel}/mute", "", "muted:bool"},
    {"POST /news/posts/{post}/reactions", "", "emoji:filled"},
    {"GET /news/posts/{post}/reactions", "", ""},

    // The own profile
    {"PUT /profile", "", "name:text | phone_hidden:bool | is_searchable:bool | birth_date:date"},
    {"POST /profile/avatar", "", "avatar:file", Terms::Multipart},
    {"DELETE /profile/avatar", "", ""},
    {"POST /profile/email/request-change", "", "new_email:text password:text"},
    {"POST /profile/email/confirm", "", "code:text"},
    {"GET /user/photos", "", ""},
    {"POST /user/photos", "", "photo:file", Terms::Multipart},
    {"POST /user/photos/{photo}/set-main", "", ""},
    {"DELETE /user/photos/{photo}", "", ""},
    {"POST /profile/phone/request-wcall", "", "phone:phone"},
    {"POST /profile/phone/check-wcall", "", ""},
    {"POST /profile/phone/request-verify", "", "phone:phone"},
    {"POST /profile/phone/request-sms", "", "phone:phone"},
    {"POST /profile/phone/confirm", "", "phone:phone code:text"},
    {"POST /profile/phone/request-change", "", ""},
    {"POST /profile/phone/confirm-change", "", "code:text"},

    // Emoji and stickers
    {"GET /reaction-animations", "", ""},
    {"GET /emoji-packs", "", ""},
    {"GET /emoji-packs/{pack}", "", ""},
    {"POST /emoji-packs/{pack}/install", "", ""},
    {"DELETE /emoji-packs/{pack}/uninstall", "", ""},
    {"GET /emojis/search", "limit:id q?:filled category?:=hi|busy|work|food|home|sleep|party|vacation", ""},
    {"PUT /profile/emoji-status", "", "emoji_id:id expires_in:id? | emoji_id:null"},
    {"GET /sticker-packs/my", "", ""},
    {"GET /sticker-packs/catalog", "", ""},
    {"GET /sticker-packs/{pack}/stickers", "", ""},
    {"POST /sticker-packs/{pack}/install", "", ""},
    {"DELETE /sticker-packs/{pack}/uninstall", "", ""},
    {"POST /sticker-packs/import", "", "tg_name:filled"},
    {"GET /sticker-packs/{pack}/import-status", "", ""},

    // Stories
    {"GET /stories/feed", "limit:id", ""},
    {"GET /stories/user/{user}", "", ""},
    {"POST /stories/{story}/view", "", ""},
    {"POST /stories/{story}/like", "", ""},
    {"DELETE /stories/{story}/like", "", ""},
    {"GET /stories/{story}/viewers", "", ""},
    {"POST /stories/{story}/report", "", ""},
    {"POST /stories", "", "media_type:=video|image duration_ms?:id caption?:filled hidden_from_user_ids?:id[]+"
                          " archive_in_profile:=0|1 idempotency_key:filled file:file", Terms::Multipart},
    {"PATCH /stories/{story}", "", "caption:text"},
    {"DELETE /stories/{story}", "", ""},
    {"GET /stories/hidden-from", "", ""},
    {"POST /stories/hidden-from", "", "user_id:id"},
    {"DELETE /stories/hidden-from/{user}", "", ""},
    {"GET /stories/{story}/hidden-from", "", ""},
    {"POST /stories/{story}/hidden-from", "", "user_id:id"},
    {"DELETE /stories/{story}/hidden-from/{user}", "", ""},
    {"POST /stories/mute/{user}", "", ""},
    {"DELETE /stories/mute/{user}", "", ""},
    {"GET /stories/push", "", ""},
    {"PATCH /stories/push", "", "enabled:bool"},

    // Calls
    {"POST /calls", "", "callee_id:id type:=audio|video"},
    {"POST /calls/{call}/accept", "", ""},
    {"POST /calls/{call}/decline", "", ""},
    {"POST /calls/{call}/cancel", "", ""},
    {"POST /calls/{call}/end", "", ""},
    {"GET /calls/{call}", "", ""},
    {"GET /call-settings", "", ""},
    {"PUT /call-settings", "", "incoming_calls_disabled:bool"},

    // Live locations
    {"GET /chats/{chat}/location/live", "", ""},
    {"POST /location/live/{msg}", "", "points:point[50]+"},
    {"POST /location/live/{msg}/extend", "", "duration_sec:period"},
    {"DELETE /location/live/{msg}", "", ""},
    {"PUT /location/live/{msg}/destination", "", PLACE},
    {"DELETE /location/live/{msg}/destination", "", ""},
    {"PUT /location/live/{msg}/checkpoint", "", PLACE " radius_m:id"},
    {"DELETE /location/live/{msg}/checkpoint", "", ""},

    // Games
    {"GET /games/{game}", "", ""},
    {"GET /games/mine", "", ""},
    {"GET /games/leaderboard", "type:=erudit|sea_battle", ""},
    {"GET /chats/{chat}/games", "status?:=active", ""},
    {"POST /chats/{chat}/games", "", "mode:=open neutral_ships:bool invited_user_ids:id[]+"
                                     " | type:=erudit invited_user_ids:id[]+ vs_bot?:bool bot_level?:=normal"},
    {"POST /games/{game}/accept", "", ""},
    {"POST /games/{game}/surrender", "", ""},
    {"POST /games/{game}/cancel", "", ""},
    {"POST /games/{game}/placement", "", "ships:ship[]+ accept_neutral:bool"},
    {"POST /games/{game}/shoot", "", "x:count y:count", Terms::Key},
    {"POST /games/{game}/mute", "", "muted:bool"},
    {"POST /games/{game}/move", "", "action:=place tiles:tile[]+ | action:=exchange letters:filled[]+ | action:=pass",
     Terms::Key},
    {"POST /games/{game}/hint-charge", "", "", Terms::Key},
    {"GET /games/{game}/moves", "", ""},
    {"POST /erudit/word-suggestions", "", "word:filled"},

    // Pushes
    {"POST /device-token", "", "token:filled platform:=android app_version:text device_id:uuid device_user_ids?:id[]+"},
    {"POST /device-token/remove", "", "token:filled device_id:uuid"},

    // The search for places, which another service offers
    {"GET /", "q:filled limit:id lat?:number lon?:number", "", Terms::Foreign},
};

#undef INSTALLATION
#undef SOCKET
#undef REASON
#undef PLACE

QString name(const QString &member) { return member.section(':', 0, 0); }

// What is fine alone, but not together
QString contradictionIn(const QJsonObject &body)
{
    // A missing meta reads as an empty object, so it needs no check of its own. Types aren't
    // checked here either: bodyFault asks for contradictions only once the members fit.
    const QJsonObject meta = body["meta"].toObject();
    if (meta.contains("link_preview") && meta.contains("no_link_preview"))
        return "it has a link preview, and none";
    // Either one fits its own kind, and a single form can't say that one rules out the other.
    if (body.contains("is_voice") && body.contains("type"))
        return "is_voice stands in the place of type";
    // Unequal means that one came without the other; both or neither is fine.
    if (body.contains("width") != body.contains("height"))
        return "width and height belong together";
    // Edits and media carry custom_emoji beside the text, new messages within meta. With neither,
    // the list is empty and the loop doesn't run.
    const QJsonValue emoji = body.contains("custom_emoji") ? body["custom_emoji"] : meta["custom_emoji"];
    qint64 end = 0;
    for (const QJsonValue entry : emoji.toArray()) {
        // end is where the entry before stopped. After o 0 and l 2, an entry with o 1 is refused,
        // as 1 < 2, while o 2 may follow directly. So the entries have to come in rising order and
        // can't overlap.
        if (entry["o"].toInteger() < end)
            return "the custom emoji don't follow each other";
        end = entry["o"].toInteger() + entry["l"].toInteger();
    }
    // The ends never fall, so testing the last one is enough. size() counts UTF-16 units, and o
    // and l are measured the same way: a text of 5 units allows o 3 with l 2, as 5 > 5 is false,
    // but not l 3. Without a text the size is 0, and an entry of any length is too much.
    return end > body["text"].toString().size() ? QString("a custom emoji lies outside the text") : QString();
}

}

const Terms &Terms::of(const QString &method, const QString &pattern)
{
    // Filled once, at the first call, and only read afterwards. It lives until the program ends,
    // so the reference that is returned stays valid for callers who keep it.
    static const QHash<QString, Terms> all = [] {
        QHash<QString, Terms> all;
        for (const Row &row : rows) {
            Terms &terms = all[row.call];
            terms.query = row.query;
            terms.body = row.body;
            terms.headers = row.headers;
        }
        return all;
    }();
    // Wants the pattern, not the path of a request: "POST" and "/chats/{chat}/typing" find their
    // row, "/chats/7/typing" finds none.
    const auto found = all.find(method + ' ' + pattern);
    // qFatal doesn't return, so found is never dereferenced without a row. A route that the table
    // lacks shows at once this way, instead of passing with empty terms.
    if (found == all.end())
        qFatal("nothing says what \"%s %s\" may carry", qPrintable(method), qPrintable(pattern));
    return *found;
}

// steps maps the names in the pattern to what the path has in their place, such as "chat" to "7".
QString Terms::faultIn(const Request &request, const QHash<QString, QString> &steps) const
{
    static const QStringList texts{"handle", "token", "action"};       // all other steps are ids
    for (auto step = steps.begin(); step != steps.end(); ++step) {
        // toLongLong gives 0 for what is no number, so the one comparison refuses "abc", "0" and
        // "-3" alike. A new step that holds a text has to be added to texts, or its calls fail
        // here.
        if (!texts.contains(step.key()) && step->toLongLong() <= 0)
            return step.key() + " is no id: " + *step;
    }
    // Fully decoded, because the kinds look at the plain value: %2B49 has to arrive as "+49" to
    // pass as a phone.
    if (const QString fault = value_kind::faultInTexts(request.query.queryItems(QUrl::FullyDecoded), query); !fault.isNull())
        return fault;
    // For a call to another service the path and the query are all that is checked; its headers
    // and body aren't looked at.
    if (headers & Foreign)
        return {};
    const QString fault = headerFault(request);
    return fault.isNull() ? bodyFault(request) : fault;
}

QString Terms::headerFault(const Request &request) const
{
    // Written as a list of members, so that headers are compared by the same rules as bodies.
    // These are asked of each call that gets this far: even a GET without a body has to send a
    // content-type.
    QString wanted = "accept:=application/json content-type:filled x-kolta-background?:=1";
    if (headers & Device)
        wanted += " x-kolta-device-id:uuid";
    if (headers & Key)
        wanted += " idempotency-key:uuid";
    // Keyed is 4 together with Device and Key, which makes 7. Testing for any common bit would
    // also be true of Device | Key, which is 3, so all the bits have to be there. The two
    // additions above apply to Keyed calls as well.
    if ((headers & Keyed) == Keyed)
        wanted += " x-kolta-caps:=events,idempotency,seq,deltas x-kolta-protocol-version:=2";
    QList<std::pair<QString, QString>> given;
    for (const QString &member : wanted.split(' ')) {
        // Just the headers that wanted names are passed on. faultInTexts refuses names it doesn't
        // know, and HTTP clients add some of their own, such as Host, which would make their
        // requests fail.
        const QByteArray header = name(member).remove('?').toLatin1();
        if (request.headers.contains(header))
            given.append({header, request.header(header)});
    }
    if (const QString fault = value_kind::faultInTexts(given, wanted); !fault.isNull())
        return fault;
    // Whatever isn't JSON counts as a form; startsWith leaves room for a charset behind the type.
    // A row without flags needs isForm to be false, a Multipart row needs it to be true, and
    // Either skips the comparison.
    const bool isForm = !request.header("content-type").startsWith("application/json");
    return headers & Either || isForm == bool(headers & Multipart) ? QString() : "it has the wrong content-type";
}

// The content-type picks the reader. JSON values bring their types along, while the fields of
// forms are texts that faultInTexts has to interpret first.
QString Terms::bodyFault(const Request &request) const
{
    const QByteArray type = request.header("content-type");
    if (type.startsWith("application/json")) {
        const QJsonDocument document = QJsonDocument::fromJson(request.body);
        // An empty body and broken JSON both give a null document, whose object() has no members.
        // The empty body goes on as such an object, which suits calls that need nothing; broken
        // JSON and a bare list are refused here.
        if (!request.body.isEmpty() && !document.isObject())
            return "the body is no object";
        const QString fault = value_kind::faultIn(document.object(), body);
        return fault.isNull() ? contradictionIn(document.object()) : fault;
    }
    // Pairs and not a map, so that the url-encoded fields reach faultInTexts in the order they
    // were sent.
    QList<std::pair<QString, QString>> fields;
    if (type.startsWith("application/x-www-form-urlencoded")) {
        fields = QUrlQuery(QString::fromUtf8(request.body)).queryItems(QUrl::FullyDecoded);
    } else {
        const Form form(request);
        for (auto field = form.fields.begin(); field != form.fields.end(); ++field)
            fields.append({field.key(), *field});
        // The contents aren't looked at. The word "file" is passed on for them, which is the text
        // that the kind "file" accepts, so a file under a name that wants an id is refused.
        for (const auto &[name, file] : form.files)
            fields.append({name, "file"});
    }
    if (const QString fault = value_kind::faultInTexts(fields, body); !fault.isNull())
        return fault;
    // faultInTexts keeps the object it builds to itself, so contradictionIn gets a simpler one.
    // custom_emoji arrives as JSON text and has to become an array, or the loop over its entries
    // would see none; of the other fields only their presence and the length of the text count.
    QJsonObject given;
    for (const auto &[name, text] : fields)
        given[name] = name == u"custom_emoji" ? QJsonValue(QJsonDocument::fromJson(text.toUtf8()).array()) : QJsonValue(text);
    return contradictionIn(given);
}

}
