#pragma once

#include "platform/opener.h"
#include "widgets/engine/engine_object.h"

// Opens the addresses that people click in texts.
class LinkOpener : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    explicit LinkOpener(Opener &opener) : m_opener(opener) {}
    static LinkOpener *create(QQmlEngine *engine, QJSEngine *) { return engineObject<LinkOpener>(engine); }

    Q_INVOKABLE void open(const QString &link);         // as it stands in the text
    Q_INVOKABLE void openPage(const QUrl &address);

signals:
    void failed(const QUrl &address);                   // no program here opens it

private:
    QCoro::Task<> pass(QUrl address);

    Opener &m_opener;
};
