#pragma once

#include "media_core.pb.h"
#include "utils/worker.h"

#include <QHash>
#include <QMutex>
#include <QVideoFrame>

namespace lk = livekit::proto;

// LiveKit's client core: a shared library that takes requests and sends events. A process has one, from its first call
// on, as it can't be unloaded.
class MediaCore : public QObject
{
public:
    using Handle = uint64_t;                                // of one of the core's objects; 0 is none

    // Its children hear of everything, on the program's thread.
    class Listener : public QObject
    {
    public:
        explicit Listener(MediaCore &core) : QObject(&core) {}
        virtual void hear(const lk::FfiEvent &event) = 0;
        virtual void see(Handle stream, const QVideoFrame &picture) = 0;
    };

    static MediaCore *instance();                           // null when its file is missing or can't be loaded
    ~MediaCore() override;

    // From any thread. It answers at once; what takes time comes as an event later, with the answer's async id.
    lk::FfiResponse request(const lk::FfiRequest &request) const;
    void drop(Handle handle) const { m_functions.drop(handle); }
    Worker &worker() { return *m_worker; }                  // for requests that would cost the window a frame

private:
    struct Functions
    {
        void (*initialize)(void (*)(const uint8_t *, size_t), bool capturesLogs, const char *sdk, const char *version);
        Handle (*request)(const uint8_t *data, size_t size, const uint8_t **answer, size_t *answerSize);
        bool (*drop)(Handle handle);
        void (*dispose)();
    };

    explicit MediaCore(const Functions &functions);
    static void receive(const uint8_t *data, size_t size);  // on the core's threads
    void keepPicture(const lk::VideoStreamEvent &event);
    void showPictures();
    void tell(const std::function<void(Listener &)> &what);

    const Functions m_functions;
    std::unique_ptr<Worker> m_worker = std::make_unique<Worker>();
    QMutex m_picturesLock;
    QHash<Handle, QVideoFrame> m_pictures;                  // the newest of each stream: a busy window skips the others
};

// The core's objects that one room uses. They are given back with it.
class CoreHandles
{
public:
    explicit CoreHandles(MediaCore &core) : m_core(core) {}
    ~CoreHandles();
    CoreHandles(const CoreHandles &) = delete;

    MediaCore::Handle own(MediaCore::Handle handle);
    MediaCore::Handle own(const lk::FfiOwnedHandle &handle) { return own(handle.id()); }
    void drop(MediaCore::Handle handle);

private:
    MediaCore &m_core;
    QList<MediaCore::Handle> m_handles;                     // the newest first
};
