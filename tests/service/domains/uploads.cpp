/*
 * Turns uploaded bytes or an already stored file into attachment records and messages, and reads
 * the attachments back out of a chat. The constructor ties four routes to the private handlers.
 * Both sending handlers first look in the journal for the call's cause, then check the right to
 * write, and hand a filled draft to m_world.messages. Listing and counting work from the chat's
 * messages on each call, so no totals have to be kept up to date.
 */
#include "uploads.h"

#include "media_facts.h"
#include "messages.h"
#include "service/samples/sound.h"
#include "service/world/records.h"

namespace standin {

namespace {

// The part before the slash decides: "image/png" gives "image", while "application/pdf" and an
// empty type give "file".
QString kindOf(const QString &mimeType)
{
    const QString family = mimeType.section('/', 0, 0);
    return QStringList{"image", "video", "audio"}.contains(family) ? family : "file";
}

// "media" covers two types and "audio" takes in voice messages too. Any other word stands for
// itself, so an unknown one simply matches nothing.
QStringList typesOf(const QString &kind)
{
    return kind == u"media" ? QStringList{"image", "video"} : kind == u"audio" ? QStringList{"audio", "voice"} : QStringList{kind};
}

}

Uploads::Uploads(World &world)
    : m_world(world)
{
    world.router.add("POST", "/chats/{chat}/media", [this](const Call &call) { return send(call); });
    world.router.add("POST", "/messages/honeycomb", [this](const Call &call) { return sendRound(call); });
    world.router.add("GET", "/chats/{chat}/attachments", [this](const Call &call) { return list(call); });
    world.router.add("GET", "/chats/{chat}/attachments/counts", [this](const Call &call) { return counts(call); });
}

QJsonObject Uploads::attachment(const File &file, const QString &kind) const
{
    // A given kind wins over the MIME type; that is how a recording becomes "voice" and not
    // "audio".
    const QString type = kind.isEmpty() ? kindOf(file.content.type) : kind;
    QJsonObject record{{"id", m_world.newId()}, {"type", type}, {"path", file.path}, {"size", file.data().size()},
                       {"filename", file.content.name}, {"mime_type", file.content.type}};
    if (type == u"image")
        record["thumbnail"] = file.path;
    const MediaFacts media = mediaFacts(file.data());
    if (media.width > 0) {
        record["width"] = media.width;
        record["height"] = media.height;
    }
    if (media.seconds > 0)
        record["duration"] = media.seconds;
    // Comes after the media facts on purpose: where there is a waveform, its duration replaces the
    // one set above.
    if (const SoundFacts facts = soundFacts(file.data()); !facts.waveform.isEmpty()) {
        record["duration"] = facts.seconds;
        record["waveform"] = facts.waveform;
    }
    return record;
}

Answer Uploads::send(const Call &call)
{
    // A repeated call gets the message of the first one. This has to come before the rest, or a
    // repeat would take space and add the file a second time.
    if (const Event *done = m_world.journal.byKey(call.cause()))
        return done->payload["message"].toObject();
    const Chat &chat = m_world.chatOf(call);
    m_world.messages->checkMayWrite(chat, call.me);
    const Form form(call.request);
    const bool isVoice = form.fields["is_voice"] == u"true" || form.fields["is_voice"] == u"1";
    if (isVoice && chat.isPersonal() && !m_world.user(chat.companion(call.me)).takesVoice)
        throw Refusal(422, "Собеседник не принимает голосовые сообщения", {{"code", "voice_not_allowed"}});

    // A missing or unreadable field reads as 0, which means that the bytes come with the form.
    const Id stored = form.fields["stored_file_id"].toLongLong();
    const File *file = stored > 0 ? m_world.files->byId(stored) : nullptr;
    if (stored > 0 && !file)
        throw Refusal(404, "File not found");
    const bool isNew = !file;
    if (isNew) {
        const Upload &upload = form.file("file");
        // Space is taken before the file is added, so if this throws, no file is left behind.
        m_world.files->take(chat.payer(call.me), upload.data.size());
        file = &m_world.files->add(upload);
    }

    QJsonObject attached = attachment(*file, isVoice ? "voice" : form.fields["type"]);
    // Sizes named in the form replace the measured ones; a missing, unreadable or zero value
    // leaves those alone.
    for (const QString side : {"width", "height"}) {
        if (form.fields[side].toInt() > 0)
            attached[side] = form.fields[side].toInt();
    }
    Draft draft{chat.id, call.cause(), form.fields["text"], attached["type"].toString()};
    draft.replyTo = form.fields["reply_to_id"].toLongLong();
    draft.mediaGroupId = form.fields["media_group_id"];
    draft.attachments = {attached};
    // Only new bytes count: a message with a file that was stored before carries 0.
    draft.storage = isNew ? file->data().size() : 0;
    // Anything but a JSON array reads as an empty one, and then the key is left out.
    const QJsonArray emoji = QJsonDocument::fromJson(form.fields["custom_emoji"].toUtf8()).array();
    if (!emoji.isEmpty())
        draft.meta["custom_emoji"] = emoji;
    return m_world.messages->write(draft).payload["message"].toObject();
}

Answer Uploads::sendRound(const Call &call)
{
    if (const Event *done = m_world.journal.byKey(call.cause()))
        return done->payload["message"].toObject();
    const Form form(call.request);
    // The chat is named in the form and not in the path, so the form is read before the right to
    // write is checked.
    const Chat &chat = m_world.chat(form.fields["chat_id"].toLongLong());
    m_world.messages->checkMayWrite(chat, call.me);
    const Upload &video = form.file("video"), &thumbnail = form.file("thumbnail");
    m_world.files->take(chat.payer(call.me), video.data.size());
    Draft draft{chat.id, call.cause(), {}, "honeycomb"};
    draft.storage = video.data.size();
    draft.honeycomb = {{"id", m_world.newId()}, {"video_url", m_world.files->add({video.name, "video/mp4", video.data}, "rounds").path},
        {"thumbnail_url", m_world.files->add(thumbnail, "rounds").path},
        {"duration", form.fields["duration"].toInt()}, {"file_size", video.data.size()}, {"width", 480}, {"height", 480}};
    return m_world.messages->write(draft).payload["message"].toObject();
}

QJsonArray Uploads::list(const Call &call) const
{
    const Chat &chat = m_world.chatOf(call);
    const Member &member = *chat.member(call.me);
    const QStringList types = typesOf(call.query("kind"));
    const Id before = call.query("before_id").toLongLong();
    const int limit = call.query("limit").isEmpty() ? 60 : call.query("limit").toInt();
    QJsonArray found;
    // Walks from new to old. With before_id 50 and messages 48, 50 and 52, lower_bound finds 50
    // and the reverse iterator starts at 48, so the given message itself is left out.
    auto it = std::make_reverse_iterator(before > 0 ? chat.messages.lower_bound(before) : chat.messages.end());
    for (; it != chat.messages.rend() && found.size() < limit; ++it) {
        const QJsonArray &attachments = it->second.attachments;
        // The limit counts messages, not attachments: one with three pictures is one row, and
        // hidden ones use up nothing.
        if (member.sees(it->second) && std::any_of(attachments.begin(), attachments.end(), [&](const QJsonValue &a) {
                return types.contains(a["type"].toString());
            }))
            found << messageRecord(m_world, it->second, call.me);
    }
    return found;
}

QJsonObject Uploads::counts(const Call &call) const
{
    const Chat &chat = m_world.chatOf(call);
    QHash<QString, int> counts;
    for (const auto &[id, message] : chat.messages) {
        if (!chat.member(call.me)->sees(message))
            continue;
        // Counts attachments, unlike the list: a message with two images and a video adds 3 to
        // "media".
        for (const QJsonValue attached : message.attachments)
            ++counts[attached["type"].toString()];
    }
    QJsonObject record{{"media", counts["image"] + counts["video"]}};
    // A type that never came up reads as 0 from the hash, so the record has all its keys even for
    // an empty chat.
    for (const QString type : {"image", "video", "audio", "voice", "file"})
        record[type] = counts[type];
    return {{"counts", record}};
}

}
