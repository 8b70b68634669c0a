#pragma once

#include <QColor>
#include <QQmlEngine>
#include <QVariant>

// The photo editor's own look. It is dark in both themes, so that nothing outshines the photo.
class EditorTheme : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QColor background MEMBER background CONSTANT)
    Q_PROPERTY(QColor surface MEMBER surface CONSTANT)
    Q_PROPERTY(QColor content MEMBER content CONSTANT)                  // text and icons on both
    Q_PROPERTY(QColor primary MEMBER primary CONSTANT)
    Q_PROPERTY(QColor onPrimary MEMBER onPrimary CONSTANT)
    Q_PROPERTY(QColor track MEMBER track CONSTANT)                      // of a slider, where it isn't used
    Q_PROPERTY(QColor veil MEMBER veil CONSTANT)                        // around what is held
    Q_PROPERTY(QVariantList penColors MEMBER penColors CONSTANT)

    const QColor background{0x0E, 0x0E, 0x12};
    const QColor surface{0x1C, 0x1C, 0x1E};
    const QColor content{Qt::white};
    const QColor primary{0x32, 0xD7, 0x4B};
    const QColor onPrimary{0x1A, 0x1A, 0x1E};
    const QColor track{255, 255, 255, 51};
    const QColor veil{0x32, 0xD7, 0x4B, 36};
    const QVariantList penColors{
        QColor(0xFFFFFF), QColor(Qt::black), QColor(0x8E8E93), QColor(0xFF3B30), QColor(0xFF9500), QColor(0xFFCC00), QColor(0x32D74B),
        QColor(0x64D2FF), QColor(0x0A84FF), QColor(0x5E5CE6), QColor(0xBF5AF2), QColor(0xFF2D55), QColor(0xA2845E)};
};
