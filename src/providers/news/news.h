#pragma once

class SessionProviders;

// The program's state of news channels.
struct News
{
    explicit News(SessionProviders &all);

    class NewsService &service;
    class PostCopier &copier;
};
