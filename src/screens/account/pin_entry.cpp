/*
 * Collects four digits from key presses and hands them to the subclass's complete() as soon as the
 * fourth arrives. While that runs the pad is busy and takes no keys; a subclass empties it for
 * another try with restart(). start() is called from componentComplete(), once the security
 * provider has been looked up.
 */
#include "pin_entry.h"

#include "providers/account/security_provider.h"
#include "providers/session_providers.h"
#include "widgets/engine/engine_object.h"

void PinEntry::componentComplete()
{
    m_security = &engineObject<SessionProviders>(qmlEngine(this))->security;
    start();
}

bool PinEntry::press(int key, const QString &text, bool isRepeated)
{
    const bool isDigit = text.size() == 1 && text.front() >= u'0' && text.front() <= u'9';
    if (!isDigit && key != Qt::Key_Backspace)
        return false;
    // Held or early keys are swallowed, not passed on: true still means the key belongs to the
    // pad.
    if (isRepeated || m_isBusy)
        return true;
    if (!isDigit) {
        if (!m_digits.isEmpty()) {
            m_digits.chop(1);
            setError(keepsErrorOnErasing() ? m_error : QString());
        }
        return true;
    }
    if (isHeldBack() || m_digits.size() >= length)
        return true;
    m_digits += text;
    setError({});
    if (m_digits.size() == length)
        finish();
    return true;
}

QCoro::Task<> PinEntry::finish()
{
    const Turn pad = m_life.current();
    m_isBusy = true;
    co_await complete(m_digits);
    if (pad.isCurrent())
        m_isBusy = false;
}

void PinEntry::restart(const QString &error)
{
    m_digits.clear();
    setError(error);
}

void PinEntry::setError(const QString &error)
{
    m_error = error;
    emit changed();
}
