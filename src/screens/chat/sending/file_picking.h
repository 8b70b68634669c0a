#pragma once

#include "screens/chat/previews/previewed_file.h"
#include "utils/clock.h"

#include <QCoroTask>

class FileSending;
class SendPreviews;
class SessionProviders;
class Texts;

// What the attach button does: lets the user choose files, shows them as they will go, and sends them.
class FilePicking : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to an open chat")

public:
    FilePicking(SessionProviders &providers, const Texts &texts, FileSending &files, SendPreviews &previews, QObject *parent = nullptr);

    // Any files, in fact. `sendOriginal`: pictures and videos go untouched, as documents.
    Q_INVOKABLE void pickPhotoVideo(bool sendOriginal = false);
    Q_INVOKABLE void pickDocument();
    Q_INVOKABLE void sendDocument(const QString &path);

signals:
    void documentPicked(const PreviewedFile &file, const QString &size);     // the user is asked whether to send it

private:
    QCoro::Task<> pickFiles(bool sendOriginal);
    QCoro::Task<> pickFile();
    QCoro::Task<> sendMedium(QString path, bool sendOriginal);
    QCoro::Task<> sendFile(QString path, QDateTime pickedAt = Clock::current().now());
    QCoro::Task<> sendSeveral(QStringList paths, bool sendOriginal);

    SessionProviders &m_providers;
    const Texts &m_texts;
    FileSending &m_files;
    SendPreviews &m_previews;
    bool m_isChoosing = false;              // the desktop's dialog is open
};
