#pragma once

#include "providers/chat/people/group_actions.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QObject>
#include <QtQml/qqmlregistration.h>

// A group that is about to be made, with the user as its only member. Once it is there, it opens.
class NewGroup : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString picturePath READ picturePath NOTIFY changed)         // "" without one
    Q_PROPERTY(bool isCreating READ isCreating NOTIFY changed)

public:
    QString picturePath() const { return m_picturePath; }
    bool isCreating() const { return m_isCreating; }

    Q_INVOKABLE void choosePicture();
    Q_INVOKABLE void pastePicture();
    Q_INVOKABLE void create(const QString &name);
    Q_INVOKABLE void abandon() { m_life.next(); }           // a group that is on its way is still listed

signals:
    void changed();
    void created();

private:
    QCoro::Task<> takePicture(QCoro::Task<QString> choice);
    QCoro::Task<> createGroup(QString name);
    void setCreating(bool isCreating);

    QString m_picturePath;
    bool m_isCreating = false;
    const std::shared_ptr<GroupActions::LostGroup> m_lost = std::make_shared<GroupActions::LostGroup>();
    Turns m_life;
};
