#pragma once

#include <QCoroTask>

// Something that is to be on the disk before the process ends: it lives from when that is wanted until it is done, or can't
// be. A slow disk gets all the time that it takes. So nothing may stand before it that can go on for ever: no picture that
// somebody has sent, no answer of the network's or the user's.
class Writing
{
public:
    Writing();
    Writing(const Writing &) : Writing() {}                 // with the job that it belongs to
    Writing &operator=(const Writing &) = delete;
    ~Writing();

    static void waitForAll();                               // from any thread
    // The same on the program's thread, where what follows from one may write, too.
    static QCoro::Task<> allDone();
};
