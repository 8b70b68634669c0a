#pragma once

#include "utils/clock.h"

#include <QQmlComponent>
#include <QQuickItem>

#include <optional>

// Burns pictures of items, each where its item lies. Whoever asks for it hides the item meanwhile.
class BurnEffect : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QQmlComponent *fire MEMBER m_fire)       // gets `source`, the item, and `duration`; says burnt()

public:
    using QQuickItem::QQuickItem;

    static milliseconds durationFor(qreal height);
    // Answers how long it burns, or nothing where it doesn't: in lite mode, where the desktop asks for less motion, or
    // without shaders.
    std::optional<milliseconds> disintegrate(QQuickItem &item);

private:
    QQmlComponent *m_fire = nullptr;
};
