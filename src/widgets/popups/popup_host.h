#pragma once

#include <QQuickItem>

// Takes in what has left its place in a page. There it was hidden, and newer columns and rows keep such items out of the
// picture, wherever they go from there.
class PopupHost : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT

protected:
    void itemChange(ItemChange change, const ItemChangeData &data) override;
};
