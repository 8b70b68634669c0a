#pragma once

#include "apart/film_messages.h"
#include "apart/small_program.h"
#include "platform/trial.h"

// The small program that plays films and sounds. Its first process starts one for each player. On the program's thread.
class PlayerProgram
{
public:
    PlayerProgram() = default;
    virtual ~PlayerProgram();
    Q_DISABLE_COPY_MOVE(PlayerProgram)

    // Its socket belongs to the caller. When there can be no player, nobody is at the other end.
    virtual int start(const film::Birth &player);
    virtual void end(quint32 player);               // whatever it does
    Trial::Blame blameFor(quint32 player);          // that has ended by itself: what its film has to do with it
    static quint32 newNumber();

private:
    bool isRunning() const;
    void leave();

    SmallProgram m_first;
};
