#pragma once

#include "apart/picture_passage.h"
#include "apart/room_messages.h"
#include "apart/small_program.h"
#include "utils/timer.h"

#include <QSocketNotifier>

// kolta-room: it is in one call for the program, and may die of what the others send there. Leaving takes its time, so this
// outlives the call that began it, and deletes itself.
class RoomProcess : public QObject
{
public:
    RoomProcess();
    ~RoomProcess() override;                                // the program ends: it is given a moment to leave

    void tell(const room::Wish &wish);
    void join(const room::Place &place);
    void leave();

    std::function<void(const room::News &)> onNews;
    std::function<void()> onEnd;                            // it has died, or hung; this goes by itself then

    // Who copies a picture keeps these until that is done.
    std::shared_ptr<const int> socket() const { return m_socket; }
    const std::shared_ptr<PicturePassage> othersPictures = std::make_shared<PicturePassage>(PicturePassage::Reading);
    const std::shared_ptr<PicturePassage> ownPictures = std::make_shared<PicturePassage>(PicturePassage::Filling);

private:
    static void closeSocket(const int *socket);
    bool hand(int handle);
    void hear();
    void watch();
    void end();
    void kill();

    std::optional<SmallProgram> m_program{std::in_place, SmallProgram::Room};
    const std::shared_ptr<const int> m_socket{new int(m_program->start(SmallProgram::newNumber())), closeSocket};
    QSocketNotifier m_ear;
    Timer m_patience;
    bool m_isAlive = true;
};
