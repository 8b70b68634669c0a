#pragma once

#include "utils/turnstile.h"

// Lets three whole files be downloaded at once; the others wait in the order in which they were asked for.
class DownloadQueue
{
public:
    // The task begins when a place is free. What it answers or throws reaches the caller.
    template<typename T>
    QCoro::Task<T> enqueue(std::function<QCoro::Task<T>()> task)
    {
        const Turnstile::Pass place = co_await m_places.enter();
        co_return co_await task();
    }

private:
    Turnstile m_places{3};
};
