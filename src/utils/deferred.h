#pragma once

#include <QCoroTask>

#include <coroutine>
#include <exception>
#include <memory>
#include <optional>
#include <type_traits>
#include <variant>
#include <vector>

// A result that is given once and may be awaited by any number of coroutines, before or after it is there.
// Copies share the result. Waiters go on in the order in which they came, within the call that gives it.
template<typename T = void>
class Deferred
{
    using Value = std::conditional_t<std::is_void_v<T>, std::monostate, T>;

    struct State
    {
        std::optional<Value> value;
        std::exception_ptr error;
        std::vector<std::coroutine_handle<>> waiters;
        bool isReady() const { return value || error; }
    };

public:
    bool isReady() const { return m_state->isReady(); }

    // The result, once it is ready; throws what it failed with.
    T get() const { return get(*m_state); }

    // The first result counts; later ones are dropped and answered with false.
    bool resolve(Value value = {})
    {
        if (isReady())
            return false;
        m_state->value = std::move(value);
        wake(m_state);
        return true;
    }

    bool fail(std::exception_ptr error)
    {
        if (isReady())
            return false;
        m_state->error = std::move(error);
        wake(m_state);
        return true;
    }

    auto operator co_await() const
    {
        struct Awaiter
        {
            std::shared_ptr<State> state;
            bool await_ready() const { return state->isReady(); }
            void await_suspend(std::coroutine_handle<> waiter) { state->waiters.push_back(waiter); }
            T await_resume() { return get(*state); }
        };
        return Awaiter{m_state};
    }

    QCoro::Task<T> task() const
    {
        const Deferred self = *this;
        co_return co_await self;
    }

private:
    static T get(const State &state)
    {
        if (state.error)
            std::rethrow_exception(state.error);
        if constexpr (!std::is_void_v<T>)
            return *state.value;
    }

    static void wake(const std::shared_ptr<State> state)
    {
        const auto waiters = std::exchange(state->waiters, {});
        for (const auto waiter : waiters)
            waiter.resume();
    }

    std::shared_ptr<State> m_state = std::make_shared<State>();
};
