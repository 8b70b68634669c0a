/*
 * Shows a custom emoji as a still picture or, where motion is allowed, through a child
 * LottiePicture or a moving picture, and shrinks to nothing once the status has expired. The
 * setters mostly store and ask for a polish; updatePolish() then settles the picture, the place
 * among the moving ones and the movie, in that order. The places answer through setMoving(), which
 * polishes again. What is painted here is the picture alone, and only while the movie isn't shown.
 */
#include "emoji_status_icon.h"

#include "theme/motion.h"
#include "widgets/lottie/lottie_picture.h"
#include "widgets/qt/scene.h"
#include "widgets/text/emoji_pictures.h"

#include <QQuickWindow>
#include <QSGImageNode>

using namespace std::chrono_literals;

EmojiStatusIcon::EmojiStatusIcon(QQuickItem *parent) : QQuickItem(parent)
{
    setFlag(ItemHasContents);
}

EmojiStatusIcon::~EmojiStatusIcon()
{
    leavePlace();
}

void EmojiStatusIcon::setStatus(const EmojiStatus &status)
{
    if (status == m_status)
        return;
    // The place is kept when the animation stays the same, for instance when only the time of
    // expiry differs.
    if (status.id != m_status.id || status.pictureUrl(true) != m_status.pictureUrl(true))
        leavePlace();
    m_status = status;
    followExpiry();
    polish();
    emit statusChanged();
}

void EmojiStatusIcon::setSide(qreal side)
{
    if (side == m_side)
        return;
    m_side = side;
    followExpiry();
    polish();
    emit sideChanged();
}

void EmojiStatusIcon::setYieldable(bool isYieldable)
{
    if (isYieldable == m_isYieldable)
        return;
    m_isYieldable = isYieldable;
    emit yieldableChanged();
}

void EmojiStatusIcon::setColor(const QColor &color)
{
    if (color == m_color)
        return;
    m_color = color;
    polish();
    emit colorChanged();
}

// The timer waits for a day at most and then looks again: with 30 hours left it fires after 24
// hours and half a second, then again after the remaining six. The margin lets it fire after the
// expiry rather than just before it.
void EmojiStatusIcon::followExpiry()
{
    m_expiry.stop();
    const bool isShown = !m_status.thumbUrl.isEmpty() && !m_status.isExpired();
    if (isShown && m_status.expiresAt) {
        constexpr milliseconds longest = 24h, margin = 500ms;
        const milliseconds left(Clock::current().now().msecsTo(*m_status.expiresAt));
        m_expiry.start(std::min(left, longest) + margin, [this] {
            followExpiry();
            polish();
        });
    }
    setImplicitSize(isShown ? m_side : 0, isShown ? m_side : 0);
    if (std::exchange(m_isShown, isShown) != isShown)
        emit shownChanged();
}

void EmojiStatusIcon::itemChange(ItemChange change, const ItemChangeData &data)
{
    // Without a window updatePolish() returns early and would never give the place back, so it is
    // done here. In a new window the polish claims one again.
    if (change == ItemSceneChange && !data.window)
        leavePlace();
    if (change == ItemDevicePixelRatioHasChanged || change == ItemSceneChange)
        polish();
    QQuickItem::itemChange(change, data);
}

// Whether motion is allowed at all. hasTurn() adds the place, which only Lottie animations need.
bool EmojiStatusIcon::mayMove() const
{
    return m_isShown && m_status.canMove() && m_status.mayBeFetched() && !m_theme->isLite() && !Motion::isStill();
}

void EmojiStatusIcon::updatePolish()
{
    QQmlEngine *engine = qmlEngine(this);
    if (!window() || !engine)
        return;
    // Must come before showPicture() and mayMove(), which use the theme unchecked.
    if (!m_theme) {
        m_theme = engineObject<Theme>(engine);
        connect(m_theme, &Theme::modeChanged, this, &QQuickItem::polish);
    }
    showPicture(*engine);
    if (!mayMove()) {
        leavePlace();
    } else if (!m_movies && m_status.isLottie()) {
        // m_movies doubles as the mark that a place has been claimed, so further polishes don't
        // claim a second one.
        m_movies = engineObject<LottieMovies>(engine);
        m_movies->places.claim(*this);
    }
    showMovie();
}

void EmojiStatusIcon::showPicture(QQmlEngine &engine)
{
    // The former picture is held to the end of the method, for the comparison and for the
    // disconnecting.
    const std::shared_ptr<EmojiPicture> before = std::exchange(m_picture, nullptr);
    if (m_isShown && !isDrawnByMovie()) {
        EmojiStatus shown = m_status;
        // A Lottie file can't be drawn as a picture, so its thumbnail is taken; others come in
        // their moving or still form.
        shown.thumbUrl = m_status.isLottie() ? m_status.thumbUrl : m_status.pictureUrl(mayMove());
        shown.needsRepainting &= m_color.isValid();
        const InlineEmoji emoji{.text = m_status.emoji, .custom = shown, .size = m_side};
        m_picture = engineObject<EmojiPictures>(&engine)->find(engine, emoji, window()->effectiveDevicePixelRatio(), m_color);
    }
    if (m_picture == before)
        return;
    // Otherwise the old picture, arriving late, would start a fade of the new one.
    if (before)
        disconnect(before.get(), nullptr, this, nullptr);
    // Only a picture that is still awaited fades in; one that has its texture is there at once.
    if (m_picture && !m_picture->texture())
        connect(m_picture.get(), &EmojiPicture::arrived, this, &EmojiStatusIcon::fadeIn);
    else if (m_picture)                     // the text in its place may still give way to it
        connect(m_picture.get(), &EmojiPicture::arrived, this, &QQuickItem::update);
    update();
}

void EmojiStatusIcon::fadeIn()
{
    auto *fading = new QVariantAnimation(this);
    connect(fading, &QVariantAnimation::valueChanged, this, [this](const QVariant &value) {
        m_visibility = value.toReal();
        update();
    });
    fading->setStartValue(0.0);
    fading->setEndValue(1.0);
    fading->setDuration(Motion::ms(120));
    fading->start(QAbstractAnimation::DeleteWhenStopped);
}

// One that has no still picture is drawn by its animation, which then stands still, or by its text when that is broken.
bool EmojiStatusIcon::isDrawnByMovie() const
{
    return isOnlyLottie() && !(m_movie && m_movie->isBroken());
}

// The movie is kept in two cases: it moves, or it stands still because there is no other picture
// to show. In any other case it is dropped.
void EmojiStatusIcon::showMovie()
{
    const bool moves = mayMove() && hasTurn();
    if (!moves && !(m_isShown && isOnlyLottie())) {
        if (LottiePicture *movie = std::exchange(m_movie, nullptr)) {
            // Hidden at once, as deleteLater() leaves it alive until the event loop runs again.
            movie->setVisible(false);
            movie->deleteLater();
            update();
        }
        return;
    }
    if (!m_movie) {
        m_movie = new LottiePicture(this);
        // An object made in C++ has no QML context of its own, and qmlEngine() would find no
        // engine for it.
        QQmlEngine::setContextForObject(m_movie, qmlContext(this));
        connect(m_movie, &LottiePicture::shownChanged, this, [this] {
            if (isOnlyLottie())
                polish();
            update();
        });
        connect(m_movie, &LottiePicture::missed, this, [this](const QString &reason) {
            qDebug().noquote() << "[EmojiStatus] tgs " + m_status.url + ": " + reason;
        });
    }
    m_movie->setSize({m_side, m_side});
    m_movie->setTint(m_status.needsRepainting && m_color.isValid() ? m_color : Qt::transparent);
    m_movie->setUrl(m_status.pictureUrl(true));
    m_movie->setPlayback(moves ? LottiePicture::Loop : LottiePicture::Still);
}

void EmojiStatusIcon::setMoving(bool isMoving)
{
    // Only noted here; the movie starts or stops in the next polish.
    m_hasPlace = isMoving;
    polish();
}

// May be called at any time and repeatedly: m_movies is emptied first, so each claim is released
// once.
void EmojiStatusIcon::leavePlace()
{
    m_hasPlace = false;
    if (LottieMovies *movies = std::exchange(m_movies, nullptr))
        movies->places.release(*this);
}

bool EmojiStatusIcon::isMoving() const
{
    return m_movie && m_movie->isShown() && mayMove() && hasTurn();
}

QSGNode *EmojiStatusIcon::updatePaintNode(QSGNode *old, UpdatePaintNodeData *)
{
    // The old node goes before m_painted changes, because it draws with a texture of the picture
    // that m_painted keeps alive.
    delete old;
    m_painted = m_movie && m_movie->isShown() ? nullptr : m_picture;
    QSGTexture *texture = m_painted ? scene::textureOf(m_painted->texture(), *this) : nullptr;
    if (!texture)
        return nullptr;
    QSGImageNode *image = window()->createImageNode();
    image->setTexture(texture);
    image->setRect({0, 0, m_side, m_side});
    image->setFiltering(QSGTexture::Linear);
    auto *fading = new QSGOpacityNode;
    fading->setOpacity(m_visibility);
    fading->appendChildNode(image);
    return fading;
}
