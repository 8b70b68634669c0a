#pragma once

#include <QCoroTask>
#include <QString>

// The system's prompt for a fingerprint or a face. Here: a machine that has none.
class Biometrics
{
public:
    virtual ~Biometrics() = default;

    virtual QCoro::Task<bool> isAvailable() { co_return false; }
    virtual QCoro::Task<bool> authenticate(QString reason) { co_return false; }     // may throw
};

// For tests: answers as told.
class ScriptedBiometrics : public Biometrics
{
public:
    QCoro::Task<bool> isAvailable() override { co_return bool(available); }
    QCoro::Task<bool> authenticate(QString reason) override
    {
        reasons << reason;
        if (failing)
            throw std::runtime_error("no sensor");
        co_return bool(accepts);
    }

    bool available = true;
    bool accepts = true;
    bool failing = false;
    QStringList reasons;
};
