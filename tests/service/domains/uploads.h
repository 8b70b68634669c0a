#pragma once

#include "files.h"

namespace standin {

// Messages with files: sent with their bytes, or by a file that the service holds already. Also what a chat's
// members have shared so far.
class Uploads
{
public:
    explicit Uploads(World &world);

    // The attachment record of a file; `kind` as in the form, empty = the service decides.
    QJsonObject attachment(const File &file, const QString &kind) const;

private:
    Answer send(const Call &call);
    Answer sendRound(const Call &call);
    QJsonArray list(const Call &call) const;
    QJsonObject counts(const Call &call) const;

    World &m_world;
};

}
