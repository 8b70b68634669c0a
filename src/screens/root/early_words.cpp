#include "early_words.h"

void EarlyWords::begin(Heir heir, const QString &text)
{
    settle();
    m_heir = std::move(heir);
    m_text = text;
    emit begun();
}

QString EarlyWords::take()
{
    if (!std::exchange(m_heir, nullptr))
        return {};
    emit ending();
    return std::exchange(m_text, QString());
}

bool EarlyWords::settle()
{
    const Heir heir = m_heir;
    const QString words = take();
    if (!words.isEmpty())
        heir(words);
    return !words.isEmpty();
}
