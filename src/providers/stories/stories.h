#pragma once

#include "utils/turnstile.h"

class SessionProviders;

// The program's state of stories.
struct Stories
{
    explicit Stories(SessionProviders &all);

    class StoriesService &service;
    class StoriesFeedProvider &feed;
    class StoriesUploadProvider &uploads;
    class StoryEvents &events;
    Turnstile likes{1}, mutes{1};           // of two the one that arrives last counts
};
