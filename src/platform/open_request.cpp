#include "open_request.h"

#include <QFileInfo>

OpenRequest OpenRequest::of(const QStringList &arguments)
{
    OpenRequest request;
    for (const QString &argument : arguments) {
        const QUrl address(argument);
        if (address.scheme() == QLatin1String("kolta")) {
            request.links.append(address);
            continue;
        }
        const QFileInfo file(address.isLocalFile() ? address.toLocalFile() : argument);
        if (file.isFile())
            request.files.append(file.absoluteFilePath());
    }
    return request;
}

QStringList OpenRequest::arguments() const
{
    QStringList arguments;
    for (const QUrl &link : links)
        arguments.append(QString::fromLatin1(link.toEncoded()));
    return arguments + files;
}
