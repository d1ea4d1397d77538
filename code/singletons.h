#pragma once

class Node;

// Adds what outlives every scene below a tree's root: the game without a window. A program that plays it begins so.
void add_singletons(Node& root);
