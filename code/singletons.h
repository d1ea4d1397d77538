#pragma once

class Node;

// Adds the nodes that stay when the scene changes, directly below a tree's root. Every program that runs the game
// begins with this.
void add_singletons(Node& root);
