#include "test_display.h"

TestDisplay::TestDisplay()
{
    // It tells the free number that it took, and ends with its last client, also when the test is killed.
    m_server.start("Xvfb", {"-displayfd", "1", "-screen", "0", "1440x900x24", "-nolisten", "tcp", "-terminate"});
    QByteArray number;
    while (!number.endsWith('\n') && m_server.waitForReadyRead())
        number += m_server.readAll();
    if (number.isEmpty())
        qFatal("no Xvfb: %s", qPrintable(m_server.errorString()));
    qputenv("DISPLAY", ":" + number.trimmed());
    qputenv("QT_QPA_PLATFORM", "xcb");
    qputenv("LIBGL_ALWAYS_SOFTWARE", "1");
    qunsetenv("WAYLAND_DISPLAY");
}

TestDisplay::~TestDisplay()
{
    m_server.terminate();
    m_server.waitForFinished();
}
