#include "step_runner.h"

#include "errors.h"

QCoro::Task<> StepRunner::runAll(std::vector<Step> steps, FailureLog log)
{
    for (const Step &step : steps)
        co_await runOne(step, log);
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
