#pragma once

// The service that hears of crashes. No desktop has one.
class CrashReporter
{
public:
    virtual ~CrashReporter() = default;

    virtual bool isThere() const { return false; }
    virtual void crashForTest() {}
};

// For tests: counts instead.
class ScriptedCrashReporter : public CrashReporter
{
public:
    bool isThere() const override { return true; }
    void crashForTest() override { ++crashes; }

    int crashes = 0;
};
