#pragma once

#include "photo_edit.h"

// The steps of the work on one photo. While one of the tools is at work, only its own steps can be undone.
class EditHistory
{
public:
    EditHistory(const PhotoEdit &start, int mostSteps) : m_states{start}, m_mostSteps(mostSteps) {}

    const PhotoEdit &current() const { return m_states[m_place]; }
    void add(const PhotoEdit &next);            // what had been undone is gone
    bool canUndo() const { return m_place > m_floor; }
    bool canRedo() const { return m_place + 1 < m_states.size(); }
    void undo();
    void redo();

    void beginTool() { m_floor = m_place; }
    void endTool(bool keepsSteps);              // else they are undone, and can be redone

private:
    QList<PhotoEdit> m_states;                  // the start, and what followed
    int m_mostSteps;
    int m_place = 0;
    int m_floor = 0;
};
