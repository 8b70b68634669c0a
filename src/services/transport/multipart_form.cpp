#include "multipart_form.h"

#include <QFileInfo>
#include <QUuid>

namespace {

QByteArray quoted(QString text)
{
    text.replace('\r', "%0D").replace('\n', "%0A").replace('"', "%22");
    return '"' + text.toUtf8() + '"';
}

} // namespace

MultipartForm::MultipartForm()
    : m_boundary("kolta-" + QUuid::createUuid().toByteArray(QUuid::Id128)), m_body(std::make_shared<RequestBody>())
{
}

void MultipartForm::addField(const QString &name, const QString &value)
{
    beginPart(name, "\r\n\r\n" + value.toUtf8() + "\r\n");
}

void MultipartForm::addFile(const QString &name, const QString &path, const QString &filename)
{
    const QString shownName = filename.isEmpty() ? QFileInfo(path).fileName() : filename;
    beginPart(name, "; filename=" + quoted(shownName) + "\r\nContent-Type: application/octet-stream\r\n\r\n");
    m_body->addFile(path);
    m_body->add("\r\n");
}

QByteArray MultipartForm::contentType() const
{
    return "multipart/form-data; boundary=" + m_boundary;
}

std::shared_ptr<RequestBody> MultipartForm::close()
{
    m_body->add("--" + m_boundary + "--\r\n");
    return std::exchange(m_body, nullptr);
}

void MultipartForm::beginPart(const QString &name, const QByteArray &rest)
{
    m_body->add("--" + m_boundary + "\r\nContent-Disposition: form-data; name=" + quoted(name) + rest);
}
