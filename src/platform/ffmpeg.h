#pragma once

#include "trial.h"
#include "utils/deferred.h"

#include <QObject>
#include <QPointer>
#include <QSize>

#include <chrono>
#include <functional>

class QProcess;

// The machine's ffmpeg and ffprobe, as kolta-ffmpeg runs them. They end with this object. Where there are none, or they fail, there
// is no result.
class Ffmpeg : public QObject
{
public:
    ~Ffmpeg() override;

    struct Info
    {
        QSize size;                         // as it is seen; empty: it has no picture
        std::chrono::milliseconds duration{0};
    };
    QCoro::Task<std::optional<Info>> getMediaInfo(QString path, std::chrono::milliseconds limit = std::chrono::seconds(5));

    using Listener = std::function<void(const QByteArray &line)>;
    struct Run
    {
        QPointer<QProcess> process;
        Deferred<std::optional<QByteArray>> output;         // absent when the program failed
        std::shared_ptr<Trial::Blame> blame = std::make_shared<Trial::Blame>(Trial::None);       // of the film, for that
    };
    struct Files                            // all that it sees of the user's
    {
        QString film, result;               // either may be missing; of one's own films it may be their folder
        bool areOwn = false;                // from the user's camera: read also where nothing can be hidden
    };
    Run start(const Files &files, const QString &program, const QStringList &arguments, std::chrono::milliseconds limit,
              const Listener &listener = nullptr);

    // Comes before the user's PATH: one from elsewhere, as conda's, can't reach the libraries that lie beside it.
    static inline QString systemFolder = QStringLiteral("/usr/bin");

    // Where the system can't hide the user's files from them, they read only what is the user's own. Called once for that, or where one is
    // missing.
    static inline std::function<void(bool isThere)> onRefusal;

    // Parts of command lines
    static QStringList quietly();
    static QStringList input(const QString &path);          // a film that somebody may have sent
    static QString address(const QString &path);
};
