#pragma once

#include <QByteArray>

// Unpacks gzip data; throws std::runtime_error when it is not gzip, damaged or cut off.
QByteArray gunzip(const QByteArray &data);
