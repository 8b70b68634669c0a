#pragma once

#include "erudit_hand.h"
#include "erudit_scene.h"
#include "erudit_verdict.h"

class ApiException;

// The line below the rack.
QString statusLine(const EruditScene &scene, const EruditHand &hand, const EruditVerdict &verdict, bool isSearchingHint);

QString loadFailureText(std::optional<int> status, bool isSpectator);

// Why the service has refused a move: for a word that it doesn't know, or else for what the text says.
struct MoveRefusal
{
    std::optional<QString> unknownWord;
    QString text;

    static MoveRefusal of(const ApiException &refusal, const QStringList &formedWords);
};

QString humanMoveError(const QString &code);
