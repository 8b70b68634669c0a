#pragma once

#include "utils/turns.h"

#include <QCoroTask>
#include <QObject>
#include <QtQml/qqmlregistration.h>

class NicknameProvider;

// The name that the user gives to another person.
class ContactName : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(qint64 userId MEMBER m_userId NOTIFY userChanged REQUIRED)
    Q_PROPERTY(QString ownName MEMBER m_ownName NOTIFY userChanged REQUIRED)     // the person's, as the service knows it
    Q_PROPERTY(QString nickname READ nickname NOTIFY userChanged)               // "" when there is none
    Q_PROPERTY(bool isSaving READ isSaving NOTIFY savingChanged)

public:
    using QObject::QObject;

    QString nickname() const;
    bool isSaving() const { return m_isSaving; }

    Q_INVOKABLE void save(const QString &name);     // the person's own name, or none, takes the given one away
    Q_INVOKABLE void remove();

signals:
    void userChanged();
    void savingChanged();
    void saved();

private:
    NicknameProvider &nicknames() const;
    QCoro::Task<> run(QCoro::Task<> change, bool tellsFailure);
    void setSaving(bool isSaving);

    qint64 m_userId = 0;
    QString m_ownName;
    bool m_isSaving = false;
    Turns m_life;
};
