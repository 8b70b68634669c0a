#pragma once

#include "apart/shared_memory.h"
#include "decoder_process.h"

#include <QHash>
#include <QImage>

#include <memory>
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

    // One thread at a time. `file` is a number of the caller's.
    Film draw(quint32 file, const QString &path, const QList<int> &frames = {}, QSize pixels = {});
    void forget(quint32 file);                      // on any thread

private:
    template<typename Answer>
    std::optional<Answer> ask(const decoder::Request &request, int handle);
    Film known(quint32 file);
    std::optional<Film> tryToDraw(quint32 file, const QString &path, const QList<int> &frames, QSize pixels);
    void begin();
    void end();

    const std::stop_token m_stop;
    const SharedMemory m_memory{8 << 20};           // for frames
    QMutex m_mutex;                                 // for the two that forget() uses
    std::unique_ptr<DecoderProcess> m_process;
    QHash<quint32, Film> m_open;                    // what the process holds, without frames
};
