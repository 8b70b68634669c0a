#include "lottie_movies.h"

#include "utils/waiting.h"
#include "widgets/pictures/tint.h"

#include <QDateTime>
#include <QFileInfo>

namespace {
constexpr int s_mostWanted = 24;                    // who is that far behind leaves out the oldest
constexpr milliseconds s_return{60'000};            // within which what went by may come back
}

LottieMovie::~LottieMovie()
{
    m_movies.m_movies.remove(m_key);
    m_movies.count(-bytes());
    m_movies.m_forgetting.start(s_return, [&movies = m_movies] { movies.forget(); });
}

LottieMovie::Frame LottieMovie::frame(int number, int following)
{
    if (m_isBroken)
        return nullptr;
    const Frame *known = m_movies.m_frames.object({m_key, drawn(number)});
    const Frame frame = known ? *known : nullptr;
    for (int next = number; next <= number + (m_file ? following : 0); ++next) {
        const int wanted = m_file ? drawn(next % m_file->frameCount()) : next;
        if (!m_wanted.contains(wanted) && !m_movies.m_frames.contains({m_key, wanted}))
            m_wanted.append(wanted);
    }
    if (!m_wanted.isEmpty())
        open();
    return frame;
}

qint64 LottieMovie::bytes() const
{
    return m_file ? 4 * qint64(m_key.pixels.width()) * m_key.pixels.height() * m_file->frameCount() : 0;
}

// The last one is where many come to rest.
int LottieMovie::drawn(int number) const
{
    return m_file && number < m_file->frameCount() - 1 ? number - number % m_movies.m_step : number;
}

void LottieMovie::open()
{
    if (!m_isWorking && !m_isBroken)
        work();
}

QCoro::Task<> LottieMovie::work()
{
    const Turn life = m_life.current();
    m_isWorking = true;
    if (!m_file) {
        const auto job = [path = m_key.path, &movies = m_movies] { return MovieFile::open(path, movies.m_animator, movies.m_end.get_token()); };
        const std::shared_ptr<MovieFile> file = co_await m_movies.m_worker.run(job);
        if (!life.isCurrent())
            co_return;
        m_file = file;
        m_isBroken = !file;
        m_movies.count(bytes());
        emit changed();
    }
    while (life.isCurrent() && m_file && !m_wanted.isEmpty()) {
        m_wanted.removeIf([this](int number) { return number >= m_file->frameCount(); });      // asked for before that was known
        const QList<int> numbers = m_wanted.mid(std::max<qsizetype>(0, m_wanted.size() - s_mostWanted));
        m_wanted.clear();
        co_await draw(numbers);
    }
    if (life.isCurrent())
        m_isWorking = false;
}

QCoro::Task<> LottieMovie::draw(QList<int> numbers)
{
    const Turn life = m_life.current();
    while (!numbers.isEmpty()) {
        const auto job = [file = m_file, key = m_key, numbers] {
            QList<QImage> images = file->frames(numbers, key.pixels);
            for (QImage &image : images) {
                if (key.tint != 0)
                    tint(image, key.tint);
            }
            return images;
        };
        const QList<QImage> images = co_await m_movies.m_worker.run(job);
        if (!life.isCurrent())
            co_return;
        m_isBroken = images.isEmpty();
        if (m_isBroken)
            m_wanted.clear();
        for (const QImage &image : images) {
            const int number = numbers.takeFirst();
            m_wanted.removeOne(number);                 // asked for again meanwhile
            const Frame frame(QQuickTextureFactory::textureFactoryForImage(image));
            m_movies.m_frames.insert({m_key, number}, new Frame(frame), image.sizeInBytes());
        }
        emit changed();
        if (!life.isCurrent() || images.isEmpty())
            co_return;
    }
}

void LottieMovies::count(qint64 bytes)
{
    constexpr qint64 mostLeftOut = 3;
    m_bytes += bytes;
    m_step = int(std::clamp((m_bytes + s_mostBytes - 1) / s_mostBytes, qint64(1), mostLeftOut));
}

// A few at a time: the window drops their textures with its next frame.
void LottieMovies::forget()
{
    constexpr int atOnce = 200;
    int forgotten = 0;
    const auto keys = m_frames.keys();
    for (const auto &key : keys) {
        if (m_movies.contains(key.first))
            continue;
        if (forgotten++ == atOnce)
            return m_forgetting.start(milliseconds(16), [this] { forget(); });
        m_frames.remove(key);
    }
}

std::shared_ptr<LottieMovie> LottieMovies::find(const QString &path, QSize pixels, QRgb tint)
{
    const LottieMovie::Key key{path, QFileInfo(path).lastModified().toMSecsSinceEpoch(), pixels, tint};
    if (const auto known = m_movies.value(key).lock())
        return known;
    const auto movie = std::make_shared<LottieMovie>(*this, key);
    m_movies.insert(key, movie);
    return movie;
}

QString LottieMovies::fetched(const QString &url) const
{
    const QString path = m_paths.value(url);
    return QFileInfo::exists(path) ? path : QString();      // room may have been made for others
}

QCoro::Task<QString> LottieMovies::fetchWithin(QString url, milliseconds limit)
{
    const Turn life = m_life.current();
    const QString path = co_await withLimit(fetch(url), limit);
    if (life.isCurrent())
        m_paths.insert(url, path);
    co_return path;
}
