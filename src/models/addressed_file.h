#pragma once

#include <QtGlobal>

#include <limits>

// The id of an Attachment that the program makes of an address, such as a post's picture: its path and its thumbnail
// are whole addresses. No record that is read gets it, so that a message's files always lie with the service.
inline constexpr qint64 addressedFileId = std::numeric_limits<qint64>::min();
