#pragma once

#include "models/attachment.h"
#include "utils/deferred.h"

#include <QtQml/qqmlregistration.h>

#include <functional>

class SharedAttachments;

// The pictures and films of a chat, and what the screen that shows them does with one.
struct GalleryContent
{
    Q_GADGET
    QML_VALUE_TYPE(galleryContent)

public:
    QList<Attachment> attachments;
    int initialIndex = 0;
    std::shared_ptr<const SharedAttachments> source = {};                   // tells which have been deleted meanwhile
    std::function<QCoro::Task<bool>(Attachment)> onDelete;                  // asks first; answers whether it has gone
    std::function<void(const Attachment &)> onForward = {};                 // none: it isn't offered
    std::function<void(const Attachment &)> onOpenInChat = {};
    std::function<std::optional<QDateTime>(const Attachment &)> dateOf = {};
    Deferred<> closed = {};                                                 // whoever resolves it closes the gallery
};
