#pragma once

#include <QtGlobal>

#include <vector>

// The threads of this process beside the main one.
class OtherThreads
{
public:
    OtherThreads() = default;
    ~OtherThreads() { forget(); }
    Q_DISABLE_COPY_MOVE(OtherThreads)

    bool rest();                                            // runs events until nobody has any; false when there were none

private:
    bool areAsleep();
    void find();
    void forget();

    std::vector<int> m_states;                              // their files in /proc, kept open
    qint64 m_count = 0;
};
