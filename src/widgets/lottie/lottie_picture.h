#pragma once

#include "lottie_movies.h"

#include <QPointer>
#include <QQuickItem>
#include <QVariantAnimation>

// A moving picture from a Lottie file of this machine, fitted into the item. It rests while it can't be seen.
class LottiePicture : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString source MEMBER m_source WRITE setSource NOTIFY sourceChanged)         // a path; empty = none
    Q_PROPERTY(Playback playback MEMBER m_playback WRITE setPlayback NOTIFY playbackChanged)
    Q_PROPERTY(QColor tint MEMBER m_tint WRITE setTint NOTIFY tintChanged)  // of all of it; transparent = its own colours
    Q_PROPERTY(bool isShown READ isShown NOTIFY shownChanged)           // there is something to see; else put another picture there
    Q_PROPERTY(bool isBroken READ isBroken NOTIFY shownChanged)

public:
    enum Playback {
        Still,                              // on the first frame
        Once,                               // and then still on the last one
        Loop
    };
    Q_ENUM(Playback)

    explicit LottiePicture(QQuickItem *parent = nullptr);

    void setSource(const QString &source);
    void setPlayback(Playback playback);
    void setTint(const QColor &tint);
    bool isShown() const { return m_shown != nullptr; }
    bool isBroken() const { return m_movie && m_movie->isBroken(); }

signals:
    void sourceChanged();
    void playbackChanged();
    void tintChanged();
    void shownChanged();
    void finished();                        // played once

protected:
    void geometryChange(const QRectF &now, const QRectF &before) override;
    void itemChange(ItemChange change, const ItemChangeData &data) override;
    void updatePolish() override;
    QSGNode *updatePaintNode(QSGNode *old, UpdatePaintNodeData *) override;

private:
    void follow();                          // what the movie has now
    void begin();
    void showFrame();
    bool isSeen() const;
    void rest();                            // until it is seen again

    QString m_source;
    Playback m_playback = Still;
    QColor m_tint = Qt::transparent;
    std::shared_ptr<LottieMovie> m_movie;
    QVariantAnimation m_run;                // its value is the number of the frame
    bool m_hasBegun = false;
    int m_number = 0;
    bool m_wasBroken = false;
    LottieMovie::Frame m_shown;
    LottieMovie::Frame m_painted;           // held until the scene has another
    QMetaObject::Connection m_resting;
};
