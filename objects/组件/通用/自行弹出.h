#pragma once

class Node;

// May a panel of the camp open by itself? Not over another one, and not while the camp is hidden behind a loading page.
bool 可自行弹出(const Node& 面板);
