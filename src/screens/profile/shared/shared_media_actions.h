#pragma once

#include "models/attachment.h"
#include "utils/deferred.h"

#include <QPointer>
#include <QQmlEngine>

class SessionProviders;
class SharedAttachments;

// For whom a shared picture's message is to be deleted. The sheet that asks answers it.
struct MediumDeletion
{
    Q_GADGET
    QML_VALUE_TYPE(mediumDeletion)
    Q_PROPERTY(bool isMine MEMBER isMine CONSTANT)
    Q_PROPERTY(QString loss MEMBER loss CONSTANT)

public:
    bool isMine = false;
    QString loss;                                           // what the rest of its album loses; empty = nothing
    mutable Deferred<std::optional<bool>> isForAll = {};    // none: it stays

    Q_INVOKABLE void choose(bool forAll) const { isForAll.resolve(forAll); }
    Q_INVOKABLE void dismiss() const { isForAll.resolve(std::nullopt); }
};

// What is done with the pictures and films of a chat, from a grid or from the gallery. It goes on when these are closed.
class SharedMediaActions
{
public:
    SharedMediaActions(QQmlEngine *engine, std::shared_ptr<SharedAttachments> shared);

    // Until it is closed, or one of them is deleted, or the chat is locked. With `openInChat` it also tells dates.
    QCoro::Task<> showGallery(QList<Attachment> files, int index, std::function<void(qint64 messageId)> openInChat = {}) const;

    // False when it has failed; a user who changes their mind is no failure.
    QCoro::Task<bool> forwardAttachments(QList<Attachment> files) const;
    QCoro::Task<bool> deleteGalleryAttachment(Attachment file) const;       // asks first; answers whether it has gone

private:
    QList<qint64> messageIdsForAttachments(const QList<Attachment> &files) const;       // the oldest first
    SessionProviders &providers() const;

    QPointer<QQmlEngine> m_engine;
    std::shared_ptr<SharedAttachments> m_shared;
};
