#pragma once

#include "media_core.pb.h"

#include <QObject>

#include <functional>

namespace lk = livekit::proto;

// LiveKit's client core: a shared library that takes requests and sends events. It can't be unloaded, and what it has made
// goes with the process.
class MediaCore : public QObject
{
public:
    using Handle = uint64_t;                                // of one of the core's objects; 0 is none

    bool load(int file);                                    // false when it doesn't suit the machine
    void begin();                                           // its threads start

    // It answers at once; what takes time comes as an event later, with the answer's async id.
    lk::FfiResponse request(const lk::FfiRequest &request) const;
    void drop(Handle handle) const;

    std::function<void(const lk::FfiEvent &)> onEvent;

private:
    static void receive(const uint8_t *data, size_t size);  // on the core's threads

    void (*m_initialize)(void (*)(const uint8_t *, size_t), bool capturesLogs, const char *sdk, const char *version) = nullptr;
    Handle (*m_request)(const uint8_t *data, size_t size, const uint8_t **answer, size_t *answerSize) = nullptr;
    bool (*m_drop)(Handle handle) = nullptr;
};
