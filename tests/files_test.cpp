/*
 * Tests file access, the clock and the device against the real system. FilesTest gives a test a
 * temporary folder and a Files rooted in it, and the tests check error codes as well as contents.
 * Variable changes the environment for one scope, so the user folder can be computed under several
 * settings in turn. The claim test needs a second process and a pipe that tells when the other
 * side is ready. The clock and the link opener are replaced, so time moves on command and no
 * browser starts.
 */
#include "engine/system/clock.h"
#include "engine/system/device.h"
#include "engine/system/files.h"
#include "engine/tree/tree.h"
#include "tests/kit.h"
#include <csignal>
#include <fcntl.h>
#include <pwd.h>
#include <sys/wait.h>

namespace {
class FilesTest : public testing::Test {
protected:
	TemporaryFolder folder;
	// Built from folder.path, so folder must stay declared above it.
	Files files{folder.path};
};

// Sets or removes an environment variable until the end of the scope.
class Variable {
public:
	Variable(const char* name, const char* value) : _name(name) {
		// Copies the old value before set() runs, because setenv may invalidate the pointer that
		// getenv returned.
		if (auto before = std::getenv(name)) _before = before;
		set(value);
	}
	// A variable that was missing before is removed again, not left behind empty.
	~Variable() { set(_before ? _before->c_str() : nullptr); }
	Variable(const Variable&) = delete;

private:
	void set(const char* value) { value ? ::setenv(_name, value, 1) : ::unsetenv(_name); }
	// Keeps the pointer, not a copy, so the name must outlive this object. String literals do.
	const char* _name;
	std::optional<std::string> _before;
};
}

TEST_F(FilesTest, whole_files_come_and_go) {
	EXPECT_EQ(files.read("存档/a").error, FileError::Missing);
	// The length is given because the text begins with a zero byte, at which a plain literal would
	// end.
	std::string bytes("\0\xff\n", 3);
	// Longer than the bytes written next, so a leftover tail would show up in the read.
	ASSERT_EQ(files.write("存档/a", "an older and longer text"), FileError::None);
	ASSERT_EQ(files.write("存档/a", bytes), FileError::None);
	EXPECT_EQ(files.read("存档/a").bytes, bytes);
	EXPECT_EQ(files.write("存档/b", "b"), FileError::None);
	// The target exists already and is replaced.
	EXPECT_EQ(files.rename("存档/a", "存档/b"), FileError::None);
	EXPECT_FALSE(files.exists("存档/a"));
	EXPECT_EQ(files.read(files.absolute("存档/b")).bytes, bytes);
	EXPECT_EQ(files.make_folder("存档/x/y"), FileError::None);
	EXPECT_EQ(files.make_folder("存档/x/y"), FileError::None);
	std::vector<std::string> names;
	EXPECT_EQ(files.list("存档", names), FileError::None);
	EXPECT_EQ(names, (std::vector<std::string>{"b", "x"}));
	EXPECT_EQ(files.remove("存档/x"), FileError::NotEmpty);
	EXPECT_EQ(files.remove("存档/x/y"), FileError::None);
	EXPECT_EQ(files.remove("存档/x/y"), FileError::Missing);
	// x is a folder by now, so it can be neither written nor read as a file. In the same way the
	// file b can't hold a folder.
	EXPECT_EQ(files.write("存档/x", ""), FileError::WrongKind);
	EXPECT_EQ(files.read("存档/x").error, FileError::WrongKind);
	EXPECT_EQ(files.make_folder("存档/b/c"), FileError::WrongKind);
}

// Some network drives and shared folders can't flush folders. Neither can the system's folder of open files, through
// which this test writes to a common file.
TEST_F(FilesTest, are_written_where_folders_cannot_be_flushed) {
	ASSERT_EQ(files.write("a", "old"), FileError::None);
	int opened = open(files.absolute("a").c_str(), O_RDWR);
	EXPECT_EQ(files.write("/proc/self/fd/" + std::to_string(opened), "new"), FileError::None);
	close(opened);
	EXPECT_EQ(files.read("a").bytes, "new");
}

// Only absolute paths may be used. With a relative one, the folder would depend on where the game is started.
TEST(UserFolder, is_the_same_wherever_the_game_is_started) {
	struct Row {
		const char *data_home, *home;
		std::string expected;
	};
	// The account's home folder is the last resort when HOME is missing or empty.
	const std::string of_the_user = ::getpwuid(::getuid())->pw_dir;
	const Row rows[] = {
	    {"/data", "/home/a", "/data/game"},
	    {nullptr, "/home/a", "/home/a/.local/share/game"},
	    {"here", "/home/a", "/home/a/.local/share/game"},
	    {nullptr, nullptr, of_the_user + "/.local/share/game"},
	    {"", "", of_the_user + "/.local/share/game"},
	};
	for (const Row& row : rows) {
		// A null removes the variable for this row. Both are restored at the end of the round,
		// before the next row sets its own.
		Variable data_home("XDG_DATA_HOME", row.data_home), home("HOME", row.home);
		EXPECT_EQ(Files::user_folder("game"), row.expected);
	}
}

TEST_F(FilesTest, paths_do_not_lead_out_of_the_folder) {
	using namespace std::string_literals;
	// The suffix s keeps the zero byte within "a\0b". As a plain literal, the path would be a
	// harmless "a".
	for (std::string path : {"../a"s, "a/../../b"s, ".."s, "a\0b"s}) {
		EXPECT_EQ(files.write(path, "x"), FileError::BadPath) << path;
		EXPECT_EQ(files.read(path).error, FileError::BadPath) << path;
		EXPECT_FALSE(files.exists(path));
	}
	// Going up is allowed as long as the path stays inside: this one is just b.
	EXPECT_EQ(files.write("a/../b", "x"), FileError::None);
	EXPECT_EQ(files.rename("b", "../b"), FileError::BadPath);
}

TEST_F(FilesTest, a_test_lets_an_operation_fail) {
	files.write("a", "x");
	// Asked with the operation and its path, which for a rename is the old name. None lets the
	// operation go ahead.
	files.fault = [](Files::Operation operation, std::string_view path) {
		return operation == Files::Operation::Rename && path == "a" ? FileError::Full : FileError::None;
	};
	EXPECT_EQ(files.rename("a", "b"), FileError::Full);
	EXPECT_EQ(files.read("a").bytes, "x");
}

TEST_F(FilesTest, a_folder_has_one_game_until_that_ends_or_crashes) {
	int ready[2];
	ASSERT_EQ(pipe(ready), 0);
	pid_t other = fork();
	if (other == 0) {
		char done = files.claim();
		// Reports the result, then keeps the process alive, and with it the claim, until it is
		// killed.
		if (write(ready[1], &done, 1) == 1) pause();
		// Skips the destructors and exit handlers that this process inherited from the test.
		_exit(0);
	}
	char claimed = 0;
	// Blocks until the other process has tried its claim, so the two claims can't race.
	ASSERT_EQ(read(ready[0], &claimed, 1), 1);
	EXPECT_TRUE(claimed);
	EXPECT_FALSE(files.claim());
	kill(other, SIGKILL);
	// kill() merely sends the signal. The claim can be tried again once the process is really
	// gone.
	waitpid(other, nullptr, 0);
	EXPECT_TRUE(files.claim());
	close(ready[0]), close(ready[1]);
}

TEST(Files, a_tree_without_a_folder_finds_and_writes_nothing) {
	Tree tree;
	EXPECT_FALSE(tree.files().exists("a"));
	EXPECT_EQ(tree.files().read("a").error, FileError::Missing);
	EXPECT_EQ(tree.files().write("a", "x"), FileError::Missing);
}

TEST(Clock, a_replaced_one_moves_only_when_told_to) {
	Clock clock;
	EXPECT_NEAR(double(clock.unix_seconds()), double(std::time(nullptr)), 2);
	// One second before 2025 begins in UTC. The offset is in minutes, so local time is eight hours
	// ahead, at 07:59:59.
	clock.replace(1735689599, 8 * 60);
	auto start = clock.microseconds();
	EXPECT_EQ(clock.local(), (LocalTime{2025, 1, 1, 7, 59, 59, 3}));
	clock.advance(0.5);
	// Half a second doesn't show in whole seconds, but it is kept: the second half completes the
	// step to 1735689600.
	EXPECT_EQ(clock.unix_seconds(), 1735689599);
	clock.advance(0.5);
	EXPECT_EQ(clock.unix_seconds(), 1735689600);
	EXPECT_EQ(clock.microseconds() - start, 1'000'000);
	EXPECT_EQ(clock.local().date(), "2025-01-01");
}

TEST(Device, opens_only_web_links_and_keeps_the_arguments_after_two_dashes) {
	std::string words[] = {"game", "--windowed", "--", "--multi-round", "x"};
	char* argv[] = {words[0].data(), words[1].data(), words[2].data(), words[3].data(), words[4].data()};
	Device device(5, argv);
	EXPECT_EQ(device.arguments(), (std::vector<std::string>{"--multi-round", "x"}));
	std::vector<std::string> opened;
	device.link_opener = [&](const std::string& link) { return opened.push_back(link), true; };
	for (auto link :
	     {"file:///etc/passwd", "javascript:x", "https://", "https://a b", "https://a\nb", "-x", "HTTP:/x", ""})
		EXPECT_FALSE(device.open_link(link)) << link;
	EXPECT_TRUE(device.open_link("https://example.org/?a=b&c=%20$(x)"));
	// One link in total, so the refused ones didn't reach the opener.
	EXPECT_EQ(opened.size(), 1u);
	EXPECT_FALSE(device.system_name().empty());
}
