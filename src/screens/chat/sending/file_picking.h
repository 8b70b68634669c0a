#pragma once

#include "models/message.h"

#include <QCoroTask>
#include <QQmlEngine>

class FileSending;
class SendPreviews;
class SessionProviders;
class Texts;

// A file that the user wants to send as it is, to be looked at before.
struct PickedDocument
{
    Q_GADGET
    QML_VALUE_TYPE(pickedDocument)
    Q_PROPERTY(QString name READ name CONSTANT)
    Q_PROPERTY(QString size READ sizeText CONSTANT)
    Q_PROPERTY(Kind kind READ kind CONSTANT)

public:
    enum Kind { Plain, Audio, Video };
    Q_ENUM(Kind)

    QString path;
    qint64 size = 0;

    QString name() const;
    QString sizeText() const;
    Kind kind() const;

    bool operator==(const PickedDocument &) const = default;
};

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
    Q_INVOKABLE void sendDocument(const PickedDocument &document);

signals:
    void documentPicked(const PickedDocument &document);    // the user is asked whether to send it

private:
    QCoro::Task<> pickFiles(bool sendOriginal);
    QCoro::Task<> pickFile();
    QCoro::Task<> sendMedium(QString path, bool sendOriginal);
    QCoro::Task<> sendFile(QString path);
    QCoro::Task<> sendSeveral(QStringList paths, bool sendOriginal);

    SessionProviders &m_providers;
    const Texts &m_texts;
    FileSending &m_files;
    SendPreviews &m_previews;
    bool m_isChoosing = false;              // the desktop's dialog is open
};
