#pragma once

#include "deferred.h"

#include <deque>

// Lets a few through at a time; the others wait in the order in which they came.
class Turnstile
{
public:
    // A place, given back when the last copy of the pass is gone. It may outlive the turnstile.
    using Pass = std::shared_ptr<void>;

    explicit Turnstile(int places) : m_state(std::make_shared<State>(State{places, {}})) {}

    QCoro::Task<Pass> enter()
    {
        const auto state = m_state;
        if (state->free > 0) {
            --state->free;
        } else {
            const Deferred<> turn;
            state->waiting.push_back(turn);
            co_await turn;                  // whoever leaves hands the place over
        }
        co_return Pass(nullptr, [state](void *) { leave(*state); });
    }

private:
    struct State
    {
        int free;
        std::deque<Deferred<>> waiting;
    };

    static void leave(State &state)
    {
        if (state.waiting.empty()) {
            ++state.free;
            return;
        }
        Deferred<> next = state.waiting.front();
        state.waiting.pop_front();
        next.resolve();
    }

    std::shared_ptr<State> m_state;
};
