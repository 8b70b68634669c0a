#include "desktop_appearance.h"

#include <QDBusConnection>
#include <QDBusMessage>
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
    ask(m_colorScheme, answerLimitMs);
    ask(m_animations, answerLimitMs);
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
        setting->value = unwrapped(value.variant());
        emit changed();
    }
}

void DesktopAppearance::ask(Setting &setting, int answerLimitMs)
{
    QDBusMessage question = QDBusMessage::createMethodCall(service, path, interface, QStringLiteral("Read"));
    question << setting.group << setting.key;
    setting.question = QDBusConnection::sessionBus().asyncCall(question, answerLimitMs);
}

const QVariant &DesktopAppearance::answerTo(Setting &setting)
{
    if (setting.question) {
        setting.question->waitForFinished();
        const QDBusMessage answer = setting.question->reply();
        setting.question.reset();
        if (answer.type() == QDBusMessage::ReplyMessage && !answer.arguments().isEmpty())
            setting.value = unwrapped(answer.arguments().constFirst());
    }
    return setting.value;
}
