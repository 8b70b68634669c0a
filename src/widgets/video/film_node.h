#pragma once

#include <QOpenGLFunctions>
#include <QPointer>
#include <QSGSimpleTextureNode>

#include <memory>

class FilmPictures;

// Brings pictures from the memory of their player to the graphics card, without a copy in between. Lives on the thread that
// draws the window.
class FilmNode : public QSGSimpleTextureNode
{
public:
    explicit FilmNode(QQuickWindow *window);
    ~FilmNode() override;

    void show(const std::shared_ptr<FilmPictures> &pictures);       // there is one at least
    void preprocess() override;

private:
    QQuickWindow *const m_window;
    std::shared_ptr<FilmPictures> m_pictures;
    GLuint m_texture = 0;
    quint64 m_shown = 0;
};
