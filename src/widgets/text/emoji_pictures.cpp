#include "emoji_pictures.h"

#include "utils/emoji.h"
#include "widgets/pictures/fitted.h"
#include "widgets/pictures/tint.h"

#include <QQmlEngine>
#include <QUrl>

namespace {

constexpr qreal s_emojiFontScale = 1.27;                // Qt draws this font so much smaller than others of its size
constexpr milliseconds s_retryAfter = std::chrono::seconds(30);

EmojiPicture::Key keyOf(const InlineEmoji &emoji, int pixels, QRgb color)
{
    if (emoji.custom) {
        const EmojiStatus &custom = *emoji.custom;
        return {custom.mayBeFetched() ? custom.thumbUrl : QString(), custom.emoji, pixels, custom.needsRepainting ? color : 0, true};
    }
    const QString &text = emoji.drawn.isEmpty() ? emoji.text : emoji.drawn;
    if (!isEmoji(text))                     // nothing to ask the picture service for
        return {{}, text, pixels, color};
    // Among the older characters are signs, such as stars and notes, that have no picture: they are letters of the text.
    return {appleEmojiUrl(text), text, pixels, text.front().isSurrogate() ? 0 : color};
}

// Fonts put their emoji at different heights; what is drawn of this one comes to the middle of its square.
QImage centred(const QImage &drawn)
{
    const auto isEmpty = [&drawn](int y) {
        const auto *line = reinterpret_cast<const QRgb *>(drawn.constScanLine(y));
        return std::all_of(line, line + drawn.width(), [](QRgb pixel) { return qAlpha(pixel) == 0; });
    };
    int top = 0, bottom = drawn.height();
    while (top < bottom && isEmpty(top))
        ++top;
    while (top < bottom && isEmpty(bottom - 1))
        --bottom;
    const int side = drawn.width();
    return drawn.copy(0, (top + bottom - side) / 2, side, side);
}

} // namespace

EmojiPicture::EmojiPicture(const Key &key, EmojiDebugLog &log) : m_key(key), m_log(log) {}

EmojiPicture::~EmojiPicture()
{
    m_loading.clear(*this);
}

void EmojiPicture::load(QQmlEngine &engine)
{
    const bool hasJustFailed = m_failedAt && Clock::current().elapsed() - *m_failedAt < s_retryAfter;
    if (m_isThere || isExpected() || m_key.address.isEmpty() || hasJustFailed)
        return;
    const QUrl source(QStringLiteral("image://media/") + QString::fromUtf8(QUrl::toPercentEncoding(m_key.address)) + QStringLiteral("///emoji"));
    m_loading.load(engine, source, {m_key.pixels, m_key.pixels});
    if (isExpected())
        m_loading.onLoaded(*this, SLOT(take()));
    else
        take();
}

void EmojiPicture::loadAgain(QQmlEngine &engine)
{
    if (m_failedAt.has_value()) {
        m_failedAt.reset();
        load(engine);
    }
}

void EmojiPicture::take()
{
    const QImage picture = m_loading.image();
    m_loading.clear(*this);
    m_isThere = !picture.isNull();
    m_log.logLoad(m_key.text, m_key.address, m_isThere);
    if (m_isThere) {
        QImage image = fitted(picture, {m_key.pixels, m_key.pixels});
        if (m_key.isCustom && m_key.color != 0)
            tint(image, m_key.color);
        show(image);
    } else {
        m_failedAt = Clock::current().elapsed();
        if (m_key.isCustom)
            show(drawn(m_key));
    }
    emit arrived();
}

void EmojiPicture::standIn(const QImage &drawn)
{
    if (m_texture)
        return;
    show(drawn);
    emit arrived();
}

void EmojiPicture::show(const QImage &image)
{
    m_texture.reset(QQuickTextureFactory::textureFactoryForImage(image));
}

QImage EmojiPicture::drawn(const Key &key)
{
    const bool isPicture = key.isCustom || isEmoji(key.text);
    QImage image(key.pixels, isPicture ? 2 * key.pixels : key.pixels, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QFont font;
    qreal size = key.pixels * (key.isCustom ? 0.8 : 0.7);
    if (isPicture) {
        font.setFamilies(emojiFonts() + QStringList{font.family()});
        size *= s_emojiFontScale;
    }
    font.setPixelSize(std::max(1, qRound(size)));
    QPainter painter(&image);
    painter.setFont(font);
    if (key.color != 0)
        painter.setPen(QColor::fromRgba(key.color));        // the font's emoji keep their own colours
    QString text = key.text;
    text.remove(QChar(0xFE0F));             // the font has keycaps without it
    painter.drawText(image.rect(), Qt::AlignCenter | Qt::TextDontClip, text);
    painter.end();
    return isPicture ? centred(image) : image;
}

QStringList EmojiPicture::emojiFonts()
{
    return {QStringLiteral("Apple Color Emoji"), QStringLiteral("Noto Color Emoji"), QStringLiteral("Segoe UI Emoji")};
}

std::shared_ptr<EmojiPicture> EmojiPictures::find(QQmlEngine &engine, const InlineEmoji &emoji, qreal pixelRatio, QColor color)
{
    const EmojiPicture::Key key = keyOf(emoji, std::max(1, qRound(emoji.size * pixelRatio)), color.rgba());
    const std::shared_ptr<EmojiPicture> picture = take(key);
    if ((!key.isCustom || key.address.isEmpty()) && !picture->texture())
        picture->standIn(EmojiPicture::drawn(key));
    picture->load(engine);
    return picture;
}

std::shared_ptr<EmojiPicture> EmojiPictures::reserve(const InlineEmoji &emoji, qreal pixelRatio, bool isByFont)
{
    EmojiPicture::Key key = keyOf(emoji, std::max(1, qRound(emoji.size * pixelRatio)), 0);
    if (isByFont)
        key.address.clear();
    return take(key);
}

QCoro::Task<> EmojiPictures::draw(std::weak_ptr<EmojiPicture> reserved)
{
    auto drawing = m_artist.run([key = reserved.lock()->key()] { return EmojiPicture::drawn(key); });
    const QImage drawn = co_await drawing;
    if (const auto picture = reserved.lock())
        picture->standIn(drawn);
}

void EmojiPictures::askAgain(QQmlEngine &engine)
{
    for (const EmojiPicture::Key &key : m_recent.keys()) {
        const std::shared_ptr<EmojiPicture> &picture = *m_recent.object(key);
        if (picture.use_count() > 1)        // somebody shows it; the others are asked for when they are wanted
            picture->loadAgain(engine);
    }
}

std::shared_ptr<EmojiPicture> EmojiPictures::take(const EmojiPicture::Key &key)
{
    if (const auto *known = m_recent.object(key))
        return *known;
    const auto picture = std::make_shared<EmojiPicture>(key, log);
    constexpr qsizetype itself = 1000;
    m_recent.insert(key, new std::shared_ptr<EmojiPicture>(picture), itself + 4 * qsizetype(key.pixels) * key.pixels);
    return picture;
}
