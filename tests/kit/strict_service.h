#pragma once

#include "service/http/router.h"

#include <QCoreApplication>
#include <QTest>

// Whatever the client sends and the service doesn't know fails the test in which it is sent, also where the client
// ignores refusals.
inline const bool isServiceStrict = [] {
    standin::Router::onFault = [](const QString &fault) {
        QMetaObject::invokeMethod(qApp, [fault] { QTest::qFail(qUtf8Printable(fault), __FILE__, __LINE__); });
    };
    return true;
}();
