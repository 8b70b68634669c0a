#pragma once

#include "widgets/engine/engine_object.h"

class Opener;

// Pages that open in the system's browser.
class WebPages : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QString makerCredit READ makerCredit CONSTANT)

public:
    explicit WebPages(Opener &opener, QObject *parent = nullptr) : QObject(parent), m_opener(opener) {}
    static WebPages *create(QQmlEngine *engine, QJSEngine *) { return engineObject<WebPages>(engine); }

    static QString makerCredit();
    Q_INVOKABLE void open(const QString &address);          // nothing happens where the system can't
    Q_INVOKABLE void openMaker();
    Q_INVOKABLE void openTerms();

private:
    Opener &m_opener;
};
