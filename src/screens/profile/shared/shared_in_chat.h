#pragma once

#include "shared_rows.h"

#include <QQmlParserStatus>
#include <QtQml/qqmlregistration.h>

class SharedAttachments;

// What was shared in a chat, for the card or the page that tells of that chat.
class SharedInChat : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(qint64 chatId MEMBER m_chatId WRITE setChatId NOTIFY changed)        // 0 = none: nothing is asked for
    Q_PROPERTY(QAbstractItemModel *preview READ preview CONSTANT)                   // the newest pictures and films
    Q_PROPERTY(qint64 mediaCount MEMBER m_mediaCount NOTIFY changed)                // 0 = there are none to show
    Q_PROPERTY(qint64 audioCount MEMBER m_audioCount NOTIFY changed)
    Q_PROPERTY(qint64 fileCount MEMBER m_fileCount NOTIFY changed)

public:
    using QObject::QObject;

    void setChatId(qint64 chatId);
    QAbstractItemModel *preview() { return &m_preview; }
    const std::shared_ptr<SharedAttachments> &attachments() const { return m_attachments; }

    Q_INVOKABLE void open(qint64 attachmentId);             // in the gallery

    void classBegin() override {}
    void componentComplete() override;

signals:
    void changed();
    void messageWanted(qint64 messageId);                   // in its chat; the gallery and the grid are closed

private:
    void start();
    void refresh();

    qint64 m_chatId = 0;
    bool m_isComplete = false;
    std::shared_ptr<SharedAttachments> m_attachments;       // also held by the pages, which take a moment to go
    SharedRows m_preview;
    qint64 m_mediaCount = 0;
    qint64 m_audioCount = 0;
    qint64 m_fileCount = 0;
};
