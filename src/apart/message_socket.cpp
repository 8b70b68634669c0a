#include "message_socket.h"

#include <cerrno>
#include <cstring>

#include <sys/socket.h>
#include <unistd.h>

bool sendMessage(int socket, const void *message, std::size_t size, int handle, int flags)
{
    if (handle < 0)                                 // a confined process may do no more
        return TEMP_FAILURE_RETRY(send(socket, message, size, MSG_NOSIGNAL | flags)) == ssize_t(size);
    iovec place{const_cast<void *>(message), size};
    alignas(cmsghdr) char extras[CMSG_SPACE(sizeof handle)] = {};
    msghdr head{.msg_iov = &place, .msg_iovlen = 1, .msg_control = extras, .msg_controllen = sizeof extras};
    cmsghdr *extra = CMSG_FIRSTHDR(&head);
    extra->cmsg_level = SOL_SOCKET;
    extra->cmsg_type = SCM_RIGHTS;
    extra->cmsg_len = CMSG_LEN(sizeof handle);
    std::memcpy(CMSG_DATA(extra), &handle, sizeof handle);
    return TEMP_FAILURE_RETRY(sendmsg(socket, &head, MSG_NOSIGNAL | flags)) == ssize_t(size);
}

bool receiveMessage(int socket, void *message, std::size_t size, int &handle)
{
    iovec place{message, size};
    alignas(cmsghdr) char extras[CMSG_SPACE(sizeof handle)];
    constexpr size_t one = CMSG_LEN(sizeof handle);             // the rest of the space would hold a second handle
    msghdr head{.msg_iov = &place, .msg_iovlen = 1, .msg_control = extras, .msg_controllen = one};
    const ssize_t received = TEMP_FAILURE_RETRY(recvmsg(socket, &head, MSG_CMSG_CLOEXEC));
    handle = -1;
    const cmsghdr *extra = received >= 0 ? CMSG_FIRSTHDR(&head) : nullptr;
    if (extra && extra->cmsg_type == SCM_RIGHTS)
        std::memcpy(&handle, CMSG_DATA(extra), sizeof handle);
    return received == ssize_t(size) && !(head.msg_flags & MSG_TRUNC);
}
