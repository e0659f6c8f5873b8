#pragma once

#include <deque>
#include <functional>

#include "base/Http.h"
#include "framework/Events.h"
#include "framework/Module.h"

namespace game {

// What a download may cost, and what it has to be.
struct DownloadRules {
    int64_t m_Longest = int64_t{4} << 30;  // bytes
    float m_TimeLimit = 0;                 // seconds; 0 = it may last while bytes arrive
    int m_Patience = 15;                   // seconds without any
    bool m_IsUrgent = false;               // begins at once, however many are under way
    // Throws when the file that has come shall not take the old one's place.
    std::function<void(const std::filesystem::path&)> m_Check{};
};

// For the short lists that the start waits for: the player hears soon when the server does not answer.
inline DownloadRules ForList(int failures) {
    return {16 << 20, 30, failures == 0 ? 5 : failures == 1 ? 3 : 1, true};
}

// Fetches files, several at once. They are not tried again: that is for whoever hears kDownloadFailed, unless
// the line is dead.
class DownloadModule final : public Module {
public:
    static const ClassOf<DownloadModule, Module> s_Class;
    static constexpr size_t kAtOnce = 4;  // others wait

    // The file lies there when kDownloadSucceeded comes; until then what lay there before stays. The address
    // is a server's, or an absolute path.
    void Add(const std::filesystem::path& path, const std::string& address, const Value& data = {},
             const DownloadRules& rules = {});

    // One download has ended without an answer after a long silence, then one that began later, and nothing
    // has come of any since.
    bool IsDead() const { return m_IsDead; }
    float GetSpeed() const { return m_Speed; }  // bytes a second, of all together

private:
    friend class Framework;

    struct Waiting {
        Download m_Download;
        DownloadRules m_Rules;
    };
    struct Running {
        int m_Request;
        std::filesystem::path m_Unfinished;
        Download m_Download;
        DownloadRules m_Rules;
        bool m_BeganInDoubt;
    };

    void OnDestroyed() override;
    void Update();
    void Start(Waiting next);
    void Finish(const HttpAnswer& answer);
    void FollowProgress();
    void NoteSign();
    void GiveUp(const std::string& message);
    void Tell(Event<Download> event, const Download& download);

    HttpClient m_Client;
    std::deque<Waiting> m_Waiting;
    std::vector<Running> m_Running;
    int m_LastNumber = 0;
    double m_Silence = 0;      // seconds with downloads under way in which nothing came
    bool m_IsInDoubt = false;  // one download has ended without an answer
    bool m_IsDead = false;
    float m_Speed = 0;
    int64_t m_Bytes = 0;        // that came since the speed was last measured
    double m_LastMeasured = 0;  // in real time
};

}  // namespace game
