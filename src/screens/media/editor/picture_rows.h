#pragma once

#include <QThread>
#include <QtConcurrent>

// Does the work for all rows of a picture, on all processors: `work` gets the first row of its share and the one behind
// its last.
template<typename Work>
void forRows(int count, const Work &work)
{
    constexpr int fewest = 32;
    const int shares = std::clamp(count / fewest, 1, QThread::idealThreadCount());
    if (shares == 1)
        return work(0, count);
    QList<int> numbers(shares);
    std::iota(numbers.begin(), numbers.end(), 0);
    QtConcurrent::blockingMap(numbers, [&](int number) { work(count * number / shares, count * (number + 1) / shares); });
}
