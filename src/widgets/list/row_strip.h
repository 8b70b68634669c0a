#pragma once

#include "row_delegate.h"

#include <QAbstractItemModel>

#include <memory>
#include <vector>

// The rows of an EndlessList on one long strip, of which the list shows a part. Only rows near that part are built;
// of the others the strip knows the last height, or guesses it. One edge stays where it is, whatever comes, goes or
// grows on either side of it.
class RowStrip
{
public:
    // The top of a row, or the end of the last one, and its place on the strip.
    struct Edge
    {
        int row = 0;
        qreal y = 0;
    };
    struct Part
    {
        qreal top = 0;
        qreal bottom = 0;
    };

    RowStrip(QQuickItem &list, QQuickItem &content) : m_list(list), m_content(content) {}

    void setSource(QAbstractItemModel *model, QQmlComponent *delegate);
    void setWidth(qreal width);

    // What the model tells
    void insert(int first, int last);
    void remove(int first, int last);
    void move(int first, int last, int before);
    void update(int first, int last, const QList<int> &roles);

    void hold(Edge edge) { m_held = edge; }
    void holdLast(Part seen);                   // the top of the last row there, among those that are built

    // Builds and places the rows that are seen and those around them. Rows from `neededFrom` on are built as well.
    void place(Part seen, int neededFrom);
    void moveBy(qreal distance);                // all of it, the held edge too

    int count() const { return int(m_rows.size()); }
    qreal start() const { return m_start; }     // of the first row, and where the last one ends: guesses, unless reached
    qreal end() const { return m_end; }
    bool reachesStart() const { return m_first == 0; }
    bool reachesEnd() const { return m_last == count(); }

    int rowOf(qint64 id) const;                 // -1 when there is none
    qint64 idOf(int row) const;
    const RowDelegate *delegateAt(int row) const;       // null when it isn't built
    const RowDelegate *placed(qint64 id) const;         // null also while it has no place yet
    bool build(int row, bool isNeeded);         // answers whether it is
    int firstBuilt() const { return m_first; }
    int lastBuilt() const { return m_last - 1; }

private:
    struct Row
    {
        std::unique_ptr<RowDelegate> delegate;
        qreal height = -1;                      // the last one known
    };

    void begin(int row);                        // unless it is built, or being built
    void goOn();
    void holdEdgeNear(qreal y);
    qreal lengthOf(int first, int end) const;
    qreal guess() const;
    QVariantMap valuesOf(int row, const QList<int> &roles) const;

    QQuickItem &m_list;
    QQuickItem &m_content;
    QPointer<QAbstractItemModel> m_model;
    QPointer<QQmlComponent> m_delegate;
    QHash<int, QByteArray> m_roles;
    qreal m_width = 0;
    std::vector<Row> m_rows;
    Edge m_held;
    bool m_isReadAbove = true;                  // the held edge: rows that come right there go below it
    int m_first = 0;                            // the rows that are built, but for those that came since the last place()
    int m_last = 0;                             // and the one after them
    qreal m_start = 0;
    qreal m_end = 0;
    qreal m_above = 0;                          // how far it is built beyond what is seen
    qreal m_below = 0;
    int m_begun = 0;                            // rows, ever
    bool m_isBusy = false;
};
