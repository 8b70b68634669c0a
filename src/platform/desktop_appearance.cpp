#include "desktop_appearance.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QGuiApplication>
#include <QPalette>

namespace {
const QString service = QStringLiteral("org.freedesktop.portal.Desktop");
const QString path = QStringLiteral("/org/freedesktop/portal/desktop");
const QString interface = QStringLiteral("org.freedesktop.portal.Settings");

QVariant unwrapped(QVariant value)
{
    while (value.canConvert<QDBusVariant>())
        value = value.value<QDBusVariant>().variant();
    return value;
}
}

DesktopAppearance::DesktopAppearance(int answerLimitMs)
{
    // Asked at once and read when they are first needed: the portal answers while the program starts.
    QDBusConnection bus = QDBusConnection::sessionBus();
    if (!bus.isConnected())
        return;
    qRegisterMetaType<QDBusVariant>();      // Qt does so at the first message, and until then refuses the slot
    bus.connect(service, path, interface, QStringLiteral("SettingChanged"), this,
                SLOT(onSettingChanged(QString, QString, QDBusVariant)));
    for (Setting *setting : {&m_colorScheme, &m_animations})
        setting->question = ask(*setting, answerLimitMs);
}

bool DesktopAppearance::isDark()
{
    constexpr uint dark = 1, light = 2;
    const uint wanted = answerTo(m_colorScheme).toUInt();
    if (wanted == dark || wanted == light)
        return wanted == dark;
    const QPalette palette = QGuiApplication::palette();
    return palette.color(QPalette::Window).lightness() < palette.color(QPalette::WindowText).lightness();
}

bool DesktopAppearance::prefersStillness()
{
    const QVariant &areEnabled = answerTo(m_animations);
    return areEnabled.isValid() && !areEnabled.toBool();
}

void DesktopAppearance::onSettingChanged(const QString &group, const QString &key, const QDBusVariant &value)
{
    for (Setting *setting : {&m_colorScheme, &m_animations}) {
        if (setting->group != group || setting->key != key)
            continue;
        setting->question.reset();
        take(*setting, value.variant());
    }
}

void DesktopAppearance::take(Setting &setting, const QVariant &value)
{
    setting.value = unwrapped(value);
    emit changed();
}

QDBusPendingCall DesktopAppearance::ask(const Setting &setting, int answerLimitMs)
{
    QDBusMessage question = QDBusMessage::createMethodCall(service, path, interface, QStringLiteral("Read"));
    question << setting.group << setting.key;
    return QDBusConnection::sessionBus().asyncCall(question, answerLimitMs);
}

const QVariant &DesktopAppearance::answerTo(Setting &setting)
{
    if (!setting.question)
        return setting.value;
    setting.question->waitForFinished();
    const QDBusPendingCall question = *std::exchange(setting.question, std::nullopt);
    if (!question.isError()) {
        setting.value = unwrapped(question.reply().arguments().value(0));
    } else if (question.error().type() == QDBusError::NoReply) {
        // Right after signing in, the portal itself may only be starting. Nobody waits for it any more.
        auto *answer = new QDBusPendingCallWatcher(ask(setting, 60'000), this);
        connect(answer, &QDBusPendingCallWatcher::finished, this, [this, answer, &setting] {
            answer->deleteLater();
            if (!answer->isError())
                take(setting, answer->reply().arguments().value(0));
        });
    }
    return setting.value;
}
