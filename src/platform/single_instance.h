#pragma once

#include "exclusive_file.h"
#include "instance_socket.h"
#include "utils/timer.h"

// Lets one copy of the program run on each home. A second start has the first one show its window, and open what the
// second was asked to open. Once the first is about to end, a second waits for that and begins itself.
class SingleInstance
{
public:
    explicit SingleInstance(const QString &homeFolder);

    enum Start {
        Second,                                     // another one runs, and has been asked to show itself
        First,
        Early                                       // the one before still has to write more than the patience allowed
    };
    Start begin(milliseconds patience = std::chrono::seconds(10));
    void leave() { m_lock.empty(); }                // it is about to end
    void handOver(const OpenRequest &request) const;        // to that one
    void watch(std::function<void()> onShow);       // for such requests, for as long as this object lives
    void listen(std::function<void(const OpenRequest &)> onRequest) { m_socket.listen(std::move(onRequest)); }

private:
    void askToShow() const;

    QString m_folder;
    ExclusiveFile m_lock;
    InstanceSocket m_socket;
    Timer m_watch;
};
