/*
 * Turns a chat's last message into what one row of the list shows: words, runs with custom emoji,
 * a picture or icon, a short time and a status sign. The runs are built upon the plain preview, so
 * both tell the same content and differ only in the small sticker, the emoji and the closed gaps.
 * The functions keep no state between calls, but the short time depends on the current clock.
 */
#include "last_message.h"

#include "l10n/texts.h"
#include "models/attachment_sign.h"
#include "screens/chat/bubble/call_record.h"
#include "screens/chat/bubble/official_text.h"
#include "screens/chat/bubble/system_line.h"
#include "utils/clock.h"
#include "utils/custom_emoji_text.h"
#include "utils/time_text.h"

#include <QRegularExpression>

#include <array>

using namespace Qt::StringLiterals;

namespace {

bool isRoundVideo(const Message &message)
{
    return message.honeycomb || message.type == "honeycomb"_L1;
}

QString contentOf(const Message &message, const Chat *chat, std::optional<qint64> myUserId, const Texts &texts)
{
    // The first that applies wins: the words of the message, then a call, a round video, the first
    // attachment, and last the bare type. A photo with a caption is therefore told by its caption.
    const QString text = previewWords(message, isFromOfficial(message, chat));
    if (!text.isEmpty())
        return text;
    if (CallRecord::isIn(message))
        return CallRecord::of(message, myUserId).text;
    if (isRoundVideo(message))
        return texts.get<"videoMessage">();
    const Language language = texts.isRussian() ? Language::Russian : Language::English;
    return message.attachments.isEmpty() ? attachment_sign::nameOfType(message.type, language)
                                         : attachment_sign::name(message.attachments.first(), language);
}

QString mediaIcon(const Message &message)
{
    if (isRoundVideo(message))
        return u"play_circle_outline"_s;
    if (!message.attachments.isEmpty())
        return attachment_sign::icon(message.attachments.first());
    // A message with text and no attachment gets no icon, as its words suffice.
    return message.text.isEmpty() ? attachment_sign::iconOfType(message.type) : QString();
}

// The sticker itself, small, in front of its name. Films need a still picture for that.
TextRuns smallSticker(const Message &message)
{
    const QString sticker = message.stickerUrl();
    // A message that isn't a sticker but has text gets no picture, even when it carries a
    // sticker's address.
    if (sticker.isEmpty() || (!message.isSticker() && !message.text.isEmpty()))
        return {};
    const QString ending = sticker.section(u'.', -1).toLower();
    const bool isStill = ending != "tgs"_L1 && ending != "webm"_L1;
    EmojiStatus picture{.id = -std::abs(message.id), .fileType = isStill ? u"webp"_s : ending, .url = sticker, .thumbUrl = sticker};
    // The sticker's own address serves as the thumbnail until a sticker attachment brings a real
    // one; with several, the last one counts.
    for (const Attachment &file : message.attachments) {
        if (file.isSticker() && !file.thumbnail.isEmpty())
            picture.thumbUrl = file.thumbnailUrl();
    }
    // A webm film that found no still picture is left out, and the row shows the words alone.
    if (picture.thumbUrl.endsWith(".webm"_L1, Qt::CaseInsensitive))
        return {};
    TextRun run;
    run.customEmoji = picture;
    return {run, TextRun{{.text = u" "_s}}};
}

// A row has two lines: the gap between two paragraphs takes none of them.
QString withoutGaps(QString text)
{
    // A break and all white space after it become one break: "a\n\n  b" turns into "a\nb". A break
    // directly before a word doesn't match and stays.
    static const QRegularExpression gap(u"\\n\\s+"_s);
    return text.replace(gap, u"\n"_s);
}

// As the members are called now: a message keeps the name that it came with.
QString authorName(const Message &message, const Chat &group)
{
    const auto author = std::find_if(group.members.begin(), group.members.end(),
                                     [&](const User &member) { return member.id == message.userId; });
    // Someone who isn't among the members, or has no name there, keeps the name in the message.
    // This reads message.user without a check, so the caller must have made sure that it is set.
    return author == group.members.end() || author->name.isEmpty() ? message.user->name : author->name;
}

bool hasThumbnail(const Attachment &attachment)
{
    return (attachment.isImage() || attachment.isVideo()) && !attachment.isSticker() && !attachment.isGif();
}

} // namespace

QString lastMessagePreview(const Message *message, const Chat *chat, std::optional<qint64> myUserId, const Texts &texts)
{
    if (!message)
        return {};
    // System messages never get an author in front, in groups either.
    if (message->isSystem())
        return message->text.isEmpty() ? systemLine(*message, texts) : message->text;
    const QString content = contentOf(*message, chat, myUserId, texts);
    if (chat && chat->isGroup() && message->user && !message->user->name.isEmpty())
        return authorName(*message, *chat) + ": "_L1 + content;
    return content;
}

TextRuns lastMessageRuns(const Message *message, const Chat *chat, std::optional<qint64> myUserId, const Texts &texts)
{
    const QString preview = lastMessagePreview(message, chat, myUserId, texts);
    // The offsets of the emoji count from the start of the message's text, so they hold only when
    // the preview is the beginning of that text. With "Ann: " in front each would be 5 characters
    // off, and none is used.
    const CustomEmojiEntities emoji = message && !message->isSystem() && message->text.startsWith(preview)
        ? customEmojiEntities(message->meta)
        : CustomEmojiEntities();
    TextRuns runs = message && !message->isSystem() ? smallSticker(*message) : TextRuns();
    // Gaps are closed piece by piece, after the cut. Closing them in the whole preview first would
    // shift the offsets of the emoji behind them.
    forEachCustomEmoji(
        preview, emoji, [&](qsizetype start, qsizetype length) { runs += plainRuns(withoutGaps(preview.mid(start, length))); },
        [&](const CustomEmojiEntity &entity) {
            runs.append({{.text = preview.mid(entity.offset, entity.length)}});
            runs.last().customEmoji = entity.emoji;
        });
    return runs;
}

MediaMark mediaMark(const Message *message)
{
    if (!message)
        return {};
    const auto &files = message->attachments;
    // The search stops at the first photo or video. If that has no thumbnail, a photo with a path
    // shows its full picture, while a video falls back to the icon; later files aren't tried.
    const auto file = message->isSystem() ? files.end() : std::find_if(files.begin(), files.end(), hasThumbnail);
    if (file != files.end() && !file->thumbnail.isEmpty())
        return {{}, file->thumbnailUrl(), file->thumbnailCacheKey(), file->isVideo()};
    if (file != files.end() && file->isImage() && !file->path.isEmpty())
        return {{}, file->fullUrl(), file->cacheKey(), false};
    return {mediaIcon(*message), {}, {}, false};
}

QString shortTime(const QDateTime &time, const Texts &texts)
{
    // Whole spans of 24 hours, not calendar days: a message from 23:00 read at 01:00 gives 0 and
    // shows its hour, one 30 hours old gives 1.
    const qint64 days = time.msecsTo(Clock::current().now()) / std::chrono::milliseconds(std::chrono::hours(24)).count();
    const QDateTime local = time.toLocalTime();
    if (days == 0)
        return time_text::hourAndMinute(local);
    if (days == 1)
        return texts.get<"yesterday">();
    // From 7 days on a weekday would no longer tell which week is meant.
    if (days > 6)
        return local.toString(u"d.MM");
    const std::array weekdays = {&Texts::get<"weekdayMon">, &Texts::get<"weekdayTue">, &Texts::get<"weekdayWed">, &Texts::get<"weekdayThu">,
                                 &Texts::get<"weekdayFri">, &Texts::get<"weekdaySat">, &Texts::get<"weekdaySun">};
    // Qt counts Monday as 1 and Sunday as 7, so Wednesday, 3, takes item 2.
    return (texts.*weekdays.at(size_t(local.date().dayOfWeek() - 1)))();
}

MessageStatus shownStatus(MessageStatus status, const Chat &chat)
{
    // The caps rest on the order of the enum's values: in a group, read comes out as sent, and a
    // lower status passes unchanged.
    if (chat.isGroup())
        return std::min(status, MessageStatus::sent);
    const bool isStranger = !chat.contactStatus.isEmpty() && chat.contactStatus != "accepted"_L1;
    return isStranger ? std::min(status, MessageStatus::delivered) : status;
}

QString statusIcon(MessageStatus shownStatus)
{
    switch (shownStatus) {
    case MessageStatus::sending:
        return u"schedule"_s;
    case MessageStatus::failed:
        return u"error_outline"_s;
    case MessageStatus::sent:
        return u"done"_s;
    case MessageStatus::delivered:
    case MessageStatus::read:
        return u"done_all"_s;
    }
    return {};
}
