#pragma once

#include "apart/decoder_messages.h"

#include <QImage>

#include <memory>

class QFile;
class SharedMemory;

// A picture that is open. An animation gives its next frame with each further call.
class PictureReader
{
public:
    enum Use {
        ToShow,
        ToMove,                             // on the screen, for as long as it is seen
        ToSave                              // or to send, with its colour profile
    };

    // In another process, which may die of it: for whatever may come from others. `name` tells files apart. Null when it is none, or
    // is not as it was wished. What has got hold of such a process could hide one picture in the next: none that is saved or sent meets
    // one that has read others.
    static std::shared_ptr<PictureReader> apart(std::unique_ptr<QFile> file, const QString &name, const decoder::Wish &wish, Use use);
    // In this one, for what the user has chosen. Nothing but this format's reader sees the file.
    static std::shared_ptr<PictureReader> here(const QString &path, const QByteArray &format);

    virtual ~PictureReader() = default;
    Q_DISABLE_COPY_MOVE(PictureReader)

    QByteArray format() const { return m_format; }
    virtual QSize size() const { return m_size; }           // as stored, before it is turned upright
    virtual bool isTurned() const { return m_isTurned; }    // on its side
    virtual int frameCount() const { return m_frameCount; } // 0 where it isn't known
    int nextImageDelay() const { return m_delay; }          // ms, once the frame before is read
    bool canRead() const { return m_canRead; }              // one more frame
    QString errorString() const { return m_error; }

    void setScaledSize(QSize size) { m_scaledSize = size; } // before it is turned upright
    virtual QImage read() = 0;              // null when it can't be read, or there is no more

protected:
    PictureReader() = default;
    QSize upright(QSize size) const { return isTurned() ? size.transposed() : size; }

    QByteArray m_format;
    QSize m_size, m_scaledSize;
    bool m_isTurned = false;
    bool m_canRead = true;
    int m_frameCount = 0;
    int m_delay = 0;
    QString m_error;
};

// The pixels that a decoder says it has written there. It may be lying: null when they aren't there.
QImage imageIn(std::unique_ptr<SharedMemory> memory, const decoder::Frame &frame);
