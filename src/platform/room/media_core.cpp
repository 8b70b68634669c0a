#include "media_core.h"

#include "core_pictures.h"

#include <QLibrary>
#include <QReadWriteLock>

// The core is built as a module of Node's, and wants these functions to exist when it is loaded. It never calls them here.
#define NODE(name) extern "C" [[gnu::visibility("default")]] void napi_##name() { std::abort(); }
NODE(add_env_cleanup_hook) NODE(call_function) NODE(call_threadsafe_function) NODE(coerce_to_string)
NODE(create_arraybuffer) NODE(create_bigint_words) NODE(create_error) NODE(create_external_arraybuffer)
NODE(create_function) NODE(create_object) NODE(create_promise) NODE(create_reference) NODE(create_string_utf8)
NODE(create_threadsafe_function) NODE(create_typedarray) NODE(define_class) NODE(delete_reference)
NODE(fatal_exception) NODE(get_and_clear_last_exception) NODE(get_cb_info) NODE(get_global) NODE(get_named_property)
NODE(get_prototype) NODE(get_reference_value) NODE(get_typedarray_info) NODE(get_undefined)
NODE(get_value_bigint_words) NODE(get_value_bool) NODE(get_value_string_utf8) NODE(get_value_uint32) NODE(is_error)
NODE(is_exception_pending) NODE(reference_unref) NODE(reject_deferred) NODE(release_threadsafe_function)
NODE(remove_env_cleanup_hook) NODE(resolve_deferred) NODE(set_named_property) NODE(strict_equals) NODE(throw)
NODE(throw_error) NODE(typeof) NODE(unref_threadsafe_function) NODE(unwrap) NODE(wrap)

namespace {

MediaCore *theCore = nullptr;
QReadWriteLock theCoreLock;                                 // it doesn't go while one of its threads tells something

// What another participant sends besides sound and pictures. It stays in memory until it is given back.
MediaCore::Handle unwantedIn(const lk::RoomEvent &event)
{
    switch (event.message_case()) {
    case lk::RoomEvent::kDataPacketReceived:
        return event.data_packet_received().user().data().handle().id();
    case lk::RoomEvent::kByteStreamOpened:
        return event.byte_stream_opened().reader().handle().id();
    case lk::RoomEvent::kTextStreamOpened:
        return event.text_stream_opened().reader().handle().id();
    case lk::RoomEvent::kDataTrackPublished:
        return event.data_track_published().track().handle().id();
    default:
        return 0;
    }
}

} // namespace

MediaCore *MediaCore::instance()
{
    if (theCore)
        return theCore;
    QLibrary library(QCoreApplication::applicationDirPath() + QStringLiteral("/media-core/media-core.so"));
    const auto find = [&library]<typename F>(F &function, const char *name) {
        function = reinterpret_cast<F>(library.resolve(name));
        return function != nullptr;
    };
    Functions functions;
    if (!find(functions.initialize, "livekit_ffi_initialize") || !find(functions.request, "livekit_ffi_request")
        || !find(functions.drop, "livekit_ffi_drop_handle") || !find(functions.dispose, "livekit_ffi_dispose")) {
        qInfo("📞 No media core: %s", qUtf8Printable(library.errorString()));
        return nullptr;
    }
    theCore = new MediaCore(functions);
    functions.initialize(&MediaCore::receive, false, "cpp", "1.0");
    qAddPostRoutine([] { delete theCore; });
    return theCore;
}

MediaCore::MediaCore(const Functions &functions) : m_functions(functions) {}

MediaCore::~MediaCore()
{
    {
        const QWriteLocker lock(&theCoreLock);
        theCore = nullptr;
    }
    qDeleteAll(QObjectList(children()));
    m_worker.reset();
    m_functions.dispose();                                  // leaves every room; no request may follow
}

lk::FfiResponse MediaCore::request(const lk::FfiRequest &request) const
{
    const std::string bytes = request.SerializeAsString();
    const uint8_t *data = nullptr;
    size_t size = 0;
    lk::FfiResponse answer;                                 // stays empty after a refusal, of which the core logs the reason
    if (const Handle handle = m_functions.request(reinterpret_cast<const uint8_t *>(bytes.data()), bytes.size(), &data, &size)) {
        answer.ParseFromArray(data, int(size));
        drop(handle);
    }
    return answer;
}

void MediaCore::receive(const uint8_t *data, size_t size)
{
    const auto event = std::make_shared<lk::FfiEvent>();
    const QReadLocker lock(&theCoreLock);
    if (!theCore || !event->ParseFromArray(data, int(size)))
        return;
    if (event->has_video_stream_event())
        return theCore->keepPicture(event->video_stream_event());
    if (const Handle unwanted = unwantedIn(event->room_event())) {
        theCore->drop(unwanted);
        return;
    }
    QMetaObject::invokeMethod(theCore, [event] { theCore->tell([&](Listener &listener) { listener.hear(*event); }); },
                              Qt::QueuedConnection);
}

void MediaCore::keepPicture(const lk::VideoStreamEvent &event)
{
    if (!event.has_frame_received())
        return;
    const QVideoFrame picture = copiedPicture(event.frame_received());
    drop(event.frame_received().buffer().handle().id());
    if (!picture.isValid())
        return;
    const QMutexLocker lock(&m_picturesLock);
    if (m_pictures.isEmpty())
        QMetaObject::invokeMethod(this, [this] { showPictures(); }, Qt::QueuedConnection);
    m_pictures.insert(event.stream_handle(), picture);
}

void MediaCore::showPictures()
{
    QMutexLocker lock(&m_picturesLock);
    const QHash<Handle, QVideoFrame> pictures = std::exchange(m_pictures, {});
    lock.unlock();
    for (auto picture = pictures.begin(); picture != pictures.end(); ++picture)
        tell([&](Listener &listener) { listener.see(picture.key(), picture.value()); });
}

// Listeners go by deleteLater() alone.
void MediaCore::tell(const std::function<void(Listener &)> &what)
{
    for (QObject *listener : QObjectList(children()))
        what(*static_cast<Listener *>(listener));
}

// On the worker: after the pictures that are still on their way, and closing the sound devices takes its time.
CoreHandles::~CoreHandles()
{
    m_core.worker().run([&core = m_core, handles = m_handles] {
        for (const MediaCore::Handle handle : handles)
            core.drop(handle);
    });
}

MediaCore::Handle CoreHandles::own(MediaCore::Handle handle)
{
    if (handle != 0)
        m_handles.prepend(handle);
    return handle;
}

void CoreHandles::drop(MediaCore::Handle handle)
{
    if (m_handles.removeOne(handle))
        m_core.drop(handle);
}
