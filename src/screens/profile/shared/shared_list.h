#pragma once

#include "shared_in_chat.h"

#include <QPointer>

class SessionProviders;

// One kind of what was shared in a chat, on a page of its own.
class SharedList : public QObject
{
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(SharedInChat *source READ source WRITE setSource NOTIFY sourceChanged)       // given once
    Q_PROPERTY(QAbstractItemModel *rows READ rows CONSTANT)
    Q_PROPERTY(bool isClosed MEMBER m_isClosed NOTIFY closedChanged)        // the chat waits for its PIN, or is there no more

public:
    SharedInChat *source() const { return m_source; }
    void setSource(SharedInChat *source);
    QAbstractItemModel *rows() { return &m_rows; }

signals:
    void sourceChanged();
    void closedChanged();

protected:
    virtual void follow() = 0;                              // at first, and after each change
    virtual void followOlderMedia() {}                      // a further page of them has come
    virtual void forget(const QList<qint64> &) {}           // these were deleted
    SessionProviders &providers() const;

    std::shared_ptr<SharedAttachments> m_shared;
    SharedRows m_rows;

private:
    void followChat();

    QPointer<SharedInChat> m_source;
    bool m_isClosed = false;
};

class SharedFileRows : public SharedList
{
    Q_OBJECT
    QML_ELEMENT

protected:
    void follow() override;
};

class SharedSoundRows : public SharedList
{
    Q_OBJECT
    QML_ELEMENT

public:
    Q_INVOKABLE void play(qint64 attachmentId);             // again: pauses, and goes on

protected:
    void follow() override;
};
