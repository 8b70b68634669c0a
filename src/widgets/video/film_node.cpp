#include "film_node.h"

#include "platform/player/film_pictures.h"

#include <QOpenGLContext>
#include <QOpenGLExtraFunctions>
#include <QQuickWindow>

FilmNode::FilmNode(QQuickWindow *window) : m_window(window)
{
    setFlag(UsePreprocess);
    setFiltering(QSGTexture::Linear);
    setOwnsTexture(true);
}

FilmNode::~FilmNode()
{
    if (QOpenGLContext *context = QOpenGLContext::currentContext())
        context->functions()->glDeleteTextures(1, &m_texture);
}

void FilmNode::show(const std::shared_ptr<FilmPictures> &pictures)
{
    if (pictures == m_pictures)
        return;
    const bool isOtherSize = !m_pictures || m_pictures->size() != pictures->size();
    m_pictures = pictures;
    m_shown = 0;
    if (!isOtherSize)
        return;
    const QSize size = pictures->size();
    QOpenGLExtraFunctions &gl = *QOpenGLContext::currentContext()->extraFunctions();
    gl.glDeleteTextures(1, &m_texture);
    gl.glGenTextures(1, &m_texture);
    gl.glBindTexture(GL_TEXTURE_2D, m_texture);
    gl.glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, GL_ONE);        // the fourth byte says nothing
    gl.glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, size.width(), size.height(), 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    gl.glBindTexture(GL_TEXTURE_2D, 0);
    setTexture(QNativeInterface::QSGOpenGLTexture::fromNative(m_texture, m_window, size));
}

void FilmNode::preprocess()
{
    const quint64 newest = m_pictures->newest();
    if (newest == m_shown)
        return;
    m_shown = newest;
    const QSize size = m_pictures->size();
    QOpenGLExtraFunctions &gl = *QOpenGLContext::currentContext()->extraFunctions();
    gl.glBindTexture(GL_TEXTURE_2D, m_texture);
    gl.glPixelStorei(GL_UNPACK_ROW_LENGTH, m_pictures->rowLength());
    gl.glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, size.width(), size.height(), GL_RGBA, GL_UNSIGNED_BYTE, m_pictures->place());
    gl.glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
    gl.glBindTexture(GL_TEXTURE_2D, 0);
}
