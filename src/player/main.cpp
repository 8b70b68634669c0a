#include "apart/message_socket.h"
#include "apart/small_program.h"
#include "confined/process.h"
#include "confined/sound_gate.h"
#include "confined/system_calls.h"
#include "player.h"

#include <clocale>
#include <cstdio>

#include <fcntl.h>
#include <unistd.h>

// Plays films and sounds for the program. They come from strangers: each is played by a process of its own, which may crash or
// take too much time or memory. The program sees that it has gone.

namespace {

bool confine(const std::string &soundOutput)
{
    SystemCalls calls;
    calls.allow({SCMP_SYS(poll), SCMP_SYS(ppoll), SCMP_SYS(recvfrom), SCMP_SYS(pipe2)});
    if (!soundOutput.empty()) {
        calls.allow(SCMP_SYS(sendmsg));                     // to the sound server, with memory of its own
        for (const int order : {F_GETFD, F_SETFD, F_SETFL})     // without which its library gives up the whole process
            calls.allow(SCMP_SYS(fcntl), SCMP_A1(SCMP_CMP_EQ, scmp_datum_t(order)));
    }
    if (soundOutput == "pipewire")
        calls.allow({SCMP_SYS(epoll_wait), SCMP_SYS(epoll_pwait), SCMP_SYS(epoll_ctl), SCMP_SYS(timerfd_settime)});
    if (soundOutput == "alsa") {
        calls.allow({SCMP_SYS(semop), SCMP_SYS(semtimedop)});
        calls.allow(SCMP_SYS(ioctl), SCMP_A1(SCMP_CMP_MASKED_EQ, 0xff00, 'A' << 8));           // the sound card
        calls.allow(SCMP_SYS(ioctl), SCMP_A1(SCMP_CMP_MASKED_EQ, 0xfff0, 'T' << 8 | 0xa0));     // its timer
    }
    return calls.allowNoOther();
}

// The sound server may be started by whoever needs it: its memory has no limit yet, which that would inherit.
void play()
{
    film::Start start;
    int none;
    if (!receiveMessage(SmallProgram::socketHandle, start, none))
        return;
    const int log = fcntl(STDERR_FILENO, F_DUPFD_CLOEXEC, 0);
    confined::beSilent();
    if (start.hasSound)
        openSoundGate();
    Player player(start.kind, start.hasSound);
    if (start.hasSound) {
        player.openSound();
        closeSoundGate();
    }
    const std::string output = player.soundOutput();
    confined::endFirst();
    const rlim_t memory = start.kind == film::Start::Film ? film::mostBytes : film::mostBytesOfSmall;
    confined::limitMemory(memory, memory);
    if (!confine(output)) {
        dprintf(log, "nothing is played: the system can't confine what reads it\n");
        _exit(SmallProgram::cannotBeConfined);
    }
    close(log);
    confined::letFilesGrow(0);                              // the log may be one
    player.serve();
}

} // namespace

int main()
{
    confined::begin("kolta-player");                        // loading the engine takes longer than all else
    std::setlocale(LC_NUMERIC, "C");                        // the engine wants its numbers with a point
    confined::startCopies(play);
}
