#pragma once

#include "request.h"

#include <map>

namespace standin {

struct Upload
{
    QString name;                       // as the client's user knows the file
    QString type;                       // MIME type; by the name when the client gave none
    QByteArray data;
};

// The parts of a multipart request; of a JSON request, its members as texts.
struct Form
{
    QHash<QString, QString> fields;
    std::map<QString, Upload> files;

    explicit Form(const Request &request);
    const Upload &file(const QString &name) const;          // refuses when it is missing
};

}
