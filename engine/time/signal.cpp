/*
 * Keeps a connection in two places: the linked list of its listener and the vector of the signal's
 * core. end() takes it out of the first, and drop() deletes it unless an emission is running.
 * Until settle() frees it, a null _listener marks it as ended.
 */
#include "engine/time/signal.h"

void ConnectionBase::link(Object& listener, SignalCore& core) {
	_core = &core;
	_listener = &listener;
	_after = listener._connections;
	if (_after) _after->_before = this;
	listener._connections = this;
	core.add(this);
}

void ConnectionBase::end() {
	if (!_listener) return;
	(_before ? _before->_after : _listener->_connections) = _after;
	if (_after) _after->_before = _before;
	_listener = nullptr;
	// drop() may delete this connection, so this call must come last.
	_core->drop(*this);
}

void ConnectionBase::end_all(Object& listener) {
	while (listener._connections) listener._connections->end();
}

void SignalCore::drop(ConnectionBase& connection) {
	// A running emission may still be inside this connection, so delete it later, in settle().
	if (_emissions > 0) {
		_dropped_some = true;
		return;
	}
	std::erase(_connections, &connection);
	delete &connection;
}

ConnectionBase* SignalCore::find(const ConnectionBase& like, const Object& listener) const {
	for (auto connection : _connections)
		if (connection->_listener == &listener && connection->same(like)) return connection;
	return nullptr;
}

bool SignalCore::has_listeners() const {
	return std::ranges::any_of(_connections, [](auto connection) { return connection->_listener; });
}

void SignalCore::signal_gone() {
	_signal_gone = true;
	// Counts as an emission, so that end() does not delete the connection before its signal_gone()
	// is called. Inside a real emission the count goes from 1 to 2 and back, and that emission
	// settles.
	_emissions++;
	for (std::size_t i = 0; i < _connections.size(); i++) {
		if (!_connections[i]->_listener) continue;
		_connections[i]->end();
		_connections[i]->signal_gone();
	}
	if (--_emissions == 0) settle();
}

void SignalCore::settle() {
	for (auto& connection : _connections)
		if (!connection->_listener) delete std::exchange(connection, nullptr);
	std::erase(_connections, nullptr);
	_dropped_some = false;
	if (_signal_gone) delete this;
}
