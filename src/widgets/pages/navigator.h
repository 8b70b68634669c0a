#pragma once

#include "utils/turns.h"
#include "widgets/engine/engine_object.h"
#include "widgets/engine/staged_list.h"

#include <QJSValue>

// The pages that lie over the window's first screen, and the way to open and close them from anywhere.
// A page is named by its QML type in the screens' module and gets the given properties.
class Navigator : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(StagedList *pages READ pages CONSTANT)
    Q_PROPERTY(int topIndex READ topIndex NOTIFY changed)           // the page in front; -1 the first screen
    Q_PROPERTY(int coveringIndex READ coveringIndex NOTIFY changed) // nothing below this page can be seen
    Q_PROPERTY(bool isFilled MEMBER m_isFilled NOTIFY isFilledChanged)      // by a dialog: of all pages no more than shadows are left

public:
    explicit Navigator(QObject *parent);
    static Navigator *create(QQmlEngine *engine, QJSEngine *) { return engineObject<Navigator>(engine); }

    // `onResult` is called with what the page is closed with.
    Q_INVOKABLE void push(const QString &page, const QVariantMap &properties = {}, const QJSValue &onResult = {});
    Q_INVOKABLE void replace(const QString &page, const QVariantMap &properties = {});     // the page in front
    Q_INVOKABLE void pop(const QJSValue &result = {});
    Q_INVOKABLE void popToFirst();
    Q_INVOKABLE void closeAll();                    // and the dialogs and menus over them
    void dismissPopups() { emit popupsDismissed(); }        // these alone

    // Opens a dialog or sheet, named like a page, over everything that is open.
    Q_INVOKABLE void showPopup(const QString &popup, const QVariantMap &properties = {});

    // What the user looks at now: stale once they have opened something else, a page, a chat, a dialog or a menu. What was
    // asked for before and comes late doesn't cover that.
    Turn view() const { return m_views.current(); }
    Q_INVOKABLE void noteOpened() { m_views.next(); }

    // Something that no pop() closes lies over all pages, such as a call. To them it is one more page in front.
    Q_INVOKABLE void setOverlay(bool isThere, bool hidesPages);

    StagedList *pages() { return &m_pages; }
    int topIndex() const { return m_pages.lastIndex() + (m_hasOverlay ? 1 : 0); }
    int coveringIndex() const { return m_coveringIndex; }
    bool isFilled() const { return m_isFilled; }
    Q_INVOKABLE void settled(int key);              // the view: the page has come to rest
    Q_INVOKABLE void moved(int key);                // the view: what lies below it is to be seen again

signals:
    void changed();
    void isFilledChanged();
    void popupRequested(const QUrl &source, const QVariantMap &properties);
    void popupsDismissed();                           // those that are open go
    void uncovering();                                // the view: a page is about to close by itself, whatever the user is doing there

private:
    void refresh();
    void dropReplaced(int key);                     // what that page has replaced

    StagedList m_pages;
    QHash<int, QJSValue> m_onResult;
    QList<int> m_settled;
    QHash<int, int> m_replaced;
    Turns m_views;
    int m_coveringIndex = -1;
    bool m_isFilled = false;
    bool m_hasOverlay = false;
    bool m_isHiddenByOverlay = false;
};
