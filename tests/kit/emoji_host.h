#pragma once

#include "config/api_config.h"
#include "service/domains/files.h"
#include "service/service.h"
#include "services/media/app_cache_manager.h"
#include "utils/emoji.h"

#include <QBuffer>
#include <QFont>
#include <QImage>
#include <QPainter>
#include <QTemporaryDir>

// The public host of emoji pictures, here the service's as well, and a media cache that fetches from it. It has the emoji of one
// text; the emoji font draws them in the size of the real pictures. The whole process asks it from now on.
class EmojiHost
{
public:
    explicit EmojiHost(const QString &emojis)
    {
        ApiConfig config = ApiConfig::current();
        config.emojiImageUrl = config.stickerUrl = service.start();
        ApiConfig::setCurrent(config);
        offer(emojis);
    }

    void offer(const QString &emojis)
    {
        for (const QString &emoji : splitEmojiSequences(emojis)) {
            QBuffer file;
            draw(emoji).save(&file, "PNG");
            const QString path = appleEmojiUrl(emoji).mid(service.origin().size());
            service.with([&](standin::World &world) { world.files->put(path, file.data(), "image/png"); });
        }
    }
    int requests() const { return int(service.requests("GET", "/npm/**").size()); }

    standin::Service service;
    QTemporaryDir home;
    Folders folders = Folders::below(home.path(), home.path() + "/cache");
    AppCacheManager cache{(folders.prepare(), folders)};

private:
    static QImage draw(QString emoji)
    {
        QImage image(64, 64, QImage::Format_ARGB32_Premultiplied);
        image.fill(Qt::transparent);
        QFont font("Noto Color Emoji");
        font.setPixelSize(68);
        QPainter painter(&image);
        painter.setFont(font);
        painter.drawText(image.rect(), Qt::AlignCenter | Qt::TextDontClip, emoji.remove(QChar(0xFE0F)));
        return image;
    }
};
