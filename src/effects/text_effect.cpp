#include "text_effect.h"

#include "theme/motion.h"

#include <QEasingCurve>

#include <cmath>
#include <numbers>

using std::numbers::pi;

namespace {

const QEasingCurve &easeOut()
{
    static const QEasingCurve curve = Motion::easeOut();
    return curve;
}

const QEasingCurve &easeInOut()
{
    static const QEasingCurve curve = Motion::bezier({0.42, 0}, {0.58, 1});
    return curve;
}

const QEasingCurve &easeOutCubic()
{
    static const QEasingCurve curve = Motion::bezier({0.215, 0.61}, {0.355, 1});
    return curve;
}

const QEasingCurve &easeOutBack()
{
    static const QEasingCurve curve = Motion::bezier({0.175, 0.885}, {0.32, 1.275});
    return curve;
}

// How far something has come that runs from the beginning until `end`.
qreal way(const QEasingCurve &curve, qreal time, qreal end)
{
    return time < end ? curve.valueForProgress(time / end) : 1;
}

struct Pose
{
    qreal x = 0;
    qreal y = 0;
    qreal xScale = 1;
    qreal yScale = 1;
    qreal rotation = 0;                     // clockwise
    qreal turn = 0;                         // about the vertical axis, as seen from near

    static Pose scaled(qreal scale) { return {.xScale = scale, .yScale = scale}; }
};

qreal slamScale(qreal time)
{
    if (time < 0.4)
        return 2.4 - 1.46 * easeOut().valueForProgress(time / 0.4);
    return time < 0.55 ? 0.94 + 0.06 * (time - 0.4) / 0.15 : 1;
}

Pose poseAt(KoltaTextEffect effect, qreal time)
{
    const auto wave = [time](qreal halfTurns) { return std::sin(halfTurns * pi * time); };
    switch (effect) {
    case KoltaTextEffect::Slam: return Pose::scaled(slamScale(time));
    case KoltaTextEffect::Gentle: return Pose::scaled(0.4 + 0.6 * way(easeOutBack(), time, 0.5));
    case KoltaTextEffect::Shake: return {.x = 4 * wave(8)};
    case KoltaTextEffect::Bounce: {
        const qreal height = time < 0.6 ? std::sin(pi * time / 0.6) : 0;
        return {.y = -14 * height, .xScale = 1 + 0.06 * height, .yScale = 1 + 0.06 * height};
    }
    case KoltaTextEffect::Loud: return {.x = 3 * wave(16) * wave(1), .xScale = 1 + 0.32 * wave(1), .yScale = 1 + 0.32 * wave(1)};
    case KoltaTextEffect::Pulse: return Pose::scaled(1 + 0.08 * wave(2));
    case KoltaTextEffect::Sway: return {.rotation = 0.06 * wave(2)};
    case KoltaTextEffect::Jelly: return {.xScale = 1 + 0.12 * wave(2), .yScale = 1 - 0.12 * wave(2)};
    case KoltaTextEffect::Float: return {.y = 4 * wave(2)};
    case KoltaTextEffect::Spin: return {.rotation = 2 * pi * way(easeOutCubic(), time, 0.55)};
    case KoltaTextEffect::Flip: return {.turn = 2 * pi * way(easeInOut(), time, 0.6)};
    case KoltaTextEffect::Drop: return {.y = -26 * (1 - way(QEasingCurve::OutBounce, time, 0.5))};
    case KoltaTextEffect::Quake: return {.x = 3.5 * wave(14), .y = 2.5 * std::cos(11 * pi * time)};
    case KoltaTextEffect::Orbit: return {.x = 3 * std::cos(2 * pi * time), .y = 3 * wave(2)};
    case KoltaTextEffect::Rainbow:
    case KoltaTextEffect::Gold: break;
    }
    return {};
}

// Flat again: Qt draws nothing that stands out of the window's plane.
QMatrix4x4 turned(qreal angle)
{
    constexpr qreal nearness = 0.0015;
    QMatrix4x4 matrix;
    matrix(0, 0) = std::cos(angle);
    matrix(3, 0) = -nearness * std::sin(angle);
    return matrix;
}

} // namespace

const QStringList &koltaEffectNames()
{
    static const QStringList names{
        "slam", "gentle", "shake", "bounce", "loud", "pulse", "sway", "jelly",
        "rainbow", "float", "spin", "flip", "drop", "quake", "gold", "orbit"
    };
    return names;
}

std::optional<KoltaTextEffect> koltaEffectFromId(const QString &name)
{
    const qsizetype index = koltaEffectNames().indexOf(name);
    return index < 0 ? std::nullopt : std::optional(KoltaTextEffect(index));
}

std::chrono::milliseconds durationOf(KoltaTextEffect effect)
{
    static constexpr int durations[]{1500, 1550, 1400, 1800, 1250, 2000, 2300, 1600, 3600, 4200, 1900, 2100, 1700, 1300, 2800, 2600};
    return std::chrono::milliseconds(durations[int(effect)]);
}

QMatrix4x4 applyKoltaEffect(KoltaTextEffect effect, QSizeF size, qreal time)
{
    const Pose pose = poseAt(effect, time);
    QMatrix4x4 matrix;
    matrix.translate(pose.x + size.width() / 2, pose.y + size.height() / 2);
    matrix.rotate(pose.rotation * 180 / pi, 0, 0, 1);
    matrix *= turned(pose.turn);
    matrix.scale(pose.xScale, pose.yScale);
    matrix.translate(-size.width() / 2, -size.height() / 2);
    return matrix;
}

TextEffect::TextEffect(QObject *parent) : QObject(parent)
{
    m_run.setStartValue(0.0);
    m_run.setEndValue(1.0);
    connect(&m_run, &QVariantAnimation::valueChanged, this, [this](const QVariant &time) {
        if (m_run.state() != QAbstractAnimation::Running)
            return;                                         // it is being set up
        m_time = time.toReal();
        emit moved();
    });
    connect(&m_run, &QVariantAnimation::stateChanged, this, &TextEffect::restChanged);
}

TextEffect::TextEffect(KoltaTextEffect effect) : TextEffect()
{
    m_effect = effect;
}

QString TextEffect::name() const
{
    return m_effect ? koltaEffectNames()[int(*m_effect)] : QString();
}

void TextEffect::setName(const QString &name)
{
    const auto effect = koltaEffectFromId(name);
    if (effect == m_effect)
        return;
    m_effect = effect;
    emit nameChanged();
    run(m_isEndless ? -1 : 0);
}

void TextEffect::setEndless(bool isEndless)
{
    if (isEndless == m_isEndless)
        return;
    m_isEndless = isEndless;
    emit endlessChanged();
    run(isEndless ? -1 : 0);
}

void TextEffect::play()
{
    m_hasPlayed = true;
    run(3);
}

void TextEffect::run(int times)
{
    m_run.stop();
    const int duration = m_effect && times != 0 && !Motion::isStill() ? Motion::ms(int(durationOf(*m_effect).count())) : 0;
    m_time = duration > 0 ? 0 : 1;
    if (duration > 0) {
        m_run.setDuration(duration);
        m_run.setLoopCount(times);
        m_run.start();
    }
    emit moved();
    emit restChanged();
}

bool TextEffect::isAtRest() const
{
    if (!m_effect)
        return true;
    static constexpr KoltaTextEffect lasting[]{KoltaTextEffect::Rainbow, KoltaTextEffect::Gold, KoltaTextEffect::Quake, KoltaTextEffect::Orbit};
    return m_run.state() != QAbstractAnimation::Running && std::find(std::begin(lasting), std::end(lasting), *m_effect) == std::end(lasting);
}

QMatrix4x4 TextEffect::matrix(qreal width, qreal height, qreal time) const
{
    return m_effect ? applyKoltaEffect(*m_effect, {width, height}, time) : QMatrix4x4();
}
