#pragma once

#include <QCoroTask>
#include <QRect>
#include <QString>

#include <optional>

// What the user has framed: the middle of a photo with this width / height. None: the photo is nearly so already.
std::optional<QRect> photoFrame(const QSize &photo, double aspect);

// Cuts it out, off the program's thread. Answers the path of the new file, or of the photo itself when it stays as it is.
QCoro::Task<QString> cropPhotoToAspect(QString path, double aspect);
