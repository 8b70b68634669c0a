#pragma once

#include "utils/turns.h"

#include <QCoroTask>
#include <QString>

// A check that a person starts from the diagnostic log, and that reports there alone. One run at a time.
class SelfTest
{
public:
    static constexpr qint64 testChatId = 29;            // where the writing tests leave their messages

    explicit SelfTest(const QString &name, const QString &busy = QStringLiteral("already running, ignoring"))
        : m_name(name), m_busy(busy) {}
    virtual ~SelfTest() = default;

    QCoro::Task<> run();                                // never fails

protected:
    virtual QString obstacle() const = 0;               // why it can't run now; null = it can
    virtual QCoro::Task<> runUnsafe() = 0;

    void log(const QString &text, bool isError = false) const;      // under the test's name

private:
    QString m_name;
    QString m_busy;
    Turns m_life;
    bool m_isRunning = false;
};
