#pragma once

#include "rich_text.h"

// Lets the pointer select across all selectable texts inside it, as if they were one, and copies what is selected.
class TextSelectionArea : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool hasSelection READ hasSelection NOTIFY selectionChanged)

public:
    explicit TextSelectionArea(QQuickItem *parent = nullptr);

    static TextSelectionArea *around(const RichText &text);             // null when there is none

    // The selection runs between two points of the area.
    void beginAt(QPointF point);
    void extendTo(QPointF point);
    void selectWord(RichText &text, QPointF point);
    Q_INVOKABLE void selectAll();
    Q_INVOKABLE void clear();

    bool hasSelection() const;
    Q_INVOKABLE QString selectedText() const;           // a line for each text
    Q_INVOKABLE void copy();

signals:
    void selectionChanged();

protected:
    bool childMouseEventFilter(QQuickItem *item, QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;

private:
    struct Place
    {
        QPointer<RichText> text;
        int position = 0;
    };

    QList<RichText *> texts() const;                    // from top to bottom
    Place placeAt(QPointF point, const QList<RichText *> &texts) const;
    void select(const QList<RichText *> &texts, const Place &one, const Place &other);

    Place m_begin;
    bool m_isBeginAbove = false;                        // of the place where the pointer is
    QList<QPointer<RichText>> m_selected;               // from top to bottom
};
