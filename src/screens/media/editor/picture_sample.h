#pragma once

#include <QImage>
#include <QQuickItem>

// A small picture that C++ has made, over all of the item.
class PictureSample : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QImage picture MEMBER m_picture WRITE setPicture NOTIFY pictureChanged)

public:
    explicit PictureSample(QQuickItem *parent = nullptr) : QQuickItem(parent) { setFlag(ItemHasContents); }

    void setPicture(const QImage &picture);

signals:
    void pictureChanged();

protected:
    QSGNode *updatePaintNode(QSGNode *old, UpdatePaintNodeData *) override;

private:
    QImage m_picture;
    bool m_isNew = false;                       // not yet drawn
};
