#pragma once

#include <QQmlEngine>

// How people's names are shortened.
class Names : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    // The first letter in upper case, or the whole emoji that a name begins with; "?" without a name.
    Q_INVOKABLE static QString initial(const QString &name);
};
