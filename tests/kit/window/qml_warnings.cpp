/*
 * Puts a message handler before the current one: warnings and worse from .qml files fail the
 * running test, the rest is passed on.
 */
#include "qml_warnings.h"

#include <QTest>

namespace {
QtMessageHandler s_previous = nullptr;

void judge(QtMsgType type, const QMessageLogContext &context, const QString &message)
{
    const bool isOfQml = type != QtDebugMsg && type != QtInfoMsg && QByteArrayView(context.file).endsWith(".qml");
    if (isOfQml && !message.contains(QStringLiteral("CachedImage")))       // a picture may be missing
        QTest::qFail(qUtf8Printable(message), context.file, context.line);
    else
        s_previous(type, context, message);
}
}

void failOnQmlWarnings()
{
    // A second call gets judge() back as the previous handler; storing it would make judge() call
    // itself without end.
    if (const QtMessageHandler previous = qInstallMessageHandler(judge); previous != judge)
        s_previous = previous;
}
