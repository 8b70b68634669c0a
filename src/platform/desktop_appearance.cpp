#include "desktop_appearance.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QGuiApplication>
#include <QPalette>

namespace {
constexpr int answerLimitMs = 150;      // the first frame waits for the answer
const QString service = QStringLiteral("org.freedesktop.portal.Desktop");
const QString path = QStringLiteral("/org/freedesktop/portal/desktop");
const QString interface = QStringLiteral("org.freedesktop.portal.Settings");
const QString group = QStringLiteral("org.freedesktop.appearance");
const QString key = QStringLiteral("color-scheme");
}

DesktopAppearance::DesktopAppearance()
{
    // Asked at once and read when the theme is first needed: the portal answers while the program starts.
    QDBusConnection bus = QDBusConnection::sessionBus();
    if (!bus.isConnected())
        return;
    bus.connect(service, path, interface, QStringLiteral("SettingChanged"), this,
                SLOT(onSettingChanged(QString, QString, QDBusVariant)));
    QDBusMessage question = QDBusMessage::createMethodCall(service, path, interface, QStringLiteral("Read"));
    question << group << key;
    m_question = bus.asyncCall(question, answerLimitMs);
}

bool DesktopAppearance::isDark()
{
    readAnswer();
    if (m_prefersDark)
        return *m_prefersDark;
    const QPalette palette = QGuiApplication::palette();
    return palette.color(QPalette::Window).lightness() < palette.color(QPalette::WindowText).lightness();
}

void DesktopAppearance::onSettingChanged(const QString &changedGroup, const QString &changedKey, const QDBusVariant &value)
{
    if (changedGroup != group || changedKey != key)
        return;
    m_question.reset();
    take(value.variant());
    emit changed();
}

void DesktopAppearance::readAnswer()
{
    if (!m_question)
        return;
    m_question->waitForFinished();
    const QDBusMessage answer = m_question->reply();
    m_question.reset();
    if (answer.type() == QDBusMessage::ReplyMessage && !answer.arguments().isEmpty())
        take(answer.arguments().constFirst());
}

void DesktopAppearance::take(const QVariant &colorScheme)
{
    QVariant value = colorScheme;
    while (value.canConvert<QDBusVariant>())
        value = value.value<QDBusVariant>().variant();
    switch (value.toUInt()) {
    case 1: m_prefersDark = true; break;
    case 2: m_prefersDark = false; break;
    default: m_prefersDark.reset();         // no preference
    }
}
