/*
 * Moves files to and from the IM server in blocks over the IMEvent bus. Add and OnEnded both lead
 * to BeginWhatCan, which starts the tasks that no running task holds up. A started task registers
 * its handlers, sends its request and goes on with the server's replies, until End tells the
 * callbacks and has the task taken off the list. OnTick has to be called regularly, since it alone
 * measures speeds and ends a running task that the server leaves without an answer.
 */
#include "chat/FileTransfer.h"

#include <algorithm>
#include <chrono>

#include "base/Digest.h"
#include "base/Log.h"
#include "chat/IMEvent.h"
#include "schema/BGIMSys.h"

namespace game {
namespace {

using namespace BGIMSys;

// Each block of an upload but the last has exactly this size, and SendBlock relies on that when it
// turns a byte offset into a block number.
constexpr size_t kBlockSize = 4096;
constexpr double kPatience = 8;  // seconds without a word from the server

// The steady clock does not jump when the system time is set, so differences between two calls are
// true durations. A single value means nothing by itself.
double GetNow() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// Sends a block, waits until the server has it, and sends the next. After a refusal it waits in vain.
class UploadTask final : public FileTask {
public:
    // The data is copied, so the caller may drop its buffer while blocks are still leaving. The
    // size is known from the start, unlike that of a download.
    UploadTask(const std::string& fileId, const std::string& localPath, std::string_view data,
               const Done& done)
        : FileTask(fileId, localPath, done), m_Data(data), m_Md5(Md5(data)) {
        m_Size = static_cast<int64_t>(data.size());
    }

private:
    void Begin() override {
        IMEvent.RegistEvent(Event<Value>{IMS2C_UploadFileData}, On(&UploadTask::OnBlockTaken, this));
        IMEvent.RegistEvent(Event<Value>{IMS2C_UploadFileDone}, On(&UploadTask::OnFileTaken, this));
        SendBlock();
    }

    bool WaitsFor(const FileTask& other) const override { return dynamic_cast<const UploadTask*>(&other); }

    void SendBlock() {
        const std::string_view block = std::string_view(m_Data).substr(m_Sent, kBlockSize);
        if (block.empty()) return;
        IMUpLoadFileDataReq request;
        request.fileId = m_FileId;
        request.fileName = m_LocalPath;
        request.fileMd5 = m_Md5;
        // Rounds up, and the number below counts from 0. For 10000 bytes the total is 14095 / 4096
        // = 3, and the offsets 0, 4096 and 8192 give the numbers 0, 1 and 2, the last block
        // holding 1808 bytes.
        request.contentTotal = static_cast<int32_t>((m_Data.size() + kBlockSize - 1) / kBlockSize);
        request.contentNum = static_cast<int32_t>(m_Sent / kBlockSize);
        request.contentMd5 = Md5(block);
        request.content = block;
        // Moved on before the block is sent, so that OnBlockTaken finds the new offset however
        // soon the answer comes.
        m_Sent += block.size();
        IMEvent.SendValue(IMC2S_UploadFileData, request);
    }

    // Replies for other files arrive on the same bus, hence the check of the id. A refusal leaves
    // m_WasHeard alone, so OnTick ends the task once kPatience is over.
    void OnBlockTaken(const Value& reply) {
        const auto* answer = reply.Find<const IMUpLoadFileDataResp>();
        if (m_HasEnded || !answer || answer->fileId != m_FileId ||
            answer->result != FileTransferResultSuccess)
            return;
        m_WasHeard = true;
        // With one block under way at a time, all that was sent has now been taken. Progress
        // therefore counts confirmed bytes only.
        m_Transferred = static_cast<int64_t>(m_Sent);
        if (m_Sent < m_Data.size()) return SendBlock();
        IMUploadFileDoneReq request;
        request.fileId = m_FileId;
        request.fileName = m_LocalPath;
        request.fileMd5 = m_Md5;
        IMEvent.SendValue(IMC2S_UploadFileDone, request);
    }

    void OnFileTaken(const Value& reply) {
        const auto* answer = reply.Find<const IMUploadFileDoneResp>();
        if (answer && answer->fileId == m_FileId && answer->result == FileTransferResultSuccess) End("");
    }

    const std::string m_Data, m_Md5;
    size_t m_Sent = 0;
};

// Asks for a file and collects the blocks that the server sends by itself.
class DownloadTask final : public FileTask {
public:
    using FileTask::FileTask;

private:
    // The handlers are registered before the request goes out, so that no reply can come too early
    // for them.
    void Begin() override {
        IMEvent.RegistEvent(Event<Value>{IMS2C_DownloadFileBegin}, On(&DownloadTask::OnBegin, this));
        IMEvent.RegistEvent(Event<Value>{IMS2C_DownloadFileData}, On(&DownloadTask::OnBlock, this));
        IMDownLoadFileBeginReq request;
        request.fileId = m_FileId;
        request.filePath = m_LocalPath;
        IMEvent.SendValue(IMC2S_DownloadFileBegin, request);
    }

    bool WaitsFor(const FileTask& other) const override {
        const auto* download = dynamic_cast<const DownloadTask*>(&other);
        return download && download->m_FileId == m_FileId;
    }

    void OnBegin(const Value& reply) {
        m_WasHeard = true;
        const auto* answer = reply.Find<const IMDownLoadFileBeginResp>();
        if (m_HasEnded || !answer || answer->fileId != m_FileId) return;
        if (answer->result != FileTransferResultSuccess || answer->fileSize < 0) return End("error");
        m_Size = answer->fileSize;
        m_Md5 = answer->fileMd5;
    }

    // Blocks carry no position and are appended as they come. Until OnBegin has set the size it is
    // -1, and any block is dropped, even an empty one, since 0 > -1.
    void OnBlock(const Value& reply) {
        m_WasHeard = true;
        const auto* block = reply.Find<const IMDownLoadFileDataResp>();
        if (m_HasEnded || !block || block->fileId != m_FileId) return;
        const std::string_view data = block->data ? std::string_view(*block->data) : "";
        const int64_t size = m_Transferred + static_cast<int64_t>(data.size());
        // A block that would exceed the announced size or does not match its digest leaves both
        // the data and the count as they were.
        if (size > m_Size || Md5(data) != block->dataMd5) return;
        m_Data += data;
        m_Transferred = size;
        if (size == m_Size) End(Md5(m_Data) == m_Md5 ? "" : "Error file md5", m_Data);
    }

    std::string m_Data, m_Md5;
};

}  // namespace

// An unknown size gives 0 and an empty file 100. Division cuts off: 4096 of 10000 bytes is 40.
int FileTask::GetProgress() const {
    if (m_Size <= 0) return m_Size == 0 ? 100 : 0;
    return static_cast<int>(m_Transferred * 100 / m_Size);
}

void FileTask::End(const std::string& error, std::string_view data) {
    if (m_HasEnded) return;
    // Also keeps the bytes alive that a download passes as a view into its own m_Data.
    const Shared<FileTask> self(this);  // the callbacks may drop it
    // Set before the callbacks run: a Cancel from one of them returns at once, and a Download from
    // one starts a new task instead of adding to m_Done during the loop.
    m_HasEnded = true;
    m_EndTime = GetNow();
    m_Error = error;
    for (const Done& done : m_Done)
        LogErrors(m_LocalPath, [&] { done(m_LocalPath, m_Error, error.empty() ? data : ""); });
    m_Ended();
}

void FileTransfer::Upload(const std::string& fileId, const std::string& localPath, std::string_view data,
                          const FileTask::Done& done) {
    Add(new UploadTask(fileId, localPath, data, done));
}

Shared<FileTask> FileTransfer::Download(const std::string& fileId, const std::string& localPath,
                                        const FileTask::Done& done) {
    // Only the same id with the same path is shared. The same id with another path becomes a task
    // of its own, which WaitsFor holds back until the first has ended.
    for (const Shared<FileTask>& task : m_Tasks)
        if (!task->m_HasEnded && dynamic_cast<DownloadTask*>(task.Get()) && task->m_FileId == fileId &&
            task->m_LocalPath == localPath) {
            task->m_Done.push_back(done);
            return task;
        }
    const Shared<FileTask> task = new DownloadTask(fileId, localPath, done);
    Add(task);
    return task;
}

void FileTransfer::Add(const Shared<FileTask>& task) {
    if (task->m_LocalPath.empty()) throw std::invalid_argument("Can not be null or empty.");
    // Has to be set before BeginWhatCan, because the task may end while it begins.
    task->m_Ended = On(&FileTransfer::OnEnded, this);
    m_Tasks.push_back(task);
    BeginWhatCan();
}

void FileTransfer::BeginWhatCan() {
    const std::vector<Shared<FileTask>> tasks = m_Tasks;  // one that begins may end at once
    for (const Shared<FileTask>& task : tasks) {
        // Looks at m_Tasks and not at the copy, so it sees what nested calls have changed. A task
        // is never in its own way, as it has not begun yet.
        const auto isInItsWay = [&](const Shared<FileTask>& other) {
            return other->m_HasBegun && !other->m_HasEnded && task->WaitsFor(*other);
        };
        if (task->m_HasBegun || task->m_HasEnded || std::ranges::any_of(m_Tasks, isInItsWay)) continue;
        // Set before Begin, so that a nested BeginWhatCan does not start the task a second time.
        task->m_HasBegun = true;
        task->m_BeginTime = GetNow();
        task->Begin();
    }
}

void FileTransfer::OnEnded() {
    std::erase_if(m_Tasks, [](const auto& task) { return task->m_HasEnded; });
    BeginWhatCan();
}

// The first call only notes the time. Later ones take the bytes since the last call: from 4096 to
// 12288 in half a second makes 16384 a second.
void FileTask::Measure(double now) {
    if (m_Measured == 0) m_Measured = now;
    if (now <= m_Measured || IsComplete()) return;
    m_Speed = static_cast<double>(m_Transferred - m_MeasuredBytes) / (now - m_Measured);
    m_MeasuredBytes = m_Transferred;
    m_Measured = now;
}

double FileTask::GetAverageSpeed() const {
    const double seconds = (m_HasEnded ? m_EndTime : GetNow()) - m_BeginTime;
    return m_Size > 0 && m_HasBegun && seconds > 0 ? static_cast<double>(m_Transferred) / seconds : 0;
}

void FileTransfer::OnTick(double now) {
    const std::vector<Shared<FileTask>> tasks = m_Tasks;  // some may end
    for (const Shared<FileTask>& task : tasks) {
        if (!task->m_HasBegun) continue;
        task->Measure(now);
        // A new task starts with m_WasHeard set, so its patience runs from its first tick after it
        // began and not from the time it was queued. Last heard at 10, it survives the tick at 18
        // and ends at the next one after that.
        if (std::exchange(task->m_WasHeard, false)) task->m_LastHeard = now;
        else if (now - task->m_LastHeard > kPatience) task->End("[Dovekint] Task timed out.");
    }
}

}  // namespace game
