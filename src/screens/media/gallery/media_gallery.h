#pragma once

#include "gallery_content.h"
#include "screens/media/viewer/watched_film.h"

class AttachmentFiles;
class QQmlEngine;

// The shared pictures and films of a chat over the whole window, and what can be done with the one that is seen.
//
//   co_await MediaGallery::show(engine, {.attachments = media, .initialIndex = 3, .onDelete = ...});
class MediaGallery : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(GalleryContent content MEMBER m_content WRITE setContent NOTIFY contentChanged)
    Q_PROPERTY(QVariantList media READ media NOTIFY contentChanged)                 // mediaTiles
    Q_PROPERTY(WatchedFilm *film MEMBER m_film NOTIFY contentChanged)               // the one player, given by the view
    Q_PROPERTY(int filmIndex MEMBER m_filmIndex NOTIFY turned)                      // whose it is; -1 nobody's
    Q_PROPERTY(int index MEMBER m_index NOTIFY turned)
    Q_PROPERTY(bool isFilm READ isFilm NOTIFY turned)
    Q_PROPERTY(QString place READ place NOTIFY turned)                              // "2 / 5"; null for a single one
    Q_PROPERTY(QString date READ date NOTIFY turned)
    Q_PROPERTY(bool canForward READ canForward NOTIFY contentChanged)
    Q_PROPERTY(bool canOpenInChat READ canOpenInChat NOTIFY contentChanged)
    Q_PROPERTY(bool isBusy MEMBER m_isBusy NOTIFY busyChanged)

public:
    using QObject::QObject;
    ~MediaGallery() override { leave(); }

    static QCoro::Task<> show(QQmlEngine &engine, GalleryContent content);          // until it is closed
    static QString dateText(const QDateTime &date, const QDateTime &now);           // "7 мар, 09:05"

    Q_INVOKABLE void turnTo(int index);
    Q_INVOKABLE void save();
    Q_INVOKABLE void copy();
    Q_INVOKABLE void share();
    Q_INVOKABLE void remove();
    Q_INVOKABLE void forward();
    Q_INVOKABLE void openInChat();
    Q_INVOKABLE void leave();                       // it closes: what comes later is of no interest
    Q_INVOKABLE void dropDeleted();

    void setContent(const GalleryContent &content);
    QVariantList media() const;
    bool isFilm() const { return current().isVideo(); }
    QString place() const;
    QString date() const;
    bool canForward() const { return bool(m_content.onForward); }
    bool canOpenInChat() const { return bool(m_content.onOpenInChat); }

signals:
    void contentChanged();
    void turned();
    void busyChanged();
    void finished();                                // it is to close
    void othersDeleted();                           // not the one that is seen: they stay until dropDeleted()

private:
    Attachment current() const { return m_content.attachments.value(m_index); }
    QCoro::Task<> awaitClosing();
    void noteDeleted(const QList<qint64> &attachmentIds);
    QCoro::Task<> run(QCoro::Task<QString> (MediaGallery::*action)(Attachment));
    QCoro::Task<QString> saveNow(Attachment file);                                  // these answer what is said then
    QCoro::Task<QString> copyNow(Attachment picture);
    QCoro::Task<QString> shareNow(Attachment file);
    QCoro::Task<QString> removeNow(Attachment file);
    AttachmentFiles &files() const;

    GalleryContent m_content;
    QSet<qint64> m_deleted;
    WatchedFilm *m_film = nullptr;
    int m_index = 0;
    int m_filmIndex = -1;
    bool m_isBusy = false;
    Turns m_life;
};
