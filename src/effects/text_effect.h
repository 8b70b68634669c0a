#pragma once

#include <QMatrix4x4>
#include <QObject>
#include <QSizeF>
#include <QVariantAnimation>
#include <QtQml/qqmlregistration.h>

// The ways in which a text can move. A message carries the name of its own: "slam" and so on.
enum class KoltaTextEffect { Slam, Gentle, Shake, Bounce, Loud, Pulse, Sway, Jelly, Rainbow, Float, Spin, Flip, Drop, Quake, Gold, Orbit };

const QStringList &koltaEffectNames();                          // in their order
std::optional<KoltaTextEffect> koltaEffectFromId(const QString &name);
std::chrono::milliseconds durationOf(KoltaTextEffect effect);   // of one run

// For QML
class TextEffects : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QStringList names READ names CONSTANT)

public:
    QStringList names() const { return koltaEffectNames(); }
};

// Where a text of that size is at a moment of a run, 0 to 1.
QMatrix4x4 applyKoltaEffect(KoltaTextEffect effect, QSizeF size, qreal time);

// An effect at work. A message plays its own three times; afterwards, and where nothing may move, the text stays as it is
// at the end of a run.
class TextEffect : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString name READ name WRITE setName NOTIFY nameChanged)             // "" = none
    Q_PROPERTY(bool isEndless MEMBER m_isEndless WRITE setEndless NOTIFY endlessChanged)    // it plays on and on
    Q_PROPERTY(qreal time READ time NOTIFY moved)
    Q_PROPERTY(bool isRainbow READ isRainbow NOTIFY nameChanged)                    // these two colour the text
    Q_PROPERTY(bool isGold READ isGold NOTIFY nameChanged)
    Q_PROPERTY(bool isAtRest READ isAtRest NOTIFY restChanged)                      // the text looks like any other

public:
    explicit TextEffect(QObject *parent = nullptr);
    explicit TextEffect(KoltaTextEffect effect);

    QString name() const;
    void setName(const QString &name);
    std::optional<KoltaTextEffect> effect() const { return m_effect; }
    void setEndless(bool isEndless);
    void play();                                            // three times
    bool hasPlayed() const { return m_hasPlayed; }          // or is at it
    qreal time() const { return m_time; }
    bool isRainbow() const { return m_effect == KoltaTextEffect::Rainbow; }
    bool isGold() const { return m_effect == KoltaTextEffect::Gold; }
    bool isAtRest() const;
    Q_INVOKABLE QMatrix4x4 matrix(qreal width, qreal height, qreal time) const;     // of a text of that size

signals:
    void nameChanged();
    void endlessChanged();
    void moved();
    void restChanged();

private:
    void run(int times);

    std::optional<KoltaTextEffect> m_effect;
    bool m_isEndless = false;
    bool m_hasPlayed = false;
    qreal m_time = 1;
    QVariantAnimation m_run;
};
