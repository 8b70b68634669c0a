#pragma once

#include "erudit_ports.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QQmlParserStatus>
#include <QtQml/qqmlregistration.h>

// Asks the service to take a word into its dictionary, and tells its answer. False when none came.
QCoro::Task<bool> proposeWord(EruditPorts ports, QString word);

// Looks up a word while it is typed.
class EruditLookup : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(QString input MEMBER m_word WRITE setInput NOTIFY changed)
    Q_PROPERTY(bool isKnown READ isKnown NOTIFY changed)
    Q_PROPERTY(bool isMissing READ isMissing NOTIFY changed)
    Q_PROPERTY(QString line READ line NOTIFY changed)
    Q_PROPERTY(bool isProposing MEMBER m_isProposing NOTIFY changed)

public:
    using QObject::QObject;

    void setInput(const QString &input);
    bool isKnown() const { return m_verdict == true; }
    bool isMissing() const { return m_verdict == false; }
    QString line() const;
    Q_INVOKABLE void propose();

    void classBegin() override;
    void componentComplete() override {}

signals:
    void changed();
    void proposed();

private:
    QCoro::Task<> load();
    QCoro::Task<> send();

    EruditPorts m_ports;
    QString m_word;
    std::optional<bool> m_verdict;
    bool m_isProposing = false;
    Turns m_life;
};
