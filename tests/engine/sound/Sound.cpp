/*
 * Plays generated tones through a world and checks the sound that comes out, sample by sample or
 * by loudness. A frame has two halves: the world's step moves the sources on and chooses the
 * voices, then the recorder turns them into stereo samples that pile up from the start of the
 * test. Times in the checks therefore count from the first recorded frame. Mixers, templates and
 * damaged files are tested through temporary folders or files named after the process, so that
 * parallel runs do not meet.
 */
#include <gtest/gtest.h>

#include <sndfile.h>
#include <unistd.h>

#include <cmath>

#include "base/Files.h"
#include "base/Log.h"
#include "engine/sound/AudioListener.h"
#include "engine/sound/Classes.h"
#include "engine/sound/SoundRecorder.h"
#include "engine/sound/Sounds.h"

// libsndfile forgets some memory when it refuses a damaged Ogg file.
extern "C" const char* __lsan_default_suppressions();
// LeakSanitizer looks this function up by its name, which is why it needs C linkage.
extern "C" const char* __lsan_default_suppressions() { return "leak:vorbis_info_init\n"; }

namespace game {
namespace {

constexpr int kRate = VoiceMixer::kRate;
constexpr float kFrame = 0.02f;

// A quiet tone with whole periods, so that its end runs into its beginning.
std::vector<float> Tone(float seconds, float frequency = 100, float height = 0.5f) {
    // Rounded, since a product just below a whole number would lose a sample. 0.1 seconds give
    // 4800 samples, ten periods of 480.
    std::vector<float> samples(static_cast<size_t>(seconds * kRate + 0.5f));
    for (size_t i = 0; i < samples.size(); ++i)
        samples[i] = height * std::sin(6.2831853f * frequency * static_cast<float>(i) / kRate);
    return samples;
}

class Sound : public testing::Test {
protected:
    Sound() { TakeLog(); }  // of other tests

    AudioSource& AddSource(float seconds, Vec3 place = {}) {
        Object& object = m_World.GetRoot().AddChild("Source");
        object.SetPosition(place);
        AudioSource& source = object.Add<AudioSource>();
        source.SetClip(AudioClip::FromSamples("tone", Tone(seconds), 1, kRate));
        return source;
    }
    void Step(int frames = 1, float seconds = kFrame) {
        for (int i = 0; i < frames; ++i) {
            m_World.Step(seconds);
            m_Recorder.Record(m_World);
        }
    }
    // How loud one side was from one moment to another.
    float Loudness(int side, float from, float to) const {
        // Root of the mean square; a tone of height 0.5 gives 0.5 / sqrt(2) = 0.354. Left and
        // right alternate in the recording, and a span that was not recorded yet throws.
        double sum = 0;
        const auto begin = static_cast<size_t>(from * kRate), end = static_cast<size_t>(to * kRate);
        for (size_t i = begin; i < end; ++i) sum += std::pow(m_Recorder.GetStereo().at(i * 2 + side), 2);
        return static_cast<float>(std::sqrt(sum / static_cast<double>(end - begin)));
    }

    World m_World{SoundClasses()};
    SoundRecorder m_Recorder;
};

TEST_F(Sound, PositionFollowsTheFrames) {
    AudioSource& source = AddSource(0.1f);
    source.SetPosition(0.04f);
    EXPECT_FALSE(source.IsPlaying());
    source.Play();
    m_World.SetSpeed(0);  // the game stands still, its sounds do not
    Step();
    EXPECT_NEAR(source.GetPosition(), 0.06f, 1e-5f);
    source.Pause();
    Step();
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_NEAR(source.GetPosition(), 0.06f, 1e-5f);
    source.Unpause();
    source.SetPitch(0.5f);
    Step(3);
    EXPECT_NEAR(source.GetPosition(), 0.09f, 1e-5f);
    EXPECT_TRUE(source.IsPlaying());
    Step();
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_EQ(source.GetPosition(), 0);

    source.SetLooping(true);
    source.SetPitch(1);
    source.Play();
    Step(7);
    EXPECT_NEAR(source.GetPosition(), 0.04f, 1e-5f);
    source.GetObject().SetActive(false);
    EXPECT_FALSE(source.IsPlaying());
    source.Play();
    EXPECT_FALSE(source.IsPlaying());
    source.GetObject().SetActive(true);
    source.Play();
    source.SetClip(nullptr);
    EXPECT_FALSE(source.IsPlaying());
    source.Play();
    EXPECT_FALSE(source.IsPlaying());
    Step();
}

TEST_F(Sound, SamplesComeOutAsTheyAre) {
    AudioSource& source = AddSource(0.1f);
    Step(2, 0.013f);
    source.Play();
    // A frame of 7.1 ms is 340.8 samples long, so the borders fall between samples; rounding must
    // neither drop nor repeat one. The sound begins after two frames of 13 ms.
    Step(20, 0.0071f);
    const std::vector<float> tone = Tone(0.1f);
    const size_t begin = 1248;  // 26 ms
    for (size_t i = 0; i < tone.size(); ++i) {
        ASSERT_NEAR(m_Recorder.GetStereo()[(begin + i) * 2], tone[i], 1e-4f) << i;
        ASSERT_NEAR(m_Recorder.GetStereo()[(begin + i) * 2 + 1], tone[i], 1e-4f) << i;
    }
    EXPECT_EQ(Loudness(0, 0, 0.026f), 0);
    EXPECT_EQ(Loudness(0, 0.1265f, 0.16f), 0);
}

// The fade has to be over by 30 ms, where the comparison begins. From there on the recording must
// equal one unbroken tone across the joints at every 0.1 seconds. After Stop at 0.5 the sound may
// ring for 6 ms at most.
TEST_F(Sound, LoopsFadeInAndHaveNoJoint) {
    AudioSource& source = AddSource(0.1f);
    source.SetLooping(true);
    source.Play();
    Step(25);
    EXPECT_LT(Loudness(0, 0, 0.005f), 0.05f);
    const std::vector<float> tone = Tone(0.5f);
    for (size_t i = kRate * 3 / 100; i < tone.size(); ++i)
        ASSERT_NEAR(m_Recorder.GetStereo()[i * 2], tone[i], 1e-3f) << i;
    source.Stop();
    Step(2);
    EXPECT_EQ(Loudness(0, 0.506f, 0.54f), 0);
}

TEST_F(Sound, PlacesAreHeard) {
    Object& ears = m_World.GetRoot().AddChild("Ears");
    ears.Add<AudioListener>();
    ears.SetEuler({0, 90, 0});  // looks along +x, so that -z lies on its right
    // At 50 units a quarter is left on both sides when the sound lies straight ahead. From the
    // side the shares differ but their power stays the same: 0.055² + 0.349² is about 2 * 0.25².
    const struct {
        Vec3 place;
        float blend;
        float left, right;  // of the clip's loudness
    } cases[] = {
        {{50, 0, 0}, 0, 1, 1},          // flat: the place does not matter
        {{50, 0, 0}, 1, 0.25f, 0.25f},  // half way to silence
        {{100, 0, 0}, 1, 0, 0},          {{0, 0, -50}, 1, 0.055f, 0.349f},
        {{0, 0, 50}, 1, 0.349f, 0.055f}, {{0, 0, 0}, 1, 1, 1},
    };
    for (const auto& each : cases) {
        AudioSource& source = AddSource(0.1f, each.place);
        source.SetSpatialBlend(each.blend);
        // The cases share one recording, so each measures from its own start. Ten frames last
        // twice as long as the tone, which keeps it out of the next case.
        const float begin = static_cast<float>(m_World.GetClock().m_RealTime);
        source.Play();
        Step(10);
        const float whole = 0.5f / std::sqrt(2.0f);
        EXPECT_NEAR(Loudness(0, begin, begin + 0.1f) / whole, each.left, 0.01f) << each.place.x;
        EXPECT_NEAR(Loudness(1, begin, begin + 0.1f) / whole, each.right, 0.01f) << each.place.x;
    }
}

// Coming nearer by 0.68 in a frame is 34 units a second and makes the clip run a tenth faster. The
// jump to 10 would be thousands of units a second; it counts as being put there and plays at
// normal pitch, hence 1.1 + 1 = 2.1 frames.
TEST_F(Sound, WhatComesNearerSoundsHigher) {
    m_World.GetRoot().AddChild("Ears").Add<AudioListener>();
    AudioSource& source = AddSource(1, {0, 0, 90});
    source.SetSpatialBlend(1);
    source.Play();
    Step();
    const float before = source.GetPosition();
    source.GetObject().SetPosition({0, 0, 90 - 34 * kFrame});
    Step();
    EXPECT_NEAR(source.GetPosition() - before, kFrame * 1.1f, 1e-4f);
    source.GetObject().SetPosition({0, 0, 10});  // put there, not flown
    Step();
    EXPECT_NEAR(source.GetPosition() - before, kFrame * 2.1f, 1e-4f);
}

TEST_F(Sound, EqualOnesThatBeginTogetherAreHeardOnce) {
    AudioSource &first = AddSource(0.3f), &second = AddSource(0.3f), &late = AddSource(0.3f);
    // Equal means the same clip object; AddSource makes a new one for each source.
    for (AudioSource* source : {&second, &late}) source->SetClip(first.GetClip());
    first.Play();
    second.Play();
    Step(4);  // 80 ms
    const float alone = Loudness(0, 0.02f, 0.08f);
    EXPECT_NEAR(alone, 0.5f * 0.7071f, 0.01f);
    // Begins 80 ms later, eight whole periods of the tone, so that the two waves add up instead of
    // cancelling out.
    late.Play();
    Step(3);
    EXPECT_GT(Loudness(0, 0.09f, 0.14f), alone * 1.3f) << "a blow that follows is another one";
}

// Both share a clip and begin together. The far one is faint at a distance of 90, the near one is
// flat and at full strength, so the near one has to win. The loser runs on silently and takes over
// when the winner stops.
TEST_F(Sound, OfEqualOnesTheLoudestIsHeard) {
    m_World.GetRoot().AddChild("Ears").Add<AudioListener>();
    AudioSource &far = AddSource(0.5f, {0, 0, 90}), &near = AddSource(0.5f);
    near.SetClip(far.GetClip());
    far.SetSpatialBlend(1);
    far.Play();
    near.Play();
    const auto count = [&] {
        return std::ranges::count_if(m_World.Get<Sounds>().GetVoices(), [](const Voice& voice) {
            return voice.m_Left + voice.m_MiddleLeft > 0;
        });
    };
    for (int i = 0; i < 4; ++i) {
        // A source may begin within a long frame, and even then the two must not be heard side by
        // side.
        Step(1, 0.05f);  // long frames
        EXPECT_EQ(count(), 1);
    }
    EXPECT_NEAR(Loudness(0, 0.05f, 0.2f), 0.5f * 0.7071f, 0.01f);
    near.Stop();
    Step(2, 0.05f);
    EXPECT_GT(Loudness(0, 0.25f, 0.3f), 0.001f) << "the other one goes on";

    // Begun apart and resumed together they are no echoes.
    for (AudioSource* source : {&far, &near}) source->Stop();
    far.SetSpatialBlend(0);
    far.Play();
    Step(4, 0.05f);
    near.Play();
    // The two are now 0.2 seconds apart in the clip. Resuming them in the same frame must not make
    // them count as begun together, so both stay audible.
    Step(1, 0.05f);
    for (AudioSource* source : {&far, &near}) source->Pause();
    for (AudioSource* source : {&far, &near}) source->Unpause();
    Step(1, 0.05f);
    EXPECT_EQ(count(), 2);
}

// Levels in the file are decibels, so -20 is a factor of 0.1, while SetVolume takes a plain
// factor. The voice gets 0.5 * 0.1 * 2 = 0.1 from source, bus and parent bus. A file with a bus
// that lacks its parent, or with a level that is no number, is refused as a whole.
TEST_F(Sound, VolumeMuteAndBus) {
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("mixer-" + std::to_string(getpid()));
    WriteFile(folder / "Game.mixer", "Master: 0\nMaster/Music: -20\n");
    WriteFile(folder / "Orphan.mixer", "Master: 0\nSpeech/Hero: 0\n");
    WriteFile(folder / "Loud.mixer", "Master: 0\nMaster/Music: loud\n");
    World world(SoundClasses(), folder.string());
    const Shared<AudioMixer> mixer = world.GetAssets().Load<AudioMixer>("Game.mixer");
    EXPECT_FALSE(world.GetAssets().Load<AudioMixer>("Orphan.mixer"));
    EXPECT_FALSE(world.GetAssets().Load<AudioMixer>("Loud.mixer"));
    EXPECT_EQ(TakeLog(),
              "Orphan.mixer: Speech/Hero needs a bus Speech\nLoud.mixer: line 2: bad conversion\n");
    std::filesystem::remove_all(folder);
    ASSERT_TRUE(mixer);
    EXPECT_FALSE(mixer->Find("Master/Music/0"));

    AudioSource& source = AddSource(1);
    source.SetVolume(0.5f);
    source.SetBus(mixer->Find("Master/Music").operator AudioBus*());
    mixer->Find("Master")->SetVolume(2);
    source.Play();
    Step();
    EXPECT_NEAR(m_World.Get<Sounds>().GetVoices().at(0).m_Left, 0.1f, 1e-5f);
    source.SetMuted(true);
    Step();
    // A muted source keeps its voice, at strength 0.
    EXPECT_EQ(m_World.Get<Sounds>().GetVoices().at(0).m_Left, 0);
}

// A lower priority number goes first, and among equals the louder source does. The last source has
// priority 10 and leads as run 40; the one before it has volume 1 and follows as run 39.
TEST_F(Sound, TheMostImportantAreHeard) {
    for (int i = 0; i < 40; ++i) {
        AudioSource& source = AddSource(1);
        source.SetPriority(i == 39 ? 10 : 128);
        source.SetVolume(i == 38 ? 1 : 0.5f);
        source.Play();
    }
    Step();
    const std::vector<Voice>& voices = m_World.Get<Sounds>().GetVoices();
    ASSERT_EQ(voices.size(), Sounds::kMostVoices);
    EXPECT_EQ(voices[0].m_Run, 40u);
    EXPECT_EQ(voices[1].m_Run, 39u);
    // The sum of so many tones would go far beyond 1, so the mixer has to hold it down.
    for (const float x : m_Recorder.GetStereo()) ASSERT_LT(std::abs(x), 1);

    // One that is crowded out for a moment comes back.
    VoiceMixer mixer;
    std::vector<float> stereo(96);
    mixer.Render({&voices[0], 1}, stereo);
    // Rendering without the voice stands for the moment in which it is crowded out; the mixer must
    // not take it for finished.
    mixer.Render({}, stereo);
    for (int i = 0; i < 100; ++i) mixer.Render({&voices[0], 1}, stereo);
    EXPECT_GT(*std::ranges::max_element(stereo), 0.01f);
}

// A place, volume, pitch or position that is not a number must stay with its own source. The other
// one keeps its 0.354, since a single such value in the sum would spoil the samples of both.
TEST_F(Sound, NonsenseDoesNotSpoilTheRest) {
    const float nonsense = std::nanf("");
    m_World.GetRoot().AddChild("Ears").Add<AudioListener>();
    AddSource(1).Play();
    AudioSource& source = AddSource(1, {nonsense, 0, 0});
    source.SetLooping(true);
    source.SetSpatialBlend(1);
    source.Play();
    Step(5);
    source.GetObject().SetPosition({0, 0, 1});
    source.SetVolume(nonsense);
    source.SetPitch(nonsense);
    source.SetPosition(nonsense);
    Step(5);
    EXPECT_EQ(source.GetPosition(), 0);
    EXPECT_NEAR(Loudness(0, 0.04f, 0.19f), 0.3535f, 0.01f);
}

// By the time the recorder first looks, the source has already ended in the world. Its sound still
// has to come out from the first sample on, and not a second time in the frames after.
TEST_F(Sound, AViewThatIsBehindHearsShortSoundsWhole) {
    AudioSource& source = AddSource(0.05f);
    source.Play();
    for (int i = 0; i < 5; ++i) m_World.Step(kFrame);  // nobody listens yet
    EXPECT_FALSE(source.IsPlaying());
    Step(4);
    const std::vector<float> tone = Tone(0.05f);
    for (size_t i = 0; i < tone.size(); ++i) ASSERT_NEAR(m_Recorder.GetStereo()[i * 2], tone[i], 1e-4f);
    Step(20);
    EXPECT_EQ(Loudness(0, 0.051f, 0.4f), 0);  // once
}

TEST_F(Sound, TemplatesNameClips) {
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("clips-" + std::to_string(getpid()));
    AddSource(0.2f).Play();
    Step(10);
    m_Recorder.Save(folder / "tone.wav");
    WriteFile(folder / "broken.ogg", "OggS and nothing else");
    WriteFile(folder / "Bell.template",
              "name: Bell\ncomponents:\n"
              " - AudioSource: {Clip: tone.wav, Volume: 3, PlaysWhenEnabled: true}\n"
              " - AudioSource: {Clip: broken.ogg}\n");
    World world(SoundClasses(), folder.string());
    const Ptr<Object> bell = world.Spawn("Bell.template");
    // Can go now, as the clip was read while the template was spawned.
    std::filesystem::remove_all(folder);
    ASSERT_TRUE(bell);
    const std::string log = TakeLog();
    EXPECT_EQ(log.find("broken.ogg: "), 0u) << log;
    EXPECT_NE(log.find("Bell.template:4: AudioSource.Clip"), std::string::npos) << log;

    AudioSource& source = *bell->Get<AudioSource>();
    EXPECT_TRUE(source.IsPlaying());
    // The template asks for 3, and volumes end at 1.
    EXPECT_EQ(source.GetVolume(), 1);
    EXPECT_EQ(source.GetClip()->GetChannels(), 2);
    EXPECT_EQ(source.GetClip()->GetSampleCount(), 9600);
    // Both channels alternate, so index 240 is sample 120 of the left one, a quarter of the 480 in
    // a period and thus the peak.
    EXPECT_NEAR(source.GetClip()->GetSamples().at(240), 0.5f, 1e-3f);
}

// Damaged files are refused, or silent where they break off.
TEST(SoundFile, DamageDoesNoHarm) {
    const std::filesystem::path path =
        std::filesystem::temp_directory_path() / ("tone-" + std::to_string(getpid()));
    uint32_t random = 1;
    int read = 0;
    for (const int format : {SF_FORMAT_OGG | SF_FORMAT_VORBIS, SF_FORMAT_WAV | SF_FORMAT_PCM_16,
                             SF_FORMAT_FLAC | SF_FORMAT_PCM_16}) {
        SF_INFO info{};
        info.samplerate = kRate;
        info.channels = 1;
        info.format = format;
        SNDFILE* file = sf_open(path.c_str(), SFM_WRITE, &info);
        ASSERT_TRUE(file);
        const std::vector<float> tone = Tone(0.3f);
        sf_writef_float(file, tone.data(), static_cast<sf_count_t>(tone.size()));
        sf_close(file);
        const std::string whole = ReadFile(path);
        std::filesystem::remove(path);
        ASSERT_EQ(AudioClip::FromFile("whole", whole)->GetSampleCount(), 14400);

        for (int i = 0; i < 400; ++i) {
            std::string damaged = whole;
            for (int j = 0; j < 4; ++j) {
                random = random * 1664525 + 1013904223;
                // Odd rounds strike the first 100 bytes, where the headers are, and even ones the
                // whole file. The generator starts from a fixed value, so a failure can be
                // repeated.
                damaged[(random >> 8) % (i % 2 ? 100 : damaged.size())] = static_cast<char>(random >> 3);
            }
            if (i % 4 == 0) damaged.resize((random >> 8) % damaged.size());
            try {
                const std::vector<float> samples = AudioClip::FromFile("damaged", damaged)->GetSamples();
                for (const float x : samples) ASSERT_LE(std::abs(x), 1);
                ++read;
            } catch (const std::runtime_error&) {
            }
        }
    }
    EXPECT_GT(read, 100);
    EXPECT_LT(read, 1100);
}

}  // namespace
}  // namespace game
