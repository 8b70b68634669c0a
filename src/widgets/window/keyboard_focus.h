#pragma once

#include "widgets/engine/engine_object.h"

#include <QPointer>
#include <QQuickItem>

// Getting about with the keyboard: keeps Tab within the dialog that is open, and knows whether the keyboard or the
// pointer was used last, so that only the former shows where the focus is.
class KeyboardFocus : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(bool isShown READ isShown NOTIFY isShownChanged)
    // While set, this item alone can have the focus, whatever opens below it.
    Q_PROPERTY(QQuickItem *cover READ cover WRITE setCover NOTIFY coverChanged)
    Q_PROPERTY(QQuickItem *focusBelow READ focusBelow)      // has the focus again once the cover is gone
    Q_PROPERTY(QQuickItem *dialog READ dialog)              // in front: a dialog, menu or call; null without one

public:
    explicit KeyboardFocus(QObject *parent) : QObject(parent) {}
    static KeyboardFocus *create(QQmlEngine *engine, QJSEngine *) { return engineObject<KeyboardFocus>(engine); }

    void watch(QQuickWindow &window);
    bool isShown() const { return m_isShown; }
    QQuickItem *cover() const { return m_cover; }
    void setCover(QQuickItem *cover);
    QQuickItem *focusBelow() const { return m_focusBelow; }
    QQuickItem *dialog() { return hasDialog() ? m_enclosures.constLast().data() : nullptr; }

    // While enclosed, Tab goes round among the item's children. The latest enclosure counts.
    Q_INVOKABLE void enclose(QQuickItem *item);
    Q_INVOKABLE bool release(QQuickItem *item);     // answers whether nothing lay over it
    Q_INVOKABLE void step(bool forward);
    Q_INVOKABLE bool isEnclosed();                  // something lies over the pages and has the keyboard
    Q_INVOKABLE bool hasDialog();                   // or a menu or call, perhaps below the cover
    Q_INVOKABLE void setShown(bool shown);          // by whatever has its own ways for the arrow keys

signals:
    void isShownChanged();
    void coverChanged();

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void finishWord(QPointF press);
    void follow();
    void keepCovered();
    QQuickItem *enclosure();

    QPointer<QQuickWindow> m_window;
    QList<QPointer<QQuickItem>> m_enclosures;
    QPointer<QQuickItem> m_cover;
    QPointer<QQuickItem> m_focusBelow;
    bool m_isShown = false;
    bool m_isKeyMoving = false;                 // an arrow or Enter is pressed: where the focus goes, the keyboard leads it
    bool m_isEscapeSpent = false;               // a dialog or menu has had it since it was pressed
};
