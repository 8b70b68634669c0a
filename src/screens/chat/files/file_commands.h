#pragma once

#include "file_card.h"
#include "providers/media/file_transfer.h"
#include "widgets/toast/app_toast.h"

#include <QCoroTask>

class AttachmentFiles;
class SessionProviders;
class Texts;

// What the user does with the files of an open chat's messages, question by question. The work goes on when the chat is
// closed, and its end is told there, too.
class FileCommands : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to an open chat")

public:
    FileCommands(SessionProviders &providers, AppToast &toast, const Texts &texts);

    Q_INVOKABLE FileTransfer transferOf(qint64 id) const;

    // A document: is it to be opened at all, then how
    Q_INVOKABLE void open(const FileCard &file);
    Q_INVOKABLE void confirm(const FileCard &file, bool isRemembered);
    Q_INVOKABLE void openWithSystem(const FileCard &file) { openNow(file.file); }
    Q_INVOKABLE void keep(const FileCard &file) { keepNow(file.file); }

    // Of a message, or of all of its album
    void openFirst(const Message &message, const MessageList &album);
    void save(const Message &message, const MessageList &album);
    void share(const Message &message, const MessageList &album);
    void copyPictures(const Message &message, const MessageList &album);        // of several the user chooses
    Q_INVOKABLE void copyChosen(const QVariantList &pictures);

signals:
    void transferChanged(qint64 id);
    void formatQuestionWanted(const FileCard &file);
    void fileChoiceWanted(const FileCard &file);
    void pictureChoiceWanted(const QVariantList &pictures);                     // pictureChoices

private:
    QCoro::Task<> openNow(Attachment file);
    QCoro::Task<> keepNow(Attachment file);
    QCoro::Task<> copyNow(QList<Attachment> pictures);
    QCoro::Task<> shareNow(QList<Attachment> files);

    SessionProviders &m_providers;
    AttachmentFiles &m_files;
    AppToast &m_toast;
    const Texts &m_texts;
};
