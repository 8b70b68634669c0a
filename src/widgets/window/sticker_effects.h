#pragma once

#include "utils/timer.h"
#include "widgets/engine/engine_object.h"

#include <QRectF>

class Theme;

// The animations of premium stickers, one at a time, over everything in the window. A window without an EffectLayer shows
// none.
class StickerEffects : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QString address READ address NOTIFY changed)         // of the one that plays; empty = none does

public:
    explicit StickerEffects(const Theme &theme) : m_theme(theme) {}
    static StickerEffects *create(QQmlEngine *engine, QJSEngine *) { return engineObject<StickerEffects>(engine); }

    static bool canPlay(const QString &address);

    // From where the sticker lies in the window; without a place in its middle.
    Q_INVOKABLE void play(const QString &address, const QRectF &sticker = {});
    Q_INVOKABLE void playByItself(const QString &address);          // nobody has asked for it: not where little shall move
    Q_INVOKABLE void stop();
    Q_INVOKABLE void noteBegin() { m_patience.stop(); }             // it moves

    // A square in a window of that size.
    static QRectF placeIn(const QSizeF &window, const QRectF &sticker);
    Q_INVOKABLE QRectF placeIn(const QSizeF &window) const { return placeIn(window, m_sticker); }

    QString address() const { return m_address; }

signals:
    void changed();

private:
    const Theme &m_theme;
    QString m_address;
    QRectF m_sticker;
    Timer m_patience;
};
