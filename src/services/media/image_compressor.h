#pragma once

#include <QCoroTask>
#include <QString>

// Prepares pictures for sending on a worker thread, and tells kinds of files by their extension.
class ImageCompressor
{
public:
    explicit ImageCompressor(const QString &folder) : m_folder(folder) {}   // for what it writes

    static bool isImage(const QString &path);
    static bool isAudio(const QString &path);
    static bool isVideo(const QString &path);

    // The path of the new file; null = not possible, keep the old one. Never fail.
    QCoro::Task<QString> compressImage(QString path) const;         // a JPEG, its longer side at most 1920 pixels
    QCoro::Task<QString> normalizeExif(QString path) const;         // upright, without a rotation mark

private:
    QString m_folder;
};
