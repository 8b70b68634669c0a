#pragma once

#include <QImage>

#include <memory>
#include <stop_token>

class Animator;

// An opened file with moving pictures, of any kind that emoji come in. All of it is slow, and for one thread at a time; once
// it is asked to stop it comes to an end without a result.
class MovieFile
{
public:
    static std::shared_ptr<MovieFile> open(const QString &path, const std::shared_ptr<Animator> &animator, std::stop_token stop);      // null when it is none

    virtual ~MovieFile() = default;
    // Fitted into the size: the first of them, and as many more as come quickly. None when it can't be drawn after all.
    virtual QList<QImage> frames(const QList<int> &numbers, QSize pixels) = 0;

    int frameCount() const { return m_frameCount; }
    int duration() const { return m_duration; }         // ms

protected:
    int m_frameCount = 0;
    int m_duration = 0;
};
