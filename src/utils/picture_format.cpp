#include "picture_format.h"

QByteArray pictureFormat(const QByteArray &start)
{
    if (start.startsWith("\xFF\xD8\xFF"))
        return "jpeg";
    if (start.startsWith("\x89PNG\r\n\x1A\n"))
        return "png";
    if (start.startsWith("GIF87a") || start.startsWith("GIF89a"))
        return "gif";
    return start.startsWith("RIFF") && start.mid(8, 4) == "WEBP" ? "webp" : QByteArray();
}

QByteArray pictureOrIconFormat(const QByteArray &start)
{
    return start.startsWith(QByteArray("\0\0\1\0", 4)) ? "ico" : pictureFormat(start);
}
