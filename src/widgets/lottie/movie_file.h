#pragma once

#include <QImage>

#include <memory>

// An opened file with moving pictures, of any kind that emoji come in. All of it is slow, and for one thread at a time.
class MovieFile
{
public:
    static std::shared_ptr<MovieFile> open(const QString &path);        // null when it is none

    virtual ~MovieFile() = default;
    virtual QImage frame(int number, QSize pixels) = 0;                 // fitted into the size

    int frameCount() const { return m_frameCount; }
    int duration() const { return m_duration; }         // ms

protected:
    int m_frameCount = 0;
    int m_duration = 0;
};
