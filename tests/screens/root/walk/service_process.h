/*
 * Starts the program a second time as a child that runs the sample service, and talks to it in
 * lines over its standard input and output. Each command waits for exactly one answer before the
 * next is sent, and the child's first line, its origin, has to be read before any command. Both
 * ends of this exchange are here: serve() runs in the child, everything else in the parent.
 */
#pragma once

#include "kit/other_threads.h"
#include "kit/strict_service.h"
#include "kit/waiting.h"
#include "other_people.h"

#include <QProcess>
#include <QSocketNotifier>

#include <iostream>

// The sample service with its people in a process of its own, so that its memory isn't taken for the program's. What
// one of the two has sent arrives before the other goes on, as if it were in this one.
class ServiceProcess
{
public:
    // The program's main function must hand over to serve() when it is started with this.
    static constexpr auto argument = "--service";

    ServiceProcess()
    {
        // Errors go straight to this process's own, so that standard output carries nothing but
        // the lines of the exchange.
        m_process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        m_process.start(QCoreApplication::applicationFilePath(), {QLatin1StringView(argument)});
        m_origin = answer();
        restElsewhere = [this] { return ask("rest") == u"busy"; };
    }
    ~ServiceProcess()
    {
        // The function set by the constructor holds this object, so it is replaced before the
        // process goes away.
        restElsewhere = [] { return false; };
        // The end of input makes getline() fail in serve(), which quits its loop.
        m_process.closeWriteChannel();
        m_process.waitForFinished();
    }

    QString origin() const { return m_origin; }
    QString letSomebodyAct() { return ask("act"); }
    QString lastCode() { return ask("code"); }              // mailed or telephoned
    // For 250 it sends "pass 250"; serve() reads the number from the sixth character on.
    void pass(int ms) { ask("pass " + QByteArray::number(ms)); }

    // What the other process does: one line for each that comes.
    static int serve(int count, char **arguments)
    {
        QCoreApplication application(count, arguments);
        // Set before the people exist, so that faults during their start are told as well.
        standin::Router::onFault = [](const QString &fault) { std::cout << "fault " << fault.toStdString() << std::endl; };
        OtherPeople people;
        OtherThreads threads;
        // Line breaks are folded into spaces, or one reply would be read as two; endl flushes, or
        // the parent would wait for a buffered line.
        const auto reply = [](const QString &line) { std::cout << line.simplified().toStdString() << std::endl; };
        reply(people.service().origin());
        QSocketNotifier commands(0, QSocketNotifier::Read);
        QObject::connect(&commands, &QSocketNotifier::activated, &application, [&] {
            std::string line;
            if (!std::getline(std::cin, line))
                return QCoreApplication::quit();
            // Should the work run the event loop, no second command may begin inside the first.
            commands.setEnabled(false);
            const QList<standin::Letter> letters = people.service().letters();
            if (line == "act")
                reply(people.act());
            else if (line == "code")
                reply(letters.isEmpty() ? QString() : letters.last().code);
            else if (line == "rest")
                reply(threads.rest() ? "busy" : "quiet");
            else
                reply((people.service().passTime(std::chrono::milliseconds(std::stoi(line.substr(5)))), "passed"));
            commands.setEnabled(true);
        });
        return application.exec();
    }

private:
    QString ask(const QByteArray &line)
    {
        m_process.write(line + '\n');
        return answer();
    }
    QString answer()
    {
        for (;;) {
            while (!m_process.canReadLine()) {
                // The patience applies to each wait anew, not to the whole answer.
                if (!m_process.waitForReadyRead(patienceMs))
                    qFatal("the sample service doesn't answer");
            }
            const QString line = QString::fromUtf8(m_process.readLine()).trimmed();
            if (!line.startsWith(u"fault "))
                return line;
            // A fault may come before the answer or have been waiting since the last one. It is
            // recorded as a failure of the test and reading goes on, so replies stay matched to
            // their commands.
            QTest::qFail(qUtf8Printable(line), __FILE__, __LINE__);
        }
    }

    QProcess m_process;
    QString m_origin;
};
