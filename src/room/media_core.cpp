#include "media_core.h"

#include <dlfcn.h>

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

// What stays in memory until it is given back: pictures, and whatever else another participant sends.
MediaCore::Handle passingIn(const lk::FfiEvent &all)
{
    const lk::RoomEvent &event = all.room_event();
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
        return all.video_stream_event().frame_received().buffer().handle().id();
    }
}

} // namespace

bool MediaCore::load(int file)
{
    void *const library = dlopen(("/proc/self/fd/" + std::to_string(file)).c_str(), RTLD_NOW);
    const auto find = [library]<typename F>(F &function, const char *name) {
        function = library ? reinterpret_cast<F>(dlsym(library, name)) : nullptr;
        return function != nullptr;
    };
    if (find(m_initialize, "livekit_ffi_initialize") && find(m_request, "livekit_ffi_request") && find(m_drop, "livekit_ffi_drop_handle"))
        return true;
    qWarning("📞 No media core: %s", dlerror());
    return false;
}

void MediaCore::begin()
{
    theCore = this;
    m_initialize(&MediaCore::receive, false, "cpp", "1.0");
}

lk::FfiResponse MediaCore::request(const lk::FfiRequest &request) const
{
    const std::string bytes = request.SerializeAsString();
    const uint8_t *data = nullptr;
    size_t size = 0;
    lk::FfiResponse answer;                                 // stays empty after a refusal, of which the core logs the reason
    if (const Handle handle = m_request(reinterpret_cast<const uint8_t *>(bytes.data()), bytes.size(), &data, &size)) {
        answer.ParseFromArray(data, int(size));
        drop(handle);
    }
    return answer;
}

void MediaCore::drop(Handle handle) const
{
    if (handle != 0)
        m_drop(handle);
}

void MediaCore::receive(const uint8_t *data, size_t size)
{
    const auto event = std::make_shared<lk::FfiEvent>();
    if (!event->ParseFromArray(data, int(size)))
        return;
    QMetaObject::invokeMethod(theCore, [event] {
        theCore->onEvent(*event);
        theCore->drop(passingIn(*event));
    }, Qt::QueuedConnection);
}
