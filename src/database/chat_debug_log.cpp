/*
 * Puts each text, stamped to the tenth of a second, before a list of at most 50 and logs it.
 */
#include "chat_debug_log.h"

#include "utils/clock.h"

#include <QDebug>

void ChatDebugLog::add(const QString &text)
{
    constexpr int most = 50;
    const QTime now = Clock::current().now().time();
    m_lines.prepend(now.toString(QStringLiteral("HH:mm:ss.")) + QString::number(now.msec() / 100) + u' ' + text);
    if (m_lines.size() > most)
        m_lines.removeLast();
    qInfo().noquote() << "[ChatDbg]" << text;
}
