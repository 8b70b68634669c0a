#pragma once

#include "exclusive_file.h"
#include "utils/timer.h"

// Lets one copy of the program run on each home. A second start has the first one show its window.
class SingleInstance
{
public:
    explicit SingleInstance(const QString &homeFolder);

    bool begin();                                   // false: another one runs, and has been asked to show itself
    void watch(std::function<void()> onShow);       // for such requests, for as long as this object lives

private:
    void askToShow() const;

    QString m_folder;
    ExclusiveFile m_lock;
    Timer m_watch;
};
