#include "swipe.h"

#include <algorithm>
#include <cmath>

bool Swipe::closes(qreal part, qreal velocity)
{
    return part > 0.35 || velocity > 800;
}

int Swipe::closingTime(qreal part, int longest)
{
    return std::clamp(int(std::lround((1 - part) * longest)), 140, longest);
}

int Swipe::returnTime(qreal part)
{
    return std::clamp(int(std::lround(part * 380)), 140, 380);
}
