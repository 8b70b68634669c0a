#pragma once

#include "utils/timer.h"

#include <QQmlEngine>
#include <QRectF>

// One of the two choosers that belong to the composer. It floats above its button while the pointer is on either of them,
// or stands beside the conversation once the button was pressed.
class Chooser : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to an open chat")
    Q_PROPERTY(bool isFloating READ isFloating NOTIFY changed)
    Q_PROPERTY(bool isDocked READ isDocked NOTIFY changed)
    Q_PROPERTY(qreal width MEMBER m_width CONSTANT)

public:
    Chooser(qreal width, qreal leastHeight) : m_width(width), m_leastHeight(leastHeight) {}

    bool isFloating() const { return m_place == Floating; }
    bool isDocked() const { return m_place == Docked; }

    Q_INVOKABLE void setOnButton(bool isPointerOn);
    Q_INVOKABLE void setOnPanel(bool isPointerOn);          // the floating one
    Q_INVOKABLE void toggle();                              // beside the conversation
    Q_INVOKABLE void close() { setPlace(Nowhere); }
    // Where it floats, as both lie in the window.
    Q_INVOKABLE QRectF floatingRect(const QRectF &button, const QSizeF &window) const;

    std::function<bool()> isHeld = [] { return false; };    // by something that it has opened

signals:
    void changed();
    void docked();

private:
    enum Place { Nowhere, Floating, Docked };
    void setPlace(Place place);
    void follow(milliseconds patience);                     // the pointer: without it the panel goes after that time

    const qreal m_width;
    const qreal m_leastHeight;
    Place m_place = Nowhere;
    bool m_isOnButton = false;
    bool m_isOnPanel = false;
    Timer m_closing;
};

// At most one of them stands beside the conversation.
class Choosers : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to an open chat")
    Q_PROPERTY(Chooser *emoji READ emoji CONSTANT)
    Q_PROPERTY(Chooser *stickers READ stickers CONSTANT)

public:
    explicit Choosers(const std::function<bool()> &isHeld);

    Chooser *emoji() { return &m_emoji; }
    Chooser *stickers() { return &m_stickers; }

private:
    Chooser m_emoji{350, 300};
    Chooser m_stickers{360, 320};
};
