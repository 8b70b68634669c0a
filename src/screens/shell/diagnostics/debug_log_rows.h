#pragma once

#include "utils/debug_log_service.h"
#include "utils/timer.h"

#include <QAbstractListModel>
#include <QSet>
#include <QtQml/qqmlregistration.h>

// The diagnostic log as a list that follows it, narrowed down to some categories and to a text.
class DebugLogRows : public QAbstractListModel
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(int count READ count NOTIFY changed)
    Q_PROPERTY(bool isNarrowed READ isNarrowed NOTIFY changed)
    Q_PROPERTY(QString query MEMBER m_query WRITE setQuery NOTIFY changed)
    Q_PROPERTY(QVariantList categories READ categories NOTIFY chosenChanged)     // { name, color, isChosen }

public:
    explicit DebugLogRows(QObject *parent = nullptr);

    int count() const { return int(m_entries.size()); }
    bool isNarrowed() const { return !m_query.isEmpty() || !m_chosen.isEmpty(); }
    void setQuery(const QString &query);
    QVariantList categories() const;
    Q_INVOKABLE void toggle(int category);          // none chosen: all are shown
    Q_INVOKABLE void refresh();
    Q_INVOKABLE QString text() const;               // of all rows
    Q_INVOKABLE QString lineOf(int row) const { return m_entries.at(row).formatted(); }

    int rowCount(const QModelIndex &parent = {}) const override { return parent.isValid() ? 0 : count(); }
    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override;

signals:
    void changed();
    void chosenChanged();
    void followed();                                // the log has grown or was cleared

private:
    enum Role { TimeRole = Qt::UserRole, TagRole, ColorRole, MessageRole, IsErrorRole };
    bool isShown(const LogEntry &entry) const;

    QList<LogEntry> m_entries;
    QString m_query;
    QSet<int> m_chosen;
    int m_seenCount;
    Timer m_following;
};
