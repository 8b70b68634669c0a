#pragma once

#include <QString>

#include <optional>

// Why a game could not be created, in the user's words. Null unless the status is 409.
QString human409(std::optional<int> status, const QString &message);
