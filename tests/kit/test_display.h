#pragma once

#include <QApplication>
#include <QProcess>
#include <QTest>

// A screen of the test's own: no other test's window takes the focus from it. It must be made before the
// application object.
class TestDisplay
{
public:
    TestDisplay();
    ~TestDisplay();

private:
    QProcess m_server;
};

// The main() of a test that needs real windows.
#define WINDOW_TEST_MAIN(TestClass)             \
    int main(int argc, char *argv[])            \
    {                                           \
        const TestDisplay display;                  \
        QApplication application(argc, argv);   \
        TestClass test;                         \
        return QTest::qExec(&test, argc, argv); \
    }
