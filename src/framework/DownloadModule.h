#pragma once

#include <deque>

#include "base/Http.h"
#include "framework/Events.h"
#include "framework/Module.h"

namespace game {

// Fetches files, several at once. They are not tried again: that is for whoever hears kDownloadFailed.
class DownloadModule final : public Module {
public:
    static const ClassOf<DownloadModule, Module> s_Class;

    // The file lies there when kDownloadSucceeded comes; until then what lay there before stays. The address
    // is a server's, or an absolute path.
    void Add(const std::filesystem::path& path, const std::string& address, const Value& data = {});

    float GetSpeed() const { return m_Speed; }  // bytes a second, of all together

private:
    friend class Framework;

    struct Running {
        int m_Request;
        std::filesystem::path m_Unfinished;
        Download m_Download;
    };

    void OnDestroyed() override;
    void Update();
    void Start(Download download);
    void Finish(const HttpAnswer& answer);
    void FollowProgress();
    void Tell(Event<Download> event, const Download& download);

    HttpClient m_Client;
    std::deque<Download> m_Waiting;
    std::vector<Running> m_Running;
    int m_LastNumber = 0;
    float m_Speed = 0;
    int64_t m_Bytes = 0;        // that came since the speed was last measured
    double m_LastMeasured = 0;  // in real time
};

}  // namespace game
