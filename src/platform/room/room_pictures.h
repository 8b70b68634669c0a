#pragma once

#include "apart/picture_passage.h"

#include <QVideoFrame>

// Pictures between Qt and the memory that kolta-room sees. Neither way belongs on the program's thread.

QVideoFrame takePicture(CallPicture picture, const uchar *memory);      // invalid when it is none that can be shown
CallPicture putPicture(QVideoFrame picture, uchar *memory);             // of a camera; None when it can't be sent
