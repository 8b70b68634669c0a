#pragma once

#include <stdexcept>

// The network's fault, which comes and goes: nothing to look into when nobody waited for the result.
class NetworkFailure : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

// Where errors end that nothing else caught: in the diagnostic log.
void reportUncaught(const std::exception &error);
