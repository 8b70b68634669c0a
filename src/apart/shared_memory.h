#pragma once

#include <cstddef>

// Memory that two processes see, and neither can make smaller below the other.
class SharedMemory
{
public:
    explicit SharedMemory(std::size_t size);        // filled with zeros; data() is null where there can be none
    static SharedMemory from(int handle);           // what another process has made; the handle belongs to it from now on
    ~SharedMemory();
    SharedMemory(SharedMemory &&other) noexcept;
    SharedMemory &operator=(SharedMemory &&) = delete;

    int handle() const { return m_handle; }
    void closeHandle();                             // when nobody else is to see it; the data stays
    unsigned char *data() const { return m_data; }
    std::size_t size() const { return m_size; }

private:
    SharedMemory(int handle, std::size_t size);

    int m_handle;
    std::size_t m_size;
    unsigned char *m_data;
};
