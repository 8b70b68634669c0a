#pragma once

#include <QString>

// The running program's version, such as "2.14.3", and the number of its build where it has one.
struct AppVersion
{
    QString version;
    QString buildNumber;

    static AppVersion current();
    QString full() const;                   // "2.14.3+120"
};
