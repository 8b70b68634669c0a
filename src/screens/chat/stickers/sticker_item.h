#pragma once

#include "screens/chat/bubble/content_item.h"

// The sticker in a bubble. A premium one that somebody else has sent plays its effect once, when it is first seen.
class StickerItem : public ContentItem
{
    Q_OBJECT
    QML_ELEMENT

public:
    using ContentItem::ContentItem;

protected:
    void componentComplete() override;

private:
    void see();

    QMetaObject::Connection m_watching;
};
