#pragma once

#include <QFileDevice>

#include <stdexcept>

// A file could not be written.
class DiskError : public std::runtime_error
{
public:
    explicit DiskError(const QFileDevice &file)
        : std::runtime_error(file.errorString().toStdString()), isFull(file.error() == QFileDevice::ResourceError) {}

    bool isFull;                            // the disk, not the file
};
