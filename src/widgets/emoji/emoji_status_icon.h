#pragma once

#include "models/custom_emoji.h"
#include "theme/theme.h"
#include "utils/timer.h"
#include "widgets/lottie/moving_places.h"

#include <QQuickItem>

class EmojiPicture;
class LottieMovies;
class LottiePicture;

// A custom emoji: beside a name, in a text, in a choice of them. It goes by itself when its time has run out.
class EmojiStatusIcon : public QQuickItem, private MovingPlaces::View
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(EmojiStatus status READ status WRITE setStatus NOTIFY statusChanged)
    Q_PROPERTY(qint64 packId READ packId NOTIFY statusChanged)          // 0 = none
    Q_PROPERTY(bool isShown READ isShown NOTIFY shownChanged)           // else it takes no room
    Q_PROPERTY(qreal size READ side WRITE setSide NOTIFY sideChanged)
    Q_PROPERTY(bool yieldable READ isYieldable WRITE setYieldable NOTIFY yieldableChanged)      // rather than others it stands still
    Q_PROPERTY(QColor color READ color WRITE setColor NOTIFY colorChanged)      // of the text, for those that take it

public:
    explicit EmojiStatusIcon(QQuickItem *parent = nullptr);
    ~EmojiStatusIcon() override;

    const EmojiStatus &status() const { return m_status; }
    void setStatus(const EmojiStatus &status);
    qint64 packId() const { return m_status.packId; }
    bool isShown() const { return m_isShown; }
    qreal side() const { return m_side; }
    void setSide(qreal side);
    bool isYieldable() const override { return m_isYieldable; }
    void setYieldable(bool isYieldable);
    QColor color() const { return m_color; }
    void setColor(const QColor &color);
    bool isMoving() const;                              // its animation is on the screen

signals:
    void statusChanged();
    void shownChanged();
    void sideChanged();
    void yieldableChanged();
    void colorChanged();

protected:
    void itemChange(ItemChange change, const ItemChangeData &data) override;
    void updatePolish() override;
    QSGNode *updatePaintNode(QSGNode *old, UpdatePaintNodeData *) override;

private:
    void followExpiry();
    bool mayMove() const;
    bool hasTurn() const { return m_hasPlace || !m_status.isLottie(); }
    bool isOnlyLottie() const { return m_status.isLottie() && m_status.thumbUrl == m_status.url && m_status.mayBeFetched(); }
    bool isDrawnByMovie() const;
    void showPicture(QQmlEngine &engine);
    void showMovie();
    void setMoving(bool isMoving) override;             // a place to move was given or taken
    void leavePlace();
    void fadeIn();

    EmojiStatus m_status;
    bool m_isShown = false;
    qreal m_side = 18;
    bool m_isYieldable = false;
    QColor m_color;
    Timer m_expiry;

    Theme *m_theme = nullptr;
    LottieMovies *m_movies = nullptr;                   // while this has, or waits for, a place among them
    bool m_hasPlace = false;
    LottiePicture *m_movie = nullptr;
    std::shared_ptr<EmojiPicture> m_picture;
    std::shared_ptr<EmojiPicture> m_painted;            // held until the scene has another
    qreal m_visibility = 1;                             // of the picture
};
