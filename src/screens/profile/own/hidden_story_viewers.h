/*
 * Lets QML show and edit the people kept from the user's stories. One model holds the hidden, a
 * second those offered while editing, both as ListedPerson rows. Editing runs between
 * beginEditing() and endEditing(), with search() and toggle() in between, and the flags share one
 * change signal.
 */
#pragma once

#include "hide_from_list.h"
#include "providers/account/optimistic_switch.h"
#include "utils/timer.h"
#include "utils/value_rows.h"

#include <QQmlParserStatus>

#include <map>

class SessionProviders;

// Those who see none of the user's stories. Each change goes to the service at once.
class HiddenStoryViewers : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(QAbstractItemModel *hidden READ hidden CONSTANT)
    Q_PROPERTY(bool isLoading MEMBER m_isLoading NOTIFY changed)
    Q_PROPERTY(bool isKnown MEMBER m_isKnown NOTIFY changed)            // the service has told who they are
    Q_PROPERTY(QAbstractItemModel *offered READ offered CONSTANT)       // while the list is edited
    Q_PROPERTY(bool isSearching MEMBER m_isSearching NOTIFY changed)
    Q_PROPERTY(bool hasSearchFailed MEMBER m_hasSearchFailed NOTIFY changed)        // there may be somebody

public:
    // The models are members, so these pointers stay the same for the life of this object, as
    // CONSTANT promises, and die with it.
    QAbstractItemModel *hidden() { return &m_hidden; }
    QAbstractItemModel *offered() { return &m_offered; }

    Q_INVOKABLE void beginEditing();
    Q_INVOKABLE void search(const QString &text);
    Q_INVOKABLE void toggle(qint64 userId);
    Q_INVOKABLE void endEditing();

    void classBegin() override;
    void componentComplete() override {}

signals:
    void changed();

private:
    QCoro::Task<> load();
    QCoro::Task<> find();
    OptimisticSwitch::Ends switchOf(const User &person);
    bool isMe(const User &person) const;
    void refresh();

    SessionProviders *m_providers = nullptr;
    HideFromList m_list;
    // A std::map doesn't move its elements when others are added, so a reference to one person's
    // switch survives the arrival of another.
    std::map<qint64, OptimisticSwitch> m_switches;          // by person
    ValueRows<ListedPerson> m_hidden;
    ValueRows<ListedPerson> m_offered;
    QString m_query;
    bool m_isLoading = true;
    // Tells a `m_hidden` that is empty because there is nobody from one that isn't known yet.
    bool m_isKnown = false;
    bool m_isSearching = false;
    bool m_hasSearchFailed = false;
    Timer m_pause;
    Turns m_searches;
    Turns m_loads;
};
