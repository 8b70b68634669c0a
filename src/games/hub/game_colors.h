#pragma once

#include <QColor>
#include <QObject>
#include <QtQml/qqmlregistration.h>

// The colours of the games' marks, buttons and medals: the same in both themes.
class GameColors : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QColor green READ green CONSTANT)            // the user's move; dark enough for white words
    Q_PROPERTY(QColor amber READ amber CONSTANT)            // somebody else's
    Q_PROPERTY(QColor red READ red CONSTANT)                // the others wait for the user; an invitation

public:
    static QColor green() { return QColor(0xFF2E7D4F); }
    static QColor amber() { return QColor(0xFFE8A33D); }
    static QColor red() { return QColor(0xFFE0524A); }
    static QColor unknownPlayer() { return QColor(0xFF378ADD); }

    Q_INVOKABLE static QColor medal(int place) { return QColor(place == 1 ? 0xFFF2B705 : place == 2 ? 0xFFB0B7C3 : 0xFFD9904F); }
};
