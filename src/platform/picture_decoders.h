#pragma once

#include "decoder_process.h"
#include "utils/clock.h"

#include <memory>
#include <vector>

// The processes that read pictures: as many as are wanted at a time, and one until then. For all threads.
class PictureDecoders
{
public:
    static PictureDecoders &current();

    void begin();                                   // the first one, before anybody waits for it
    std::shared_ptr<DecoderProcess> take();         // for the caller alone, until it lets go
    std::shared_ptr<DecoderProcess> forMoving();    // one for all that move, as they stay open

private:
    void putBack(std::unique_ptr<DecoderProcess> process);
    void planRest();
    void rest();                                    // all but one end when nothing has been read for a while

    QMutex m_mutex;
    std::vector<std::unique_ptr<DecoderProcess>> m_idle;        // the one that was used last stands at the end
    std::weak_ptr<DecoderProcess> m_moving;
    milliseconds m_lastUse{0};
    bool m_isRestPlanned = false;
};
