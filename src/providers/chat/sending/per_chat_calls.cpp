#include "per_chat_calls.h"

#include <QDebug>

namespace {

constexpr int mostAtOnce = 2;

}

void PerChatCalls::request(qint64 chatId)
{
    if (m_running.size() < mostAtOnce && !m_running.contains(chatId)) {
        run(chatId);
    } else if (!m_isWaiting.contains(chatId)) {
        m_isWaiting.insert(chatId);
        m_waiting.append(chatId);
    }
}

void PerChatCalls::forget()
{
    m_account.next();
    m_running.clear();
    m_waiting.clear();
    m_isWaiting.clear();
}

QCoro::Task<> PerChatCalls::run(qint64 chatId)
{
    const Turn account = m_account.current();
    m_running.insert(chatId);
    try {
        co_await m_call(chatId);
    } catch (const std::exception &error) {
        qInfo() << "[ChatProvider]" << m_name << "failed for chat" << chatId << error.what();
    }
    if (!account.isCurrent())
        co_return;
    m_running.remove(chatId);
    const auto next = std::find_if(m_waiting.begin(), m_waiting.end(), [this](qint64 id) { return !m_running.contains(id); });
    if (next == m_waiting.end())
        co_return;
    const qint64 nextId = *next;
    m_waiting.erase(next);
    m_isWaiting.remove(nextId);
    run(nextId);
}
