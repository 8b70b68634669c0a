#include "page_rest.h"

using namespace std::chrono_literals;

void PageRest::arm(bool isMoving)
{
    if (isMoving)
        m_settling.start(700ms, [this] { settle(); });
    else
        settle();
}

void PageRest::settle()
{
    if (m_settled.resolve())
        emit changed();
}

void PageRest::hold()
{
    m_releasing.stop();
    if (!std::exchange(m_isBack, true))
        emit changed();
}

void PageRest::release()
{
    m_releasing.start(150ms, [this] {
        m_isBack = false;
        emit changed();
    });
}
