#pragma once

#include "utils/animator_messages.h"

#include <QHash>
#include <QImage>
#include <QMutex>
#include <QSet>

#include <optional>
#include <stop_token>

// Draws Lottie files in a process of its own: they come from strangers, and some are made to kill whatever draws them, or to
// keep it busy for ever. The process begins when it is needed, and again after such a file.
class Animator
{
public:
    struct Film
    {
        int frameCount = 0;                         // 0: it can't be drawn
        double rate = 0;                            // frames a second
        QList<QImage> frames;                       // the first of those that were asked for, one at least
    };

    explicit Animator(std::stop_token stop) : m_stop(std::move(stop)) {}      // then nobody waits for a picture any more
    ~Animator();

    // One thread at a time. `file` is a number of the caller's.
    Film draw(quint32 file, const QString &path, const QList<int> &frames = {}, QSize pixels = {});
    void forget(quint32 file);                      // on any thread

private:
    bool start();
    void end();
    std::optional<animator::Answer> ask(const animator::Request &request);
    Film known(quint32 file);
    std::optional<Film> tryToDraw(quint32 file, const QString &path, const QList<int> &frames, QSize pixels);

    const std::stop_token m_stop;
    QMutex m_mutex;                                 // for the two that forget() uses
    int m_socket = -1;
    QHash<quint32, Film> m_open;                    // what the process holds, without frames
    pid_t m_process = -1;
    uchar *m_memory = nullptr;
    QSet<QString> m_refused;                        // what it died of
};
