#pragma once

// From now on whatever QML complains about, of any engine, fails the test in which it appears.
void failOnQmlWarnings();
