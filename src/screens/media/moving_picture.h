#pragma once

#include "utils/timer.h"
#include "utils/turns.h"
#include "utils/worker.h"

#include <QImage>
#include <QQuickItem>

class AnimationReader;

// The frames of an animated picture, one after another, covering the item or whole within it. They are read beside the program's thread, one
// ahead; while the item can't be seen, none is.
class MovingPicture : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString url MEMBER m_url NOTIFY sourceChanged)               // of the service
    Q_PROPERTY(QString cacheKey MEMBER m_cacheKey NOTIFY sourceChanged)
    Q_PROPERTY(QString localPath MEMBER m_localPath NOTIFY sourceChanged)   // the same on this machine
    Q_PROPERTY(bool isWhole MEMBER m_isWhole NOTIFY sourceChanged)          // else what juts out of the item is cut off
    Q_PROPERTY(int frameNumber READ frameNumber NOTIFY frameChanged)        // how many have been shown

public:
    explicit MovingPicture(QQuickItem *parent = nullptr);

    int frameNumber() const { return m_number; }

signals:
    void sourceChanged();
    void frameChanged();

protected:
    void componentComplete() override;
    void geometryChange(const QRectF &now, const QRectF &before) override;
    QSGNode *updatePaintNode(QSGNode *old, UpdatePaintNodeData *) override;

private:
    QCoro::Task<> begin();
    QCoro::Task<> read();                   // the next frame
    void show();                            // it, when it is there and due
    bool mayMove() const;                   // it is seen, and somebody is there
    void rest();                            // until it is seen again

    QString m_url, m_cacheKey, m_localPath;
    bool m_isWhole = false;
    std::shared_ptr<Worker> m_worker;
    std::shared_ptr<AnimationReader> m_reader;
    QImage m_shown, m_next;
    std::chrono::milliseconds m_nextTime{0};
    bool m_isDue = false;
    bool m_isNew = false;                   // the shown frame isn't drawn yet
    int m_number = 0;
    Timer m_timer;
    Turns m_life;
    QMetaObject::Connection m_resting;
};
