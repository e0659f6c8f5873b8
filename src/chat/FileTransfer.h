#pragma once

#include <stdexcept>

#include "core/Callback.h"

namespace game {

class FileTransferException : public std::runtime_error {  // for whoever names it
    using runtime_error::runtime_error;
};

// A file on its way to or from the IM server, in blocks that each bring their digest.
class FileTask : public Counted {
public:
    // The file's name; what went wrong, or an empty text; the bytes of a file that has come.
    using Done = Callback<std::string_view, std::string_view, std::string_view>;

    void Cancel() { End("[Dovekint] Canced by user."); }
    bool IsComplete() const { return m_HasEnded || m_Transferred == m_Size; }  // also when it was cancelled
    int GetProgress() const;                                                   // in hundredths
    const std::string& GetError() const { return m_Error; }
    double GetCurrentSpeed() const { return IsComplete() ? 0 : m_Speed; }  // bytes a second
    double GetAverageSpeed() const;  // from its beginning until it ended, or until now

protected:
    FileTask(const std::string& fileId, const std::string& localPath, const Done& done)
        : m_FileId(fileId), m_LocalPath(localPath), m_Done{done} {}

    virtual void Begin() = 0;
    virtual bool WaitsFor(const FileTask& other) const = 0;          // to end
    void End(const std::string& error, std::string_view data = {});  // only the first one counts

    const std::string m_FileId, m_LocalPath;
    int64_t m_Size = -1;  // until it is known
    int64_t m_Transferred = 0;
    bool m_HasEnded = false;
    bool m_WasHeard = true;  // the server has answered since the last tick

private:
    friend class FileTransfer;
    void Measure(double now);

    std::vector<Done> m_Done;
    Callback<> m_Ended;
    std::string m_Error;
    bool m_HasBegun = false;
    double m_LastHeard = 0;
    double m_BeginTime = 0, m_EndTime = 0;  // real ones
    // What was measured at the last tick.
    double m_Measured = 0, m_Speed = 0;
    int64_t m_MeasuredBytes = 0;
};

// Uploads go one after the other. Downloads begin at once, unless another one has the same id: the server's
// blocks name nothing else. All of them end when the server is silent for long.
class FileTransfer final : public Live {
public:
    void Upload(const std::string& fileId, const std::string& localPath, std::string_view data,
                const FileTask::Done& done);
    // A file that is on its way under this id already is shared with whoever asked before.
    Shared<FileTask> Download(const std::string& fileId, const std::string& localPath,
                              const FileTask::Done& done);
    void OnTick(double now);  // once a frame, with the seconds of real time

private:
    void Add(const Shared<FileTask>& task);
    void BeginWhatCan();
    void OnEnded();

    std::vector<Shared<FileTask>> m_Tasks;  // those that have not ended
};

}  // namespace game
