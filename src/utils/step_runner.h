#pragma once

#include "turns.h"
#include "waiting.h"

#include <optional>
#include <vector>

// One step of a longer course: a name for the log and an action, which may be one that waits.
struct Step
{
    template<typename Action>
    Step(const QString &name, Action action, std::optional<milliseconds> limit = {})
        : name(name), action(waiting(std::move(action))), limit(limit)
    {
    }

    QString name;
    std::function<QCoro::Task<>()> action;
    std::optional<milliseconds> limit;      // the step counts as failed after it, and is no longer waited for

private:
    template<typename Action>
    static std::function<QCoro::Task<>()> waiting(Action action)
    {
        if constexpr (std::is_void_v<std::invoke_result_t<Action>>) {
            return [action]() mutable {
                action();
                return done();
            };
        } else {
            return action;
        }
    }
};

// Runs steps of which none may keep the others from running: a failure is logged with the step's name, and the next
// step follows.
class StepRunner
{
public:
    using FailureLog = std::function<void(const QString &name, const QString &error)>;

    explicit StepRunner(FailureLog log) : m_log(std::move(log)) {}

    QCoro::Task<> run(std::vector<Step> steps) const { return runAll(std::move(steps), m_log, std::nullopt); }
    // For steps that need their owner: none follows once it is gone.
    QCoro::Task<> run(std::vector<Step> steps, Turn owner) const { return runAll(std::move(steps), m_log, owner); }
    // All of them begin at once, in their order.
    QCoro::Task<> runTogether(std::vector<Step> steps) const { return beginAll(std::move(steps), m_log); }
    QCoro::Task<> run(Step step) const { return runOne(std::move(step), m_log); }

private:
    static QCoro::Task<> runAll(std::vector<Step> steps, FailureLog log, std::optional<Turn> owner);
    static QCoro::Task<> beginAll(std::vector<Step> steps, FailureLog log);
    static QCoro::Task<> runOne(Step step, FailureLog log);

    FailureLog m_log;
};
