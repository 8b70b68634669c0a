#pragma once

#include <initializer_list>
#include <memory>

#include <seccomp.h>

// What a confined process may still ask of the system: to compute, with threads, and to read and write what is open already.
// It opens no file and no connection, starts nothing, and touches no other process. Whatever else it tries is unknown there,
// and the library that has tried it goes on without.
class SystemCalls
{
public:
    SystemCalls();

    void allow(std::initializer_list<int> calls);       // as SCMP_SYS gives them
    void allow(int call, auto... conditions)
    {
        m_isComplete = m_isComplete && seccomp_rule_add(m_rules.get(), SCMP_ACT_ALLOW, call, sizeof...(conditions), conditions...) == 0;
    }

    bool allowNoOther();                                // from now on, for all threads; false where the system can't see to that

private:
    const std::unique_ptr<void, decltype(&seccomp_release)> m_rules;
    bool m_isComplete;
};
