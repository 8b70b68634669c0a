#pragma once

#include "movie_file.h"

// Vector shapes that move.
class LottieFile : public MovieFile
{
public:
    // Plain or packed with gzip. Null when it is none, or asks for more than an emoji or a sticker may: these files come
    // from other people.
    static std::shared_ptr<LottieFile> open(const QString &path, const std::shared_ptr<Animator> &animator);
    ~LottieFile() override;

    QList<QImage> frames(const QList<int> &numbers, QSize pixels) override;

private:
    LottieFile(const QString &path, const std::shared_ptr<Animator> &animator);

    const QString m_path;
    const std::weak_ptr<Animator> m_animator;           // a file may outlive it, on its way from a thread
    const quint32 m_number;                             // by which the animator knows it
};
