#pragma once

#include "utils/turnstile.h"

#include <QCoroTask>
#include <QQmlEngine>

class AppToast;
class FileSending;
class MediaTools;
class SendPreviews;
class Texts;

// Brings files from outside into an open chat, after the user has seen them.
class FileDrop : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to an open chat")
    Q_PROPERTY(bool isPreparing READ isPreparing NOTIFY preparingChanged)       // a picture that is shown in a moment

public:
    FileDrop(FileSending &files, SendPreviews &previews, MediaTools &tools, AppToast &toast, const Texts &texts, QObject *parent = nullptr);

    bool isPreparing() const { return m_preparing > 0; }
    Q_INVOKABLE bool enter(const QList<QUrl> &addresses);   // they hover over the chat; false: there is nothing to send
    Q_INVOKABLE void drop(const QList<QUrl> &addresses);
    void drop(QStringList paths);                           // they join what is open in a preview

    // One picture or video: of a picture the user sees what its smaller copy saves, and that copy goes.
    QCoro::Task<> showMedium(QString path);

signals:
    void preparingChanged();

private:
    QCoro::Task<QString> compress(QString path);
    QCoro::Task<> show(QStringList paths);
    QCoro::Task<> showFiles(QStringList paths);
    QStringList takeOpen();

    FileSending &m_files;
    SendPreviews &m_previews;
    MediaTools &m_tools;
    AppToast &m_toast;
    const Texts &m_texts;
    int m_preparing = 0;
    Turnstile m_drops{1};
    Turnstile::Pass m_opening;                              // of the drop whose preview is on its way
    QHash<QString, bool> m_untouched;                       // of those taken over from a preview; true: they go as documents
};
