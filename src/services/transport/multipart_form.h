#pragma once

#include "request_body.h"

// A form with files, as browsers send it. Files are read while they are sent. Copies share the form.
class MultipartForm
{
public:
    MultipartForm();

    void addField(const QString &name, const QString &value);
    // Without a name of its own the file goes by the one it has on disk. Throws UploadFileError.
    void addFile(const QString &name, const QString &path, const QString &filename = {});

    QByteArray contentType() const;
    std::shared_ptr<RequestBody> close();           // the whole form, ready to be sent once

private:
    void beginPart(const QString &name, const QByteArray &rest);

    QByteArray m_boundary;
    std::shared_ptr<RequestBody> m_body;
};
