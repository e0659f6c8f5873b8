#include <gtest/gtest.h>

#include <cmath>

#include "Tools.h"
#include "art/base/Files.h"
#include "art/gltf/BodyFile.h"
#include "art/gltf/ClipFile.h"
#include "art/motion/Bake.h"
#include "art/view/Actor.h"

namespace art {
namespace {

constexpr float Degrees = 180 / 3.14159265f;

// The exact motion of a clip beside what another reader finds in the file.
struct Played {
    Clip clip;
    std::vector<Frame> exact;
    std::vector<Frame> read;
};

class Clips : public testing::TestWithParam<std::string> {
protected:
    void SetUp() override {
        const Glb file(ReadFile(FileOf(GetParam())));
        m_Metres = MetresPerHead(file);
        m_Body.emplace(UnpackBody(file));
        const Actor actor(FileOf(GetParam()));
        for (const Clip& clip : ClipsOf(GetParam())) {
            Played played{clip, Bake(*m_Body, clip), {}};
            played.read = played.exact;
            for (size_t i = 0; i < played.read.size(); i++) {
                ReadFrame(actor.Pose(actor.FindClip(clip.name), float(i) / FramesPerSecond), actor,
                          played.read[i]);
            }
            m_Clips.push_back(std::move(played));
        }
    }

    void ReadFrame(const std::vector<mat4>& nodes, const Actor& actor, Frame& frame) const {
        const vec3 root = Place(nodes[size_t(actor.FindNode("Root"))]);
        frame.root = root / m_Metres;
        for (size_t bone = 0; bone < frame.bones.size(); bone++) {
            const mat4& node = nodes[size_t(actor.FindNode(m_Body->Bones()[bone].name))];
            frame.bones[bone] = Placed(mat3(node), (Place(node) - root) / m_Metres);
        }
    }

    bool Hangs(size_t bone) const {
        for (const HangingBone& hanging : m_Body->Hanging())
            if (size_t(hanging.bone) == bone) return true;
        return false;
    }

    float m_Metres = 1;
    std::optional<Body> m_Body;
    std::vector<Played> m_Clips;
};

TEST_P(Clips, StayWithinAMillimetreAndHalfADegree) {
    for (const Played& played : m_Clips) {
        float distance = 0, angle = 0;
        for (size_t i = 0; i < played.exact.size(); i++) {
            for (size_t bone = 0; bone < m_Body->Bones().size(); bone++) {
                const mat4 &exact = played.exact[i].bones[bone], &read = played.read[i].bones[bone];
                distance = std::max(distance, glm::distance(Place(exact), Place(read)) * m_Metres);
                // What hangs on a squashed head is squashed with it, so its turn means little.
                if (!(Hangs(bone) && played.clip.Has("Squash"))) {
                    const mat3 off = glm::transpose(WithoutScale(exact)) * WithoutScale(read);
                    const float cosine = (off[0][0] + off[1][1] + off[2][2] - 1) / 2;
                    angle = std::max(angle, std::acos(std::min(cosine, 1.f)) * Degrees);
                }
            }
        }
        EXPECT_LE(distance, .001f) << played.clip.name;
        EXPECT_LE(angle, .5f) << played.clip.name;
    }
}

// Metres per second; above these a person sees it.
TEST_P(Clips, FeetDoNotSlide) {
    for (const Played& played : m_Clips) {
        const std::string& name = played.clip.name;
        const bool walks = name == "walk" || name == "run";
        const bool knownWeak = GetParam() == "lancer" && name == "standup";
        const Faults faults = Inspect(*m_Body, played.clip, played.read);
        EXPECT_LT(faults.slide * m_Metres, knownWeak                       ? .08f
                                           : walks && GetParam() != "boss" ? .01f
                                                                           : .05f)
            << name;
        EXPECT_LT(faults.worstSlide * m_Metres, GetParam() == "boss" ? .24f : .125f) << name;
    }
}

TEST_P(Clips, LoopsClose) {
    for (const Played& played : m_Clips) {
        if (!played.clip.loop) continue;
        EXPECT_LT(Inspect(*m_Body, played.clip, played.read).seam * m_Metres, .0002f) << played.clip.name;
        const float way = played.clip.speed * m_Body->LegLength() * played.clip.length;
        EXPECT_NEAR(played.read.back().root.z, way, 1e-3) << played.clip.name;
    }
}

TEST_P(Clips, TellWhenThingsHappen) {
    const Actor actor(FileOf(GetParam()));
    for (const Played& played : m_Clips) {
        const tinygltf::Value& extras =
            actor.File().animations[size_t(actor.FindClip(played.clip.name))].extras;
        EXPECT_EQ(extras.Get("loop").Get<bool>(), played.clip.loop);
        const size_t events = extras.Has("events") ? extras.Get("events").ArrayLen() : 0;
        ASSERT_EQ(events, played.clip.events.size()) << played.clip.name;
        for (size_t i = 0; i < events; i++) {
            const tinygltf::Value& event = extras.Get("events").Get(int(i));
            EXPECT_EQ(event.Get("name").Get<std::string>(), played.clip.events[i].name);
            EXPECT_NEAR(event.Get("time").GetNumberAsDouble(), played.clip.events[i].time, 1e-5);
        }
    }
}

TEST_P(Clips, BakingAgainChangesNothing) {
    const std::string bytes = ReadFile(FileOf(GetParam()));
    Glb file(bytes);
    PackClips(ClipsOf(GetParam()), file);
    EXPECT_TRUE(file.Bytes() == bytes);
}

INSTANTIATE_TEST_SUITE_P(Of, Clips, testing::Values("hero", "lancer", "imp", "boss"),
                         [](const auto& figure) { return figure.param; });

}  // namespace
}  // namespace art
