#pragma once

#include "motion_style.h"

// The shared movements. Durations that one screen alone has pass through ms(), so that all follow one speed.
class Motion : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(qreal slowness READ slowness WRITE setSlowness NOTIFY slownessChanged)
    Q_PROPERTY(MotionStyle menuStyle READ menuStyle NOTIFY slownessChanged)
    Q_PROPERTY(MotionStyle pointerMenuStyle READ pointerMenuStyle NOTIFY slownessChanged)
    Q_PROPERTY(MotionStyle liftedMenuStyle READ liftedMenuStyle NOTIFY slownessChanged)
    Q_PROPERTY(MotionStyle sheetStyle READ sheetStyle NOTIFY slownessChanged)
    Q_PROPERTY(MotionStyle pageStyle READ pageStyle NOTIFY slownessChanged)
    Q_PROPERTY(MotionStyle toastStyle READ toastStyle NOTIFY slownessChanged)
    Q_PROPERTY(MotionStyle glideStyle READ glideStyle NOTIFY slownessChanged)
    Q_PROPERTY(MotionStyle zoomStyle READ zoomStyle NOTIFY slownessChanged)
    Q_PROPERTY(MotionStyle viewerStyle READ viewerStyle NOTIFY slownessChanged)
    Q_PROPERTY(MotionStyle galleryStyle READ galleryStyle NOTIFY slownessChanged)
    Q_PROPERTY(MotionStyle popoverStyle READ popoverStyle NOTIFY slownessChanged)
    Q_PROPERTY(MotionStyle focusMenuStyle READ focusMenuStyle NOTIFY slownessChanged)
    Q_PROPERTY(QEasingCurve easeOut READ easeOut CONSTANT)
    Q_PROPERTY(QEasingCurve spring READ spring CONSTANT)

public:
    static constexpr int themeChange = 200;

    Motion();
    ~Motion() override;

    static MotionStyle menuStyle();
    static MotionStyle pointerMenuStyle();          // gone at once
    static MotionStyle liftedMenuStyle();           // there at once
    static MotionStyle sheetStyle();
    static MotionStyle pageStyle();
    static MotionStyle toastStyle();
    static MotionStyle glideStyle();                // how a conversation makes room for a new message
    static MotionStyle zoomStyle();
    static MotionStyle popoverStyle();              // below what was clicked
    static MotionStyle focusMenuStyle();            // with everything behind it out of focus
    static MotionStyle viewerStyle();               // of a picture that fills the window
    static MotionStyle galleryStyle();              // of the pictures of a whole chat
    static QEasingCurve easeOut();
    static QEasingCurve spring();                   // over 700 ms; goes a little too far first
    static QEasingCurve bezier(QPointF first, QPointF second);

    Q_INVOKABLE static int ms(int duration);
    // 1 as designed, 0 without any movement. For the whole process; what QML has bound to a duration follows.
    static qreal slowness();
    static void setSlowness(qreal factor);
    // The desktop asks for as little movement as possible. For the whole process.
    static bool isStill();
    static void setStill(bool isStill);

signals:
    void slownessChanged();
};
