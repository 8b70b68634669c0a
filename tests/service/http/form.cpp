/*
 * Turns the body of a request into named fields and files. A multipart body is cut at its boundary
 * marks, and a part with a filename becomes an Upload; any other body is read as a JSON object
 * whose members become texts. If a name comes twice, the last one stays.
 */
#include "form.h"

#include "answer.h"

#include <QMimeDatabase>

namespace standin {

namespace {

// The value of name="…" in a header line, with \" inside undone
QString attribute(const QByteArray &line, const QByteArray &name)
{
    // The space in front keeps "name" from being found inside "filename".
    const qsizetype start = line.indexOf(' ' + name + "=\"");
    if (start < 0)
        return {};
    QByteArray value;
    // Starts behind the space, the name, the equals sign and the opening quote: name.size() + 3.
    for (qsizetype i = start + name.size() + 3; i < line.size() && line[i] != '"'; ++i) {
        if (line[i] == '\\' && i + 1 < line.size())
            ++i;
        value += line[i];
    }
    return QString::fromUtf8(value);
}

QString mimeType(const QByteArray &given, const QString &name, const QByteArray &data)
{
    // "application/octet-stream" says nothing about the content, so name and data decide, as when
    // no type is given.
    if (!given.isEmpty() && given != "application/octet-stream")
        return QString::fromLatin1(given);
    return QMimeDatabase().mimeTypeForFileNameAndData(name, data).name();
}

}

Form::Form(const Request &request)
{
    const QByteArray type = request.header("content-type");
    if (!type.startsWith("multipart/")) {
        const QJsonObject body = request.json();
        // Lists and objects become compact JSON, simple values their plain text: 7 gives "7", true
        // gives "true".
        for (auto it = body.begin(); it != body.end(); ++it)
            fields[it.key()] = it->isArray() || it->isObject()
                ? QString::fromUtf8(QJsonDocument::fromVariant(it->toVariant()).toJson(QJsonDocument::Compact))
                : it->toVariant().toString();
        return;
    }
    // boundary="x1" gives the mark "--x1", without the quotes.
    const QByteArray mark = "--" + type.mid(type.indexOf("boundary=") + 9).split(';').first().replace('"', "");
    qsizetype start = request.body.indexOf(mark);
    while (start >= 0) {
        start += mark.size() + 2;
        // The line break before a mark belongs to the mark, not to the data. Behind the last mark
        // no other follows, so end is -1 and the loop stops.
        const qsizetype end = request.body.indexOf("\r\n" + mark, start);
        const qsizetype split = request.body.indexOf("\r\n\r\n", start);
        if (end < 0 || split < 0 || split > end)
            break;
        QByteArray disposition, partType;
        for (const QByteArray &line : request.body.mid(start, split - start).split('\n')) {
            if (line.toLower().startsWith("content-disposition:"))
                disposition = line;
            else if (line.toLower().startsWith("content-type:"))
                partType = line.mid(13).trimmed();
        }
        const QByteArray data = request.body.mid(split + 4, end - split - 4);
        const QString name = attribute(disposition, "name");
        if (disposition.contains(" filename="))
            files[name] = {attribute(disposition, "filename"), mimeType(partType, attribute(disposition, "filename"), data), data};
        else
            fields[name] = QString::fromUtf8(data);
        // Back on the mark just found, which the next round skips.
        start = end + 2;
    }
}

const Upload &Form::file(const QString &name) const
{
    const auto found = files.find(name);
    // Thrown inside a handler, the refusal becomes the answer in Router::route().
    if (found == files.end())
        throw Refusal::field(name, "The " + name + " field is required.");
    return found->second;
}

}
