#pragma once

#include "screens/settings/errand.h"

class Navigator;

// A file that the program has made for one upload, and that goes with this.
class PassingFile
{
public:
    explicit PassingFile(const QString &path) : path(path) {}
    PassingFile(const PassingFile &) = delete;
    ~PassingFile();

    const QString path;                     // null: there is none
};

using Cropper = QCoro::Task<QString> (*)(Navigator &navigator, QString folder, QString imagePath);

// Asks for a photo and has the user cut it. Null when they give up, when `page` has ended, and when the photo can't be
// opened; that they are told.
QCoro::Task<QString> chooseAndCutPicture(Errand errand, Turn page, Navigator &navigator, Cropper crop);
