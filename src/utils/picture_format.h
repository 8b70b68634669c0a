#pragma once

#include <QByteArray>

// By the first bytes of a file: "jpeg", "png", "gif", "webp"; null for all that is not shown.
QByteArray pictureFormat(const QByteArray &start);

// The same, and "ico" for the icon of a site.
QByteArray pictureOrIconFormat(const QByteArray &start);
