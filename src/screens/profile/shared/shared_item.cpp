#include "shared_item.h"

#include "texts/interface_text.h"
#include "utils/file_name.h"
#include "utils/size_text.h"

using namespace Qt::StringLiterals;

QString SharedItem::pictureUrl() const
{
    if (!file.thumbnail.isEmpty())
        return file.thumbnailUrl();
    return file.isVideo() || file.isSticker() || file.path.isEmpty() ? QString() : file.fullUrl();
}

QString SharedItem::pictureKey() const
{
    return file.thumbnail.isEmpty() ? file.cacheKey() : file.thumbnailCacheKey();
}

QString SharedItem::fileName() const
{
    return safeFileName(file.filename, fixedText<"unnamedSharedFile">());
}

QString SharedItem::fileIcon() const
{
    static const std::pair<QStringList, QString> icons[] = {
        {{u"pdf"_s}, u"picture_as_pdf"_s},
        {{u"doc"_s, u"docx"_s}, u"description"_s},
        {{u"xls"_s, u"xlsx"_s}, u"table_chart"_s},
        {{u"ppt"_s, u"pptx"_s}, u"slideshow"_s},
        {{u"zip"_s, u"rar"_s, u"7z"_s}, u"folder_zip"_s},
        {{u"mp3"_s, u"wav"_s, u"aac"_s, u"m4a"_s}, u"audio_file"_s},
    };
    const QString format = fileFormat(file.filename);
    for (const auto &[formats, icon] : icons) {
        if (formats.contains(format))
            return icon;
    }
    return u"insert_drive_file"_s;
}

QString SharedItem::fileSize() const
{
    return file.size ? size_text::upToMegabytes(*file.size) : QString();
}

QString SharedItem::soundName() const
{
    if (file.filename.isEmpty())
        return fixedText<"unnamedSharedSound">();
    const qsizetype dot = file.filename.lastIndexOf(u'.');
    QString name = dot > 0 ? file.filename.left(dot) : file.filename;
    return name.replace(u'_', u' ').replace(u'-', u' ').trimmed();
}

QString SharedItem::soundFacts() const
{
    QStringList facts;
    if (file.duration.value_or(0) > 0)
        facts.append(length());
    if (file.size.value_or(0) > 0)
        facts.append(size_text::roundedFromKilobytes(*file.size));
    return facts.join(u"  ·  "_s);
}
