#include "shared_memory.h"

#include <utility>

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

int sealed(std::size_t size)
{
    const int memory = memfd_create("pixels", MFD_CLOEXEC | MFD_ALLOW_SEALING);
    if (memory >= 0 && ftruncate(memory, off_t(size)) == 0 && fcntl(memory, F_ADD_SEALS, F_SEAL_SHRINK | F_SEAL_GROW | F_SEAL_SEAL) == 0)
        return memory;
    close(memory);
    return -1;
}

std::size_t sizeOf(int memory)
{
    struct stat facts;
    return fstat(memory, &facts) == 0 ? std::size_t(facts.st_size) : 0;
}

} // namespace

SharedMemory::SharedMemory(std::size_t size) : SharedMemory(sealed(size), size) {}

SharedMemory::SharedMemory(int handle, std::size_t size) : m_handle(handle), m_size(size)
{
    void *const data = handle < 0 ? MAP_FAILED : mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, handle, 0);
    m_data = data == MAP_FAILED ? nullptr : static_cast<unsigned char *>(data);
}

SharedMemory::SharedMemory(SharedMemory &&other) noexcept
    : m_handle(std::exchange(other.m_handle, -1)), m_size(other.m_size), m_data(std::exchange(other.m_data, nullptr))
{
}

SharedMemory SharedMemory::from(int handle)
{
    return SharedMemory(handle, sizeOf(handle));
}

SharedMemory::~SharedMemory()
{
    if (m_data)
        munmap(m_data, m_size);
    closeHandle();
}

void SharedMemory::closeHandle()
{
    if (m_handle >= 0)
        close(std::exchange(m_handle, -1));
}
