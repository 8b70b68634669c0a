/*
 * Loops until neither this process's other threads nor, asked only once those are quiet,
 * restElsewhere() report anything.
 */
#include "waiting.h"

#include "other_threads.h"

#include <QGuiApplication>

void rest()
{
    static OtherThreads others;
    const bool hasScreen = qobject_cast<QGuiApplication *>(QCoreApplication::instance());
    do {
        if (hasScreen)
            QGuiApplication::sync();                        // the screen's answers, too
    } while (others.rest() || restElsewhere());
}
