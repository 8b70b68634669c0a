#pragma once

#include <QObject>

// How far a file is on its way out of the program, as its message shows it.
struct FileTransfer
{
    Q_GADGET
    Q_PROPERTY(bool isBusy MEMBER isBusy CONSTANT)
    Q_PROPERTY(double progress MEMBER progress CONSTANT)
    Q_PROPERTY(QString status MEMBER status CONSTANT)

public:
    bool isBusy = false;
    double progress = 0;                    // 0 to 1; 0 also when nobody knows
    QString status;
};
