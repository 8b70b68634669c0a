#include "step_runner.h"

#include "errors.h"

QCoro::Task<> StepRunner::runAll(std::vector<Step> steps, FailureLog log, std::optional<Turn> owner)
{
    for (const Step &step : steps) {
        if (owner && !owner->isCurrent())
            co_return;
        co_await runOne(step, log);
    }
}

QCoro::Task<> StepRunner::beginAll(std::vector<Step> steps, FailureLog log)
{
    std::vector<QCoro::Task<>> begun;
    for (const Step &step : steps)
        begun.push_back(runOne(step, log));
    for (QCoro::Task<> &one : begun)
        co_await one;
}

QCoro::Task<> StepRunner::runOne(Step step, FailureLog log)
{
    try {
        if (step.limit)
            co_await withLimit(step.action(), *step.limit);
        else
            co_await step.action();
    } catch (...) {
        log(step.name, errorText(std::current_exception()));
    }
}
