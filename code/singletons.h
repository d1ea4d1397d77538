#pragma once

class Node;

// Adds the nodes that outlive every scene below a tree's root. Every program that runs the game begins with this.
void add_singletons(Node& root);
