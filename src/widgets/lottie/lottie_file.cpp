#include "lottie_file.h"

#include "platform/animator.h"

namespace {
constexpr int s_longest = 60'000;                       // ms
constexpr int s_mostFrames = 60 * 60;
}

LottieFile::LottieFile(const QString &path, const std::shared_ptr<Animator> &animator) : m_path(path), m_animator(animator), m_number(SmallProgram::newNumber()) {}

LottieFile::~LottieFile()
{
    if (const auto animator = m_animator.lock())
        animator->forget(m_number);
}

std::shared_ptr<LottieFile> LottieFile::open(const QString &path, const std::shared_ptr<Animator> &animator)
{
    const std::shared_ptr<LottieFile> file(new LottieFile(path, animator));
    const Animator::Film film = animator->draw(file->m_number, path);
    if (film.frameCount < 1 || film.frameCount > s_mostFrames || !(film.rate > 0))
        return nullptr;
    file->m_frameCount = film.frameCount;
    file->m_duration = int(std::min<double>(s_longest, 1000 * film.frameCount / film.rate));
    return file;
}

QList<QImage> LottieFile::frames(const QList<int> &numbers, QSize pixels)
{
    const auto animator = m_animator.lock();
    return animator ? animator->draw(m_number, m_path, numbers, pixels).frames : QList<QImage>();
}
