#pragma once

#include "media_tools.h"
#include "utils/deferred.h"

#include <QObject>
#include <QPointer>

#include <chrono>

class QProcess;

// Reads and re-encodes videos with the machine's ffmpeg, in processes of its own. Where there is none, or it fails,
// the operations have no result.
class VideoTranscoder : public QObject
{
public:
    explicit VideoTranscoder(const QString &folder) : m_folder(folder) {}       // for what it writes
    ~VideoTranscoder() override;

    struct Info
    {
        QSize size;                         // as stored, before it is turned
        std::chrono::milliseconds duration{0};
    };
    QCoro::Task<std::optional<Info>> getMediaInfo(QString path);

    struct Quality
    {
        QSize box;                          // for a wide video; a tall one has it upright. Empty: 720 pixels on its shorter side
        int frameRate = 0;                  // at most; 0 = as it is
        int megabits = 0;                   // a second, at most; 0 = what it takes
    };
    // The path of the copy; null = none. One at a time.
    QCoro::Task<QString> compress(QString path, Quality quality, std::chrono::milliseconds duration,
                                  MediaTools::Progress progress);
    void cancel();

    QCoro::Task<QString> getThumbnail(QString path);        // a JPEG of a telling picture from the beginning

private:
    using Listener = std::function<void(const QByteArray &line)>;
    struct Run
    {
        QPointer<QProcess> process;
        Deferred<std::optional<QByteArray>> output;         // absent when the program failed
    };
    Run start(const QString &program, const QStringList &arguments, std::chrono::milliseconds limit,
              const Listener &listener = nullptr);

    const QString m_folder;
    QPointer<QProcess> m_compression;
};
