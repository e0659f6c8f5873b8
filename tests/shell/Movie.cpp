/*
 * Plays films on a TextureView and follows them through stepped frames: start event, play time,
 * seeking, closing, and what the widget shows between two films or when a file fails. Steps drive
 * the playback, so a test has to run some frames before it looks at the picture.
 */
#include "shell/platform/MovieComponent.h"

#include "ShellTest.h"
#include "common/GameEvent.h"
#include "widget/Sprite.h"

namespace game {
namespace {

struct Audience : Live {
    void OnStarted() { ++m_Starts; }
    int m_Starts = 0;
};

struct Movie : ShellTest {
    // The base constructor has already stepped the world, so the pointer is bound by the time this
    // member is initialised.
    MovieComponent& m_Movie = *GameEntry::Movie;
    TextureView& m_Widget = *Add("components: [TextureView]").Get<TextureView>();
    Audience m_Audience;
    const int& m_Starts = m_Audience.m_Starts;

    Movie() { BGEvent.RegistEvent(EVENT_UI_MOVIESTARTPLAY, On(&Audience::OnStarted, &m_Audience)); }
    void Run(int frames) {
        while (frames-- > 0) m_World.Step(0.02f);
    }
};

TEST_F(Movie, PlaysOnAWidgetAndTellsWhenItStarts) {
    EXPECT_EQ(m_Movie.GetMovieDuration(), 0);
    EXPECT_EQ(m_Movie.GetCurRemaindTime(), 0);
    m_Movie.SetVolume(0.3f);
    m_Movie.PlayOnTexture("Colours.webm", m_Widget);
    EXPECT_EQ(m_Starts, 0) << "not inside the call";
    // 11 frames of 0.02 s are 0.22 s, and the play time is in milliseconds, hence about 200 with a
    // margin for whole pictures.
    Run(11);
    EXPECT_EQ(m_Starts, 1);
    EXPECT_EQ(m_Widget.GetTexture()->m_Width, 32);
    EXPECT_NEAR(m_Movie.GetCurPlayTime(), 200, 25);
    EXPECT_EQ(m_Movie.GetCurPlayTime() + m_Movie.GetCurRemaindTime(), m_Movie.GetMovieDuration());

    m_Movie.PlayToAppointTimeAndPause(900);
    Run(5);
    EXPECT_EQ(m_Movie.GetCurPlayTime(), 900);
    m_Movie.Close();
    // After Close there is no film to seek in, so the time stays 0.
    m_Movie.PlayToAppointTimeAndPause(900);
    EXPECT_EQ(m_Movie.GetCurPlayTime(), 0);
}

TEST_F(Movie, NoneBeginsWithTheLastPictureOfAnother) {
    for (const char* next : {"Colours.webm", "Nothing.webm"}) {
        m_Movie.PlayOnTexture("Colours.webm", m_Widget);
        Run(2);
        EXPECT_EQ(m_Widget.GetTexture()->m_Width, 32);
        m_Movie.PlayOnTexture(next, m_Widget);
        // No frame has run since the call, so the old picture has to go within PlayOnTexture
        // itself, even if the next film doesn't exist.
        EXPECT_EQ(m_Widget.GetTexture()->m_Width, 0) << next;
    }
    TakeLog();
}

TEST_F(Movie, WhatCannotBeShownIsLogged) {
    for (const char* name : {"Nothing.webm", "../../Colours.webm", "Wave.motion"}) {
        m_Movie.PlayOnTexture(name, m_Widget);
        Run(2);
        EXPECT_TRUE(m_Widget.GetTexture()) << name << ": the film's own, still empty";
        EXPECT_NE(TakeLog(), "") << name;
    }
    EXPECT_EQ(m_Starts, 0);
}

}  // namespace
}  // namespace game
