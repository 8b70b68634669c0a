#pragma once

#include <QObject>
#include <QSet>

// The messages of a conversation that the user has marked, to do something with all of them.
class MessageSelection : public QObject
{
    Q_OBJECT
public:
    using QObject::QObject;

    bool isActive() const { return m_isActive; }
    const QSet<qint64> &ids() const { return m_ids; }
    bool contains(const QList<qint64> &ids) const;      // all of them

    void begin(const QList<qint64> &ids);
    void toggle(const QList<qint64> &ids);              // an album is marked as a whole; without a mark the selection ends
    void replace(qint64 id, qint64 newId);              // by none when that is 0
    void end();

signals:
    void changed();

private:
    bool m_isActive = false;
    QSet<qint64> m_ids;
};
