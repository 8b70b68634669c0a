#pragma once

#include <QQmlEngine>

// The Material icons by name.
class IconFont : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    // The character that draws the icon; empty, with a warning, for a name that the set does not have.
    Q_INVOKABLE static QString glyph(const QString &name);
    // Of those that menus have: it is filled, and a menu draws only its edge.
    Q_INVOKABLE static bool isFilled(const QString &name);
};
