#pragma once

#include <QStringList>

#include <cstdint>
#include <mutex>

#include <sys/types.h>

// A small program beside this one. It reads what strangers send, and may die of it, or be taken over. So its first process reads
// nothing: it loads what that takes, and starts a copy of itself for each thing. The copies end with the first process, and that
// ends with this program, however this one ends. For all threads.
class SmallProgram
{
public:
    enum File { Decoder, Player, Room, Ffmpeg, MediaCore };         // the last is a library, which Room loads

    static constexpr int socketHandle = 0;          // a process's end of its socket, which keeps messages whole
    static constexpr int cannotBeConfined = 3;      // its answer when it ends at once
    static bool canBeConfined();                    // else whoever needs the user's files hidden from it needn't start it

    // What the first process is told
    struct Order
    {
        enum Kind : std::uint32_t {
            Start,                                  // comes with a socket for the new copy
            End,                                    // whatever it does
            Mourn                                   // the same, and the answer is its Death
        };
        Kind kind;
        std::uint32_t copy;
    };
    struct Death                                    // as waitid() tells of it
    {
        std::uint32_t copy;
        std::int32_t code = 0, status = 0;          // 0: there was none
    };

    explicit SmallProgram(File file) : m_file(file) {}
    virtual ~SmallProgram() { leave(); }
    SmallProgram(const SmallProgram &) = delete;
    SmallProgram &operator=(const SmallProgram &) = delete;

    virtual int start(std::uint32_t copy);          // its socket belongs to the caller. Where there can be no copy, nobody is at the other end
    virtual void end(std::uint32_t copy);
    Death deathOf(std::uint32_t copy);              // that has ended by itself

    static std::uint32_t newNumber();               // for a copy, or for what it holds

    // The one that lay there when this program started: an update may have put another one in its place. -1: there is none
    static int handleOf(File file);
    static QStringList environment();               // what they need of the user's variables; others may hold passwords

private:
    void load();
    bool isRunning() const;
    void leave();

    const File m_file;
    std::mutex m_mutex;
    pid_t m_first = -1;
    int m_socket = -1;
};
