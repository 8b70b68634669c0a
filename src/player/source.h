#pragma once

#include <atomic>
#include <cstdint>
#include <functional>

// What a film is read from: a file, or the program, which still fetches it. On the engine's threads.
class Source
{
public:
    Source(int handle, std::function<void()> changed);      // which is called when one of these is another:
    bool isFile() const { return m_isFile; }
    bool isWaiting() const { return m_isWaiting; }          // for what has yet to arrive
    bool isBroken() const { return m_isBroken; }            // nothing more will

    void begin();
    std::int64_t read(char *buffer, std::uint64_t most);    // -1: it can't be
    std::int64_t seek(std::int64_t position) { return m_position = position; }
    std::int64_t size() const { return m_size; }            // -1: nobody knows

private:
    std::int64_t ask(std::int64_t position, void *answer, std::uint32_t most);
    std::int64_t hear(void *answer, std::uint32_t most);
    void set(std::atomic<bool> &fact, bool is);

    const int m_handle;
    const bool m_isFile;
    const std::function<void()> m_changed;
    std::int64_t m_position = 0, m_size = -1;
    std::atomic<bool> m_isWaiting = false, m_isBroken = false;
};
