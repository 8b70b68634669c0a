#pragma once

#include "apart/decoder_messages.h"

#include <QFile>
#include <QImageReader>

#include <memory>

class SharedMemory;

// A picture, ready to be read: upright, and no larger than its place. An animation gives its next frame with each further call.
class Picture
{
public:
    // Null when the first bytes are not those of a JPEG, PNG, GIF, WebP or the icon of a site, or when it has more pixels than
    // it may. A photo that is made smaller while it is read may have some more.
    static std::unique_ptr<Picture> open(std::unique_ptr<QFile> file, const decoder::Wish &wish);

    const decoder::PictureFacts &facts() const { return m_facts; }
    qint64 pixels() const { return qint64(m_facts.width) * m_facts.height; }
    std::uint32_t next() const { return m_next; }           // the number of the frame that comes next

    void skip();
    decoder::Frame read(QSize size, bool hasProfile, SharedMemory &memory);         // `size` empty: as it was wished

private:
    Picture(std::unique_ptr<QFile> file, const QByteArray &format);
    QImage readInto(SharedMemory &memory);

    const std::unique_ptr<QFile> m_file;
    QImageReader m_reader;
    decoder::PictureFacts m_facts;
    std::uint32_t m_next = 0;
};
