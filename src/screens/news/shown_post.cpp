/*
 * Turns a news post into what its bubble shows. The text is stripped and shortened once, in of();
 * media, reactions and time are worked out from the kept post whenever they are read.
 */
#include "shown_post.h"

#include "models/addressed_file.h"
#include "providers/news/post_content.h"
#include "texts/interface_text.h"
#include "utils/clock.h"
#include "utils/graphemes.h"
#include "utils/time_text.h"

using namespace Qt::StringLiterals;

qreal PostMedium::ratio() const
{
    // A missing size compares as less than 1, so it gives 0 just as a zero size does, and is never
    // dereferenced.
    return media.width >= 1 && media.height >= 1 ? qreal(*media.width) / *media.height : 0;
}

MediaTile PostMedium::whole() const
{
    const QString type = isVideo() ? u"video"_s : u"image"_s;
    return {.file = {.id = addressedFileId, .type = type, .path = media.url, .mimeType = media.mimeType, .thumbnail = media.thumbnailUrl}};
}

ShownPost ShownPost::of(const NewsPost &post)
{
    constexpr qsizetype mostLetters = 20'000;               // that are laid out: more would take more memory than everything else
    QString text = stripHtml(post.text);
    if (text.size() > mostLetters)
        text = text.left(graphemes::startAt(text, mostLetters)) + u'…';
    return {post.id, text, post};
}

QString ShownPost::formatTime(const QDateTime &time, const QDateTime &now)
{
    const QDate day = time.toLocalTime().date();
    if (day == now.toLocalTime().date())
        return time_text::hourAndMinute(time);
    // The months are one string parted by spaces, and sections count from 0: March, month 3, is
    // section 2.
    const QString month = fixedText<"monthsOfDates">().section(u' ', day.month() - 1, day.month() - 1);
    return u"%1 %2 %3"_s.arg(day.day()).arg(month, time_text::hourAndMinute(time));
}

QString ShownPost::time() const
{
    return post.publishedAt ? formatTime(*post.publishedAt, Clock::current().now()) : QString();
}

QVariantList ShownPost::media() const
{
    const QList<NewsMedia> all = shownMedia(post);
    QVariantList shown;
    for (const NewsMedia &medium : all) {
        // A film takes its thumbnail even when there is none, since its url is no still. A picture
        // takes one only among several; a lone picture is shown from its url.
        const bool isSmall = medium.isVideo() || (all.size() > 1 && !medium.thumbnailUrl.isEmpty());
        shown.append(QVariant::fromValue(PostMedium{medium, isSmall ? medium.thumbnailUrl : medium.url}));
    }
    return shown;
}

QVariantList ShownPost::reactions() const
{
    QVariantList chips;
    for (const PostReaction &reaction : post.reactions)
        chips.append(QVariantMap{{u"emoji"_s, reaction.emoji}, {u"count"_s, reaction.count}, {u"reacted"_s, reaction.reacted}});
    return chips;
}
