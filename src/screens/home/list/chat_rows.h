#pragma once

#include "chat_row_item.h"
#include "listed_chats.h"
#include "row_slide.h"

#include <QAbstractAnimation>
#include <QPointer>
#include <QQmlComponent>

// The rows of the chat list that can be seen, at exact places. Their items are made once and show other chats as the
// list scrolls; a chat that changes its place travels there.
class ChatRows : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(ListedChats *chats READ chats WRITE setChats NOTIFY chatsChanged REQUIRED)
    Q_PROPERTY(qint64 selectedId READ selectedId WRITE setSelectedId NOTIFY selectedIdChanged)
    Q_PROPERTY(qint64 currentId READ currentId WRITE setCurrentId NOTIFY currentIdChanged)  // the keyboard's; 0 none
    Q_PROPERTY(qreal currentTop READ currentTop NOTIFY currentIdChanged)
    Q_PROPERTY(QQmlComponent *row READ row WRITE setRow NOTIFY rowChanged REQUIRED)     // makes a ChatRowItem
    Q_PROPERTY(qreal rowHeight READ rowHeight WRITE setRowHeight NOTIFY rowHeightChanged REQUIRED)  // with its line
    Q_PROPERTY(qreal viewTop READ viewTop WRITE setViewTop NOTIFY viewChanged)          // the part that can be seen
    Q_PROPERTY(qreal viewHeight READ viewHeight WRITE setViewHeight NOTIFY viewChanged)

public:
    explicit ChatRows(QQuickItem *parent = nullptr);

    ListedChats *chats() const { return m_chats; }
    void setChats(ListedChats *chats);
    qint64 selectedId() const { return m_selectedId; }
    void setSelectedId(qint64 chatId);
    qint64 currentId() const { return m_currentId; }
    void setCurrentId(qint64 chatId);
    qreal currentTop() const { return placeOf(indexOfCurrent()); }
    Q_INVOKABLE bool step(int rows);                    // false: there is no row that way
    QQmlComponent *row() const { return m_row; }
    void setRow(QQmlComponent *row);
    qreal rowHeight() const { return m_rowHeight; }
    void setRowHeight(qreal height);
    qreal viewTop() const { return m_viewTop; }
    void setViewTop(qreal top);
    qreal viewHeight() const { return m_viewHeight; }
    void setViewHeight(qreal height);

signals:
    void chatsChanged();
    void selectedIdChanged();
    void currentIdChanged();
    void rowChanged();
    void rowHeightChanged();
    void viewChanged();

protected:
    void updatePolish() override;
    void geometryChange(const QRectF &newGeometry, const QRectF &oldGeometry) override;

private:
    struct Row
    {
        ChatRowItem *item;
        int index;
        RowSlide slide;
    };
    // Runs with the frames of the window while rows travel.
    class Travel : public QAbstractAnimation
    {
    public:
        explicit Travel(ChatRows &rows) : m_rows(rows) {}
        int duration() const override { return -1; }

    protected:
        void updateCurrentTime(int time) override
        {
            if (time > 0)
                m_rows.travel();
        }

    private:
        ChatRows &m_rows;
    };

    void refresh();
    void followOrder();
    void slide(Row &row, int rowsUp, int seenLength);
    void moveRows();
    void dropRows(int first, int last);
    void addRows(int first, int last);
    ChatRowItem *takeItem();
    void show(Row &row);
    void travel();
    void place(const Row &row);
    qreal placeOf(int index) const;
    int indexOfCurrent() const;
    bool canBeSeen(const Row &row) const;

    QPointer<ListedChats> m_chats;
    qint64 m_selectedId = 0;
    qint64 m_currentId = 0;
    QQmlComponent *m_row = nullptr;
    qreal m_rowHeight = 0;
    qreal m_viewTop = 0;
    qreal m_viewHeight = 0;
    std::vector<Row> m_rows;
    std::vector<ChatRowItem *> m_spareItems;
    int m_seenLength = -1;
    bool m_isDataNew = true;
    Travel m_travel{*this};
};
