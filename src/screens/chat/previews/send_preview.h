#pragma once

#include "previewed_files.h"
#include "send_previews.h"
#include "utils/deferred.h"

// One open preview: what it shows, and what the user makes of it.
class SendPreview : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("made by SendPreviews")
    Q_PROPERTY(PreviewedFiles *files READ files CONSTANT)
    Q_PROPERTY(PreviewedFile file READ file NOTIFY edited)                      // the only one
    Q_PROPERTY(QString summary MEMBER summary NOTIFY edited)                    // of the files, below the title
    Q_PROPERTY(QString caption MEMBER m_caption NOTIFY captionChanged)          // custom emoji as tokens
    Q_PROPERTY(KnownEmoji knownEmoji MEMBER m_knownEmoji CONSTANT)              // that these may stand for
    Q_PROPERTY(bool isCompressing READ isCompressing WRITE setCompressing NOTIFY wayChanged)
    Q_PROPERTY(bool goesAsFiles MEMBER goesAsFiles CONSTANT)                    // untouched: there is nothing to compress
    Q_PROPERTY(bool isGrouping READ isGrouping WRITE setGrouping NOTIFY wayChanged)

public:
    SendPreview(const QList<PreviewedFile> &files, bool isCompressing, const EncodedText &caption = {});
    ~SendPreview() override { cancel(); }

    PreviewedFiles *files() { return &m_files; }
    PreviewedFile file() const { return m_files.first(); }
    void showEdited(const PreviewedFile &picture, const QString &summary);      // in place of the only file; it goes as it is
    bool isCompressing() const { return m_isCompressing; }
    void setCompressing(bool compressing);                      // whole files don't go as an album
    bool isGrouping() const { return m_isGrouping && m_isCompressing; }
    void setGrouping(bool grouping);

    Q_INVOKABLE void edit() { emit editWanted(); }
    Q_INVOKABLE void send();
    Q_INVOKABLE void cancel() { answer({}); }
    bool isOver() const { return m_isOver; }
    EncodedText caption() const { return encodeCustomEmoji(m_caption.trimmed(), m_knownEmoji); }
    Q_INVOKABLE void release() { deleteLater(); }               // the dialog is gone

    QString summary;
    bool goesAsFiles = false;
    Deferred<std::optional<SendChoice>> choice;

signals:
    void captionChanged();
    void wayChanged();
    void editWanted();
    void edited();
    void ending();                              // what was opened from the dialog goes first
    void over();                                                // the dialog may go

private:
    void answer(const std::optional<SendChoice> &choice);

    PreviewedFiles m_files;
    QString m_caption;
    KnownEmoji m_knownEmoji;
    bool m_isCompressing;
    bool m_isGrouping = true;
    bool m_isOver = false;
};
