#pragma once

#include <chrono>

// Of a film, both included
constexpr std::chrono::milliseconds shortestStory = std::chrono::seconds(5), longestStory = std::chrono::seconds(59);
