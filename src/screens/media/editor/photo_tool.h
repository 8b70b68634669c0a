#pragma once

#include "photo_view.h"

// What the pointer and the keyboard do to the photo. Places are those of the view.
class PhotoTool : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("one of several")
    Q_PROPERTY(PhotoView *view MEMBER m_view NOTIFY viewChanged)

public:
    using QObject::QObject;

    // False: it has nothing to do there, and the photo itself is moved.
    Q_INVOKABLE virtual bool press(QPointF place) = 0;
    Q_INVOKABLE virtual void move(QPointF place) = 0;
    Q_INVOKABLE virtual void release() = 0;
    Q_INVOKABLE virtual void hover(QPointF place) {}        // without a button
    Q_INVOKABLE virtual bool pressKey(int key, int modifiers) = 0;     // false: the key means nothing to it
    Q_INVOKABLE virtual void settle() {}                    // what is begun is to be complete
    Q_INVOKABLE virtual bool abandon() { return false; }    // what is begun; false: nothing is

signals:
    void viewChanged();

protected:
    PhotoEditing &editing() const { return *m_view->editing(); }
    static QPointF stepOf(int key, int modifiers);          // of an arrow key; Shift makes it fine
    static qreal lengthIn(const QTransform &way);           // of what was 1 long

    QPointer<PhotoView> m_view;
};
