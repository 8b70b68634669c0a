#include "picture_reader.h"

#include "apart/frame_formats.h"
#include "apart/shared_memory.h"
#include "picture_decoders.h"
#include "trial.h"
#include "utils/picture_format.h"

#include <QColorSpace>
#include <QFile>
#include <QImageReader>

using namespace decoder;

namespace {

constexpr qint64 s_roomForProfile = 4 << 20;
constexpr qint64 s_small = 256 << 10;               // thousands of these are kept: not each in memory of its own
constexpr quint32 s_longestDelay = 1'000'000;       // ms

class PictureHere : public PictureReader
{
public:
    PictureHere(const QString &path, const QByteArray &format) : m_reader(path, format)
    {
        m_reader.setAutoDetectImageFormat(false);
        m_reader.setAutoTransform(true);
        m_format = format;
    }

    QSize size() const override { return m_reader.size(); }
    bool isTurned() const override { return m_reader.transformation().testFlag(QImageIOHandler::TransformationRotate90); }
    int frameCount() const override { return m_reader.supportsAnimation() ? m_reader.imageCount() : 1; }

    QImage read() override
    {
        const QSize size = m_scaledSize.isValid() ? upright(m_scaledSize) : QSize();
        QImage picture = m_reader.read();
        m_error = m_reader.errorString();
        if (picture.colorCount() > 0)               // made smaller, it would be forced into a new palette
            picture = picture.convertToFormat(QImage::Format_ARGB32_Premultiplied);
        const bool isScaled = size.isValid() && !picture.isNull();
        return isScaled ? picture.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation) : picture;
    }

private:
    QImageReader m_reader;
};

class PictureApart : public PictureReader
{
public:
    PictureApart(std::unique_ptr<QFile> file, const QString &name, const Wish &wish, Use use)
        : m_file(std::move(file)), m_wish(wish), m_use(use), m_trial(name)
    {
        m_format = pictureOrIconFormat(m_file->peek(12));
    }
    ~PictureApart() override
    {
        if (m_process)
            m_process->forget(m_number);
    }

    bool open();
    QImage read() override;

private:
    std::shared_ptr<DecoderProcess> newProcess() const;
    std::optional<Frame> readInto(const SharedMemory &memory);

    const std::unique_ptr<QFile> m_file;
    const Wish m_wish;
    const Use m_use;
    Trial m_trial;
    const quint32 m_number = SmallProgram::newNumber();
    std::shared_ptr<DecoderProcess> m_process;
    QSize m_readSize;                               // upright
    bool m_isDeep = false;
    quint32 m_next = 0;                             // the frame that comes next
};

std::shared_ptr<DecoderProcess> PictureApart::newProcess() const
{
    if (m_use == ToSave || m_trial.isAlone())
        return std::make_shared<DecoderProcess>();
    return m_use == ToMove ? PictureDecoders::current().forMoving() : PictureDecoders::current().take();
}

bool PictureApart::open()
{
    while (m_trial.isWorthOne()) {
        m_process = newProcess();
        const auto facts = m_process->ask<PictureFacts>({.kind = Request::OpenPicture, .file = m_number, .wish = m_wish}, m_file->handle());
        if (!facts) {
            m_trial.fail(m_process->blameOf(m_number), m_process->hadOthers());
            continue;
        }
        m_size = QSize(int(facts->width), int(facts->height));
        m_readSize = QSize(int(facts->readWidth), int(facts->readHeight));
        m_isTurned = facts->isTurned;
        m_isDeep = facts->isDeep;
        m_frameCount = int(std::min<quint32>(facts->frameCount, INT_MAX));
        return !m_size.isEmpty() && !m_readSize.isEmpty();
    }
    return false;
}

std::optional<Frame> PictureApart::readInto(const SharedMemory &memory)
{
    Request request{.kind = Request::ReadPicture, .file = m_number, .hasProfile = m_use == ToSave};
    if (!m_scaledSize.isEmpty()) {
        request.width = quint32(m_scaledSize.width());
        request.height = quint32(m_scaledSize.height());
    }
    request.frames[0] = m_next;
    while (m_trial.isWorthOne() && (!m_process->hasEnded() || open())) {
        const auto frame = m_process->ask<Frame>(request, memory.handle());
        if (frame) {
            m_trial.forgive();
            return frame;
        }
        m_trial.fail(m_process->blameOf(m_number), m_process->hadOthers());
    }
    return std::nullopt;
}

QImage PictureApart::read()
{
    const QSize size = m_scaledSize.isEmpty() ? m_readSize : upright(m_scaledSize);
    const qint64 pixels = qint64(size.width()) * size.height(), bytes = pixels * (m_isDeep ? 8 : 4);
    m_canRead = false;
    m_error = QStringLiteral("not a picture that is shown");
    if (bytes > qint64(mostMegabytes) << 20 || (m_scaledSize.isEmpty() && pixels > mostPixelsRead(m_wish)))
        return {};                                  // the decoder may say anything
    auto memory = std::make_unique<SharedMemory>(size_t(m_use == ToSave ? bytes + s_roomForProfile : bytes));
    const auto frame = memory->data() ? readInto(*memory) : std::nullopt;
    QImage picture = frame ? imageIn(std::move(memory), *frame) : QImage();
    if (picture.isNull())
        return {};
    ++m_next;
    m_canRead = !frame->isLast;
    m_delay = int(std::min(frame->time, s_longestDelay));
    m_error.clear();
    return picture;
}

} // namespace

std::shared_ptr<PictureReader> PictureReader::apart(std::unique_ptr<QFile> file, const QString &name, const Wish &wish, Use use)
{
    const auto picture = std::make_shared<PictureApart>(std::move(file), name, wish, use);
    return !picture->format().isNull() && picture->open() ? picture : nullptr;
}

std::shared_ptr<PictureReader> PictureReader::here(const QString &path, const QByteArray &format)
{
    return std::make_shared<PictureHere>(path, format);
}

QImage imageIn(std::unique_ptr<SharedMemory> memory, const Frame &frame)
{
    const auto format = QImage::Format(frame.format);
    if (!isFrameFormat(format))
        return {};
    constexpr quint32 longest = 1 << 24;
    const auto room = qint64(memory->size());
    const qint64 rowSize = frame.rowSize, pixels = rowSize * frame.height;
    if (frame.width > longest || frame.height > longest || rowSize % 4 != 0 || pixels > room || frame.profileSize > room - pixels
        || rowSize * 8 < qint64(frame.width) * QImage::toPixelFormat(format).bitsPerPixel())
        return {};
    memory->closeHandle();
    const QByteArray profile(reinterpret_cast<const char *>(memory->data()) + pixels, frame.profileSize);
    QImage picture(memory->data(), int(frame.width), int(frame.height), rowSize, format,
                   [](void *memory) { delete static_cast<SharedMemory *>(memory); }, memory.get());
    if (!picture.isNull())
        memory.release();                           // it belongs to the picture
    if (!profile.isEmpty())
        picture.setColorSpace(QColorSpace::fromIccProfile(profile));
    return pixels < s_small ? picture.copy() : picture;
}
