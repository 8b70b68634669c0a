#pragma once

#include "screens/chat/bubble/content_item.h"
#include "utils/turns.h"

#include <QCoroTask>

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
    bool isSeen() const;
    void see();
    QCoro::Task<> play(MessagePtr message);

    QMetaObject::Connection m_watching;
    Turns m_life;
};
