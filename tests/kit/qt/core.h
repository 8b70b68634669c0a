#pragma once

class QObject;
class QThreadPool;

// What Qt tells of its core only in private headers.
namespace qt_core {

bool runNextJob(QThreadPool &pool);                         // on this thread; false when none waits

// From now on they are called for every QObject that begins or ends, on its thread.
void followObjects(void (*begun)(QObject *), void (*ended)(QObject *));

}
