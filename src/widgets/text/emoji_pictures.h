#pragma once

#include "inline_emoji.h"
#include "utils/clock.h"
#include "utils/emoji_debug_log.h"
#include "utils/worker.h"
#include "widgets/engine/engine_object.h"
#include "widgets/qt/shared_picture.h"

#include <QCache>
#include <QQuickImageProvider>

#include <memory>

// The picture of one emoji at one size. Until it has come, and where there is none, a font draws the emoji.
class EmojiPicture : public QObject
{
    Q_OBJECT

public:
    struct Key
    {
        QString address;                    // of the picture; empty = only the font has it
        QString text;
        int pixels = 0;                     // of the square that it fills
        QRgb color = 0;                     // the text's, for what takes it; 0 = nothing does
        bool isCustom = false;

        bool operator==(const Key &) const = default;
        friend size_t qHash(const Key &key, size_t seed) { return qHashMulti(seed, key.address, key.text, key.pixels, key.color); }
    };

    EmojiPicture(const Key &key, EmojiDebugLog &log);
    ~EmojiPicture() override;

    const Key &key() const { return m_key; }
    void load(QQmlEngine &engine);          // what is there or under way stays; a failure is tried again some time later
    void loadAgain(QQmlEngine &engine);     // what has failed, at once
    bool isExpected() const { return m_loading.isLoading(); }
    QQuickTextureFactory *texture() const { return m_texture.get(); }      // null while there is nothing to show
    void standIn(const QImage &drawn);      // until the picture is there
    static QImage drawn(const Key &key);    // by the font; on any thread
    static QStringList emojiFonts();        // the best first

signals:
    void arrived();                         // or it is known now that it won't

private slots:
    void take();

private:
    void show(const QImage &image);

    const Key m_key;
    EmojiDebugLog &m_log;
    SharedPicture m_loading;
    std::unique_ptr<QQuickTextureFactory> m_texture;
    bool m_isThere = false;
    std::optional<milliseconds> m_failedAt;
};

// The pictures of emoji: one for all texts that show the same.
class EmojiPictures : public QObject
{
    Q_OBJECT

public:
    explicit EmojiPictures(QObject *parent) : QObject(parent) {}

    // There is something to show at once. `color` is that of the text around it.
    std::shared_ptr<EmojiPicture> find(QQmlEngine &engine, const InlineEmoji &emoji, qreal pixelRatio, QColor color);
    // Where many come at once: it is empty until the caller has it loaded, or drawn on a worker. `isByFont`: there is only
    // the latter.
    std::shared_ptr<EmojiPicture> reserve(const InlineEmoji &emoji, qreal pixelRatio, bool isByFont = false);
    QCoro::Task<> draw(std::weak_ptr<EmojiPicture> reserved);
    void askAgain(QQmlEngine &engine);      // for all that are missing: there is a new connection
    void forget() { m_recent.clear(); }

    InlineEmojiRoom room;
    EmojiDebugLog log;

private:
    std::shared_ptr<EmojiPicture> take(const EmojiPicture::Key &key);

    QCache<EmojiPicture::Key, std::shared_ptr<EmojiPicture>> m_recent{32 << 20};        // bytes
    Worker m_artist;
};
