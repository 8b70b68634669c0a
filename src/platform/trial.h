#pragma once

#include <QString>

// Who is to blame when the process that should read a file has ended, and whether another one tries it again. The only judge of
// that: what a process has died of is unreadable from then on.
class Trial
{
public:
    // What the file has to do with it
    enum Blame {
        None,                                       // it was the turn of another one, or of none
        Perhaps,                                    // something has killed the process, or it stood still: the machine's memory may be full
        Surely
    };
    static Blame blameFor(int code, int status);    // as waitid() says it; 0: there was no process

    explicit Trial(const QString &name) : m_name(name) {}               // which tells files apart

    bool isWorthOne() const;                        // an attempt
    bool isAlone() const;                           // the next one needs a process that has seen no other file
    void fail(Blame blame, bool hadOthers = false); // files, one of which may have left harm behind, or taken the memory
    void forgive() { m_failures = m_blames = 0; }

private:
    const QString m_name;
    int m_failures = 0, m_blames = 0;               // in a row
};
