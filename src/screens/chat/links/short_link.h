#pragma once

#include "linked_place.h"

#include <QObject>

class SessionProviders;

// What is known of the place behind a public handle. It is asked for when the handle is set.
class ShortLink : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString handle MEMBER m_handle WRITE setHandle NOTIFY changed)
    Q_PROPERTY(LinkedPlace place READ place NOTIFY changed)
    Q_PROPERTY(bool isKnown READ isKnown NOTIFY changed)

public:
    void setHandle(const QString &handle);
    const LinkedPlace &place() const { return m_place; }
    bool isKnown() const { return !m_place.handle.isEmpty(); }

signals:
    void changed();

private:
    void ask();
    void show();
    bool isIn() const;                      // the user, in that group

    SessionProviders *m_providers = nullptr;
    QString m_handle;
    LinkedPlace m_place;
    bool m_wasIn = false;                   // when the place was told
};
