#pragma once

#include "upload_run.h"
#include "utils/turnstile.h"

// What films look like. It takes seconds to find out: their messages are there already.
class FilmPreviews
{
public:
    explicit FilmPreviews(ChatParts &parts) : m_parts(parts) {}

    QCoro::Task<> find(UploadTaskPtr task);                 // for a film's message, with the size that is sent along

private:
    ChatParts &m_parts;
    Turnstile m_places{4};
};
