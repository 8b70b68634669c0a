#pragma once

// The number on the program's icon in the desktop's dock.
class AppBadge
{
public:
    virtual ~AppBadge() = default;
    virtual void setCount(int count) = 0;              // 0: none
};

// Docks that know the launcher signal show it; the others don't mind.
class DesktopBadge : public AppBadge
{
public:
    void setCount(int count) override;
};

class ScriptedBadge : public AppBadge
{
public:
    int count = 0;
    void setCount(int newCount) override { count = newCount; }
};
