#include "framework/DownloadModule.h"

#include <algorithm>

#include "framework/EventModule.h"

namespace game {
namespace {

namespace fs = std::filesystem;

constexpr double kMeasureSeconds = 0.5;
constexpr double kLongestSilence = 8;
constexpr int kPatienceInDoubt = 3;

}  // namespace

const ClassOf<DownloadModule, Module> DownloadModule::s_Class{"DownloadModule",
                                                              Property("Speed", &DownloadModule::GetSpeed)};

void DownloadModule::Add(const fs::path& path, const std::string& address, const Value& data,
                         const DownloadRules& rules) {
    const auto isPatient = [](const Waiting& waiting) { return !waiting.m_Rules.m_IsUrgent; };
    const auto place = rules.m_IsUrgent ? std::ranges::find_if(m_Waiting, isPatient) : m_Waiting.end();
    m_Waiting.insert(place, {{path, address, 0, {}, data}, rules});
}

void DownloadModule::OnDestroyed() {
    for (const Running& running : m_Running) {
        std::error_code ignored;
        fs::remove(running.m_Unfinished, ignored);
    }
}

// What handlers add starts in the next frame.
void DownloadModule::Update() {
    const bool rests = m_IsInDoubt && !m_IsDead;  // before the next try
    if (!m_Running.empty()) m_Silence += GetWorld().GetClock().m_UnscaledFrameTime;
    else if (m_Waiting.empty() && !rests) NoteSign();  // who begins anew has all his patience
    for (const HttpAnswer& answer : m_Client.Serve()) Finish(answer);
    FollowProgress();
    for (size_t count = m_Waiting.size(); count > 0; --count) {
        if (m_Running.size() >= kAtOnce && !m_Waiting.front().m_Rules.m_IsUrgent) break;
        Waiting next = std::move(m_Waiting.front());
        m_Waiting.pop_front();
        Start(std::move(next));
    }
}

void DownloadModule::Start(Waiting next) {
    Download& download = next.m_Download;
    try {
        const fs::path path = download.m_Path;
        const fs::path unfinished = path.string() + "." + std::to_string(++m_LastNumber) + ".part";
        fs::create_directories(path.parent_path());
        HttpRequest request;
        request.m_Address = download.m_Address;
        request.m_File = unfinished;
        request.m_LongestAnswer = next.m_Rules.m_Longest;
        request.m_TimeLimit = next.m_Rules.m_TimeLimit;
        request.m_Patience =
            m_IsInDoubt ? std::min(next.m_Rules.m_Patience, kPatienceInDoubt) : next.m_Rules.m_Patience;
        m_Running.push_back({m_Client.Start(request), unfinished, download, next.m_Rules, m_IsInDoubt});
        Tell(kDownloadStarted, download);
    } catch (const std::exception& error) {
        download.m_Message = error.what();
        Tell(kDownloadFailed, download);
    }
}

void DownloadModule::Finish(const HttpAnswer& answer) {
    const auto found = std::find_if(m_Running.begin(), m_Running.end(), [&](const Running& running) {
        return running.m_Request == answer.m_Request;
    });
    Running done = std::move(*found);
    m_Running.erase(found);
    Download& download = done.m_Download;
    // A refusal is an answer, too.
    if (answer.m_Error.empty() || answer.m_Length > download.m_Length) {
        NoteSign();
    } else if (m_Silence > kLongestSilence) {
        m_IsInDoubt = true;
        if (done.m_BeganInDoubt) GiveUp(answer.m_Error);
    }
    m_Bytes += answer.m_Length - download.m_Length;
    download.m_Length = answer.m_Length;
    try {
        if (!answer.IsGood()) throw std::runtime_error(answer.GetFault());
        if (done.m_Rules.m_Check) done.m_Rules.m_Check(done.m_Unfinished);
        fs::rename(done.m_Unfinished, download.m_Path);
    } catch (const std::exception& error) {
        std::error_code ignored;
        fs::remove(done.m_Unfinished, ignored);
        download.m_Message = error.what();
        return Tell(kDownloadFailed, download);
    }
    Tell(kDownloadSucceeded, download);
}

void DownloadModule::NoteSign() {
    m_Silence = 0;
    m_IsInDoubt = m_IsDead = false;
}

// Each that waits would keep the player waiting, too.
void DownloadModule::GiveUp(const std::string& message) {
    if (std::exchange(m_IsDead, true)) return;
    for (Waiting& waiting : std::exchange(m_Waiting, {})) {
        waiting.m_Download.m_Message = message;
        Tell(kDownloadFailed, waiting.m_Download);
    }
}

void DownloadModule::FollowProgress() {
    std::vector<Download> changed;
    for (Running& running : m_Running) {
        Download& download = running.m_Download;
        const int64_t length = m_Client.GetReceived(running.m_Request);
        if (length == download.m_Length) continue;
        m_Bytes += length - download.m_Length;
        download.m_Length = length;
        changed.push_back(download);
    }
    if (!changed.empty()) NoteSign();
    const double now = GetWorld().GetClock().m_RealTime, seconds = now - m_LastMeasured;
    if (seconds >= kMeasureSeconds) {
        m_Speed = static_cast<float>(static_cast<double>(std::exchange(m_Bytes, 0)) / seconds);
        m_LastMeasured = now;
    }
    for (const Download& download : changed) Tell(kDownloadChanged, download);
}

void DownloadModule::Tell(Event<Download> event, const Download& download) {
    LogErrors(download.m_Address, [&] { GetModule<EventModule>()->FireNow(event, download); });
}

}  // namespace game
