#pragma once

#include <QQmlIncubator>
#include <QQuickItem>

#include <functional>

// What shows one row of an EndlessList. It is made a little at a time while nobody sees it, or at once where it is
// needed.
class RowDelegate : private QQmlIncubator
{
public:
    // `values` become properties of the delegate, which lies at `firstY` until it is placed. The list is polished whenever
    // the delegate is ready or changes its height.
    RowDelegate(QQmlComponent &component, const QVariantMap &values, QQuickItem &parent, qreal width, qreal firstY,
                QQuickItem &list, std::function<void()> onReady);
    ~RowDelegate() override;

    void finish();                      // now, whatever is left
    void set(const QVariantMap &values);
    void setWidth(qreal width);
    void place(qreal y, bool isSeen);

    bool isDone() const { return !isLoading(); }
    QQuickItem *item() const;           // null until it is ready
    qreal y() const { return m_y; }
    qreal height() const;               // in whole pixels of the screen, so that rows never lie between two

protected:
    void setInitialState(QObject *object) override;
    void statusChanged(Status status) override;

private:
    QQuickItem &m_parent;
    QQuickItem &m_list;
    const std::function<void()> m_onReady;
    QPointer<QQuickItem> m_item;
    QVariantMap m_lateValues;           // that changed while the delegate was being made
    qreal m_width;
    const qreal m_firstY;
    qreal m_y = 0;
};
