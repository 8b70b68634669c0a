#pragma once

#include "strip_look.h"
#include "utils/turns.h"
#include "utils/value_rows.h"

#include <QCoroTask>
#include <QQmlParserStatus>

class SessionProviders;
struct StoryGroup;

// Somebody's ring at the top of the chat list.
struct StoryStripItem
{
    Q_GADGET
    QML_VALUE_TYPE(storyStripItem)
    Q_PROPERTY(qint64 id MEMBER id CONSTANT)
    Q_PROPERTY(bool isOwn MEMBER isOwn CONSTANT)
    Q_PROPERTY(QString name MEMBER name CONSTANT)
    Q_PROPERTY(QString avatarUrl MEMBER avatarUrl CONSTANT)
    Q_PROPERTY(int segments READ segments CONSTANT)
    Q_PROPERTY(QList<bool> viewedFlags MEMBER viewedFlags CONSTANT)

public:
    qint64 id = 0;                          // of the person
    bool isOwn = false;
    QString name = {};
    QString avatarUrl = {};
    QList<bool> viewedFlags = {};           // one a story; none in the own ring

    int segments() const { return int(viewedFlags.size()); }

    bool operator==(const StoryStripItem &) const = default;
};

// The stories on the first screen: a pile of rings in the sidebar's head, which opens into a strip.
class HomeStories : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(QAbstractListModel *entries READ entries CONSTANT)           // the own one first
    Q_PROPERTY(QAbstractListModel *pile READ pile CONSTANT)                 // the first four of the others
    Q_PROPERTY(OwnStoryRing own MEMBER m_own NOTIFY ownChanged)
    Q_PROPERTY(bool isOpen MEMBER m_isOpen NOTIFY openChanged)

public:
    using QObject::QObject;

    void classBegin() override;
    void componentComplete() override;

    QAbstractListModel *entries() { return &m_entries; }
    QAbstractListModel *pile() { return &m_pile; }
    Q_INVOKABLE qreal gapBetween(int entries, qreal width) const { return strip_look::gapBetween(entries, width).value_or(-1); }
    Q_INVOKABLE qreal heightFactor(qreal shown) const;      // of the strip, as it opens

    Q_INVOKABLE void watch(qint64 userId);
    Q_INVOKABLE void watchOwn();                            // or make one, where there is nothing to watch
    Q_INVOKABLE void publish(const QVariant &story);        // a StoryEditResult

signals:
    void ownChanged();
    void openChanged();
    void newStoryWanted();

private:
    void showPeople();
    void showOwn();
    StoryStripItem entryOf(const StoryGroup &group) const;
    void play(const StoryReel &reel);
    void setOpen(bool isOpen);
    QCoro::Task<> enqueue(StoryEditResult story);

    SessionProviders *m_providers = nullptr;
    ValueRows<StoryStripItem> m_entries;
    ValueRows<StoryStripItem> m_pile;
    OwnStoryRing m_own;
    bool m_isOpen = false;
    Turns m_life;
};
