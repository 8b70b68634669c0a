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
    Q_PROPERTY(QString url MEMBER m_url WRITE setUrl NOTIFY urlChanged)                     // or an address of the service
    Q_PROPERTY(int patience MEMBER m_patience NOTIFY urlChanged)         // ms that may pass until its file is there
    Q_PROPERTY(Playback playback MEMBER m_playback WRITE setPlayback NOTIFY playbackChanged)
    Q_PROPERTY(bool isAskedFor MEMBER m_isAskedFor NOTIFY playbackChanged)  // it moves even where the desktop asks for stillness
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
    void setUrl(const QString &url);
    void setPlayback(Playback playback);
    void setTint(const QColor &tint);
    Q_INVOKABLE void askAgain();            // for the file of an address that gave none
    bool isShown() const { return m_shown != nullptr; }
    bool isBroken() const { return m_isMissing || (m_movie && m_movie->isBroken()); }

signals:
    void sourceChanged();
    void urlChanged();
    void missed(const QString &reason);     // the address gave no file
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
    void clear();
    QCoro::Task<> fetch();
    void follow();                          // what the movie has now
    void begin();
    void showFrame();
    bool isSeen() const;
    bool mayMove() const;
    void rest();                            // until it is seen again

    QString m_source;
    QString m_url;
    QString m_path;                         // of what is shown
    int m_patience = 10'000;
    bool m_isFetching = false;
    bool m_isMissing = false;
    Turns m_fetches;
    Playback m_playback = Still;
    bool m_isAskedFor = false;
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
