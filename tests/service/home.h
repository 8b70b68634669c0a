#pragma once

#include <QObject>
#include <QThread>

#include <exception>
#include <optional>

namespace standin {

// The thread on which the service lives: the test's own, or one for itself. What a test asks of the service runs
// there, one thing after another.
class Home : public QObject
{
public:
    template<typename F>
    auto run(F action) -> decltype(action())
    {
        using Result = decltype(action());
        if (QThread::currentThread() == thread())
            return action();
        if constexpr (std::is_void_v<Result>) {
            invoke([&] { action(); });
        } else {
            std::optional<Result> result;
            invoke([&] { result.emplace(action()); });
            return std::move(*result);
        }
    }

private:
    template<typename F>
    void invoke(F action)
    {
        std::exception_ptr failure;
        QMetaObject::invokeMethod(this, [&] {
            try {
                action();
            } catch (...) {
                failure = std::current_exception();
            }
        }, Qt::BlockingQueuedConnection);
        if (failure)
            std::rethrow_exception(failure);
    }
};

}
