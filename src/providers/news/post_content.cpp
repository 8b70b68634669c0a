#include "post_content.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

QString stripHtml(QString html)
{
    static const QRegularExpression lineBreak(u"<br\\s*/?>"_s), tag(u"<[^>]*>"_s);
    html.replace(lineBreak, u"\n"_s).remove(tag);
    html.replace("&amp;"_L1, "&"_L1).replace("&lt;"_L1, "<"_L1).replace("&gt;"_L1, ">"_L1);
    return html.replace("&quot;"_L1, "\""_L1).replace("&#39;"_L1, "'"_L1).trimmed();
}

QList<NewsMedia> shownMedia(const NewsPost &post)
{
    if (!post.media.isEmpty() || post.imageUrl.isEmpty())
        return post.media;
    return {NewsMedia{.url = post.imageUrl}};
}
