#include "popup_host.h"

#include "widgets/qt/scene.h"

void PopupHost::itemChange(ItemChange change, const ItemChangeData &data)
{
    if (change == ItemChildAddedChange)
        scene::putIntoPicture(*data.item);
    QQuickItem::itemChange(change, data);
}
