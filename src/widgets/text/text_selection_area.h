#pragma once

#include "rich_text.h"

// Lets the pointer select across all selectable texts inside it, as if they were one, and copies what is selected.
// Texts may come and go meanwhile, as in a long list; those in rows with a `recordId` are known again.
class TextSelectionArea : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool hasSelection READ hasSelection NOTIFY selectionChanged)
    // Between these lines texts can be seen. Where the pointer selects beyond them, the texts should scroll.
    Q_PROPERTY(qreal visibleTop MEMBER m_visibleTop NOTIFY visibleChanged)
    Q_PROPERTY(qreal visibleBottom MEMBER m_visibleBottom NOTIFY visibleChanged)
    Q_PROPERTY(qreal scrollSpeed READ scrollSpeed NOTIFY scrollSpeedChanged)    // pixels a second, towards what follows

public:
    explicit TextSelectionArea(QQuickItem *parent = nullptr);

    static TextSelectionArea *around(const QQuickItem &item);           // null when there is none

    void selectWord(RichText &text, QPointF point);
    Q_INVOKABLE void selectAll();
    Q_INVOKABLE void clear();
    Q_INVOKABLE void follow();                          // the texts have moved below the pointer
    void restore(RichText &text);                       // one that is there again

    bool hasSelection() const { return !selectedText().isEmpty(); }
    bool selectsIn(const QQuickItem &item) const;
    Q_INVOKABLE QString selectedText() const;           // each text on lines of its own
    Q_INVOKABLE void copy();
    qreal scrollSpeed() const { return m_scrollSpeed; }

signals:
    void selectionChanged();
    void visibleChanged();
    void scrollSpeedChanged();

protected:
    bool childMouseEventFilter(QQuickItem *item, QEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseUngrabEvent() override;
    void keyPressEvent(QKeyEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;

private:
    struct Place
    {
        QPointer<RichText> text;
        int position = 0;
    };
    struct Part                                         // of the selection, in one text
    {
        QPointer<RichText> text;                        // null while a list doesn't hold it
        QVariant row;
        QString wholeText;
        int start = 0;
        int end = 0;
        QString selectedText;
        bool endsLine = true;
    };

    // The selection runs between two places.
    QList<RichText *> texts() const;                    // from top to bottom
    Place placeAt(QPointF point, const QList<RichText *> &texts) const;
    void beginAt(QPointF point);
    void matchParts(const QList<RichText *> &texts);
    void select(const QList<RichText *> &texts, const Place &one, const Place &other);

    // Pointer
    void takePress(const QMouseEvent &event);
    bool hasMoved(const QMouseEvent &event, int distance) const;
    void startSelecting(const QMouseEvent &event);
    void stopSelecting();
    void offerToMiddleButton() const;
    void setScrollSpeed(qreal speed);

    Place m_begin;
    bool m_isBeginAbove = false;                        // of the place where the pointer is
    QList<Part> m_parts;                                // from top to bottom

    struct Press
    {
        QPointF point;
        milliseconds time;
    };
    std::optional<Press> m_press;
    bool m_isSelecting = false;
    QPointF m_pointer;
    qreal m_visibleTop = 0;
    qreal m_visibleBottom = std::numeric_limits<qreal>::infinity();
    qreal m_scrollSpeed = 0;
};
