#pragma once

#include <QBuffer>

// A PNG as Qt gets it to read. A few bytes may hold gigabytes of packed texts, and Qt unpacks them all, before and after
// the picture, even to tell its size.
class PngWithoutTexts : public QIODevice
{
public:
    explicit PngWithoutTexts(QIODevice &png);               // which is open, at its beginning

    bool isSequential() const override { return true; }

protected:
    qint64 readData(char *data, qint64 most) override;
    qint64 writeData(const char *, qint64) override { return -1; }

private:
    void beginPart();

    QIODevice &m_png;
    QBuffer m_end;                          // many files lack the last bytes
    QIODevice *m_source = &m_png;
    qint64 m_left;                          // of the part that is being read
};

// Whether the PNG that begins here has any.
bool hasPackedTexts(QIODevice &png);
