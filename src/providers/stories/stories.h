#pragma once

class SessionProviders;

// The program's state of stories.
struct Stories
{
    explicit Stories(SessionProviders &all);

    class StoriesService &service;
    class StoriesFeedProvider &feed;
    class StoriesUploadProvider &uploads;
    class StoryEvents &events;
};
