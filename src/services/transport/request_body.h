#pragma once

#include <QIODevice>

#include <deque>
#include <memory>

// What a request sends: bytes and files, one after the other. It can be read only once: Qt repeats a request by
// itself when the connection breaks before the answer, and the service would act twice.
class RequestBody : public QIODevice
{
public:
    explicit RequestBody(const QByteArray &bytes = {});

    void add(const QByteArray &bytes);
    void addFile(const QString &path);              // throws UploadFileError

    qint64 size() const override { return m_size; }
    bool reset() override { return false; }

protected:
    qint64 readData(char *data, qint64 maxSize) override;
    qint64 writeData(const char *, qint64) override { return -1; }

private:
    struct Piece
    {
        std::unique_ptr<QIODevice> source;
        qint64 left;                                // a file that grows meanwhile is sent as it was
    };

    void add(std::unique_ptr<QIODevice> source);

    std::deque<Piece> m_pieces;
    qint64 m_size = 0;
};
