#pragma once

#include "decoder_process.h"

#include <memory>
#include <vector>

// The processes that read pictures for the screen. For all threads.
class PictureDecoders
{
public:
    static PictureDecoders &current();

    void begin();                                   // the first one, before anybody waits for it
    std::shared_ptr<DecoderProcess> take();         // for the caller alone, until it lets go
    std::shared_ptr<DecoderProcess> forMoving();    // one for all that move, as they stay open

private:
    void putBack(std::unique_ptr<DecoderProcess> process);

    QMutex m_mutex;
    std::vector<std::unique_ptr<DecoderProcess>> m_idle;
    std::weak_ptr<DecoderProcess> m_moving;
};
