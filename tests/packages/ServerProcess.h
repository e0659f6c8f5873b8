/*
 * Runs the resource server as a child process for as long as the object lives. The constructor
 * sends the child's output into a pipe and waits for its first line, which becomes the address, so
 * a test can connect as soon as it has the object.
 */
#pragma once

#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <filesystem>
#include <string>

namespace game {

// The resource server as a program of its own, on any free port.
class ServerProcess {
public:
    explicit ServerProcess(const std::filesystem::path& folder, const std::string& port = "0",
                           const std::string& speed = "0") {
        int ends[2];
        if (pipe(ends) != 0) return;
        m_Process = fork();
        if (m_Process == 0) {
            dup2(ends[1], STDOUT_FILENO);
            execl(RESOURCE_SERVER, RESOURCE_SERVER, "--port", port.c_str(), "--folder", folder.c_str(),
                  "--speed", speed.c_str(), nullptr);
            // Reached when execl fails; _exit ends the child without running the test program's
            // exit handlers a second time.
            _exit(1);
        }
        // With this end left open, a child that dies early would not end the output, and the read
        // below would wait for ever.
        close(ends[1]);
        m_Output = ends[0];
        for (char letter = 0; read(m_Output, &letter, 1) == 1 && letter != '\n';) m_Address += letter;
    }
    ~ServerProcess() {
        kill(m_Process, SIGKILL);
        // Collects the killed child, which would otherwise stay as a zombie.
        waitpid(m_Process, nullptr, 0);
        close(m_Output);
    }
    ServerProcess(const ServerProcess&) = delete;
    ServerProcess& operator=(const ServerProcess&) = delete;

    const std::string& GetAddress() const { return m_Address; }  // with the path where the game looks
    std::string GetPort() const {
        // The last colon is the one before the port, not the one of the scheme: "host:8080/path"
        // gives "8080".
        const size_t port = m_Address.rfind(':') + 1;
        return m_Address.substr(port, m_Address.find('/', port) - port);
    }

private:
    pid_t m_Process = 0;
    int m_Output = -1;
    std::string m_Address;
};

}  // namespace game
