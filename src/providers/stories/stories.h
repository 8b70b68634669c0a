#pragma once

class SessionProviders;

// The program's state of stories.
struct Stories
{
    explicit Stories(SessionProviders &all);
};
