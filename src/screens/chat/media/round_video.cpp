/*
 * Builds a message's round video from its honeycomb, adding the first attachment's thumbnail while
 * the message is temporary, and its local file if it is one's own.
 */
#include "round_video.h"

RoundVideo RoundVideo::of(const Message &message, bool isMine, bool isAlone)
{
    RoundVideo video{.record = message.honeycomb.value_or(Honeycomb()), .isAlone = isAlone};
    if (message.attachments.isEmpty())
        return video;
    if (message.isTemporary())
        video.localThumbnail = message.attachments.first().thumbnail;
    if (isMine)
        video.localFile = message.attachments.first().localFilePath;
    return video;
}
