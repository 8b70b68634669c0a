#pragma once

#include "shared_picture.h"

#include <QtQml/qqmlregistration.h>

#include <private/qquickimage_p.h>

#include <optional>

// An Image that keeps its picture until the same one has come in another size. Another one's never stays.
class SteadyImage : public QQuickImage
{
    Q_OBJECT
    QML_ELEMENT

public:
    using QQuickImage::QQuickImage;

protected:
    void load() override;

private slots:
    void showNext();

private:
    std::optional<SharedPicture> m_next;
};
