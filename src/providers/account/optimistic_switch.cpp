#include "optimistic_switch.h"

QCoro::Task<> OptimisticSwitch::flip(Turn account)
{
    const Turn life = m_life.current();
    const bool wanted = !m_ends.shown();
    if (!std::exchange(m_account, account).isCurrent())
        m_waiting = 0;
    if (m_waiting++ == 0)
        m_held = !wanted;
    const int change = ++m_sent;
    m_ends.show(wanted);

    bool answer = false;
    std::exception_ptr refusal;
    try {
        answer = co_await m_ends.send(wanted);
    } catch (const std::exception &) {
        refusal = std::current_exception();
    }
    if (life.isCurrent() && account.isCurrent()) {
        if (!refusal && change > m_taken) {
            m_taken = change;
            m_held = answer;
        }
        if (--m_waiting == 0)
            m_ends.show(m_held);
    }
    if (refusal)
        std::rethrow_exception(refusal);
}
