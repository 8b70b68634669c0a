#pragma once

#include "file_facts.h"

class MediaTools;

// A file of the user's as its message shows it while it is sent.
struct FileLooks
{
    static QCoro::Task<FileLooks> of(QString path, bool isVideo, MediaTools &tools);       // never fails

    FileFacts file;
    QSize size;                             // as it is seen; empty = not known
    QString previewPath;
};
