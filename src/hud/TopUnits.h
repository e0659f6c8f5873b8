#pragma once

#include "engine/Object.h"

// Loose things that hang over fighters and places. They are copies of templates that were loaded before the
// fight, named without folder, and place themselves in each frame.
namespace game {

class Character;
class Label;
class Sprite;

// Says the lines of a story, one after the other. A new bubble takes the place of the old one.
//     UITalkHud::Create(&imp, "TalkPrefabs", 12, 1, 0);
class UITalkHud final : public Component {
public:
    static const ClassOf<UITalkHud, Component> s_Class;
    static void Create(Ptr<Character> owner, const std::string& assetName, int32_t storyId, int32_t stageId,
                       float offset);
    void Init(Ptr<Character> owner, int32_t storyId, int32_t stageId, float offset);
    // Whether one of those below this object stands on a name.
    static bool AnyCovers(const Object& units, const Object& name);

    Ref<Character> Owner;

private:
    void OnLateUpdate() override;
    void SetInfo();
    void FitBubble(Label& label);
    void LeanIn();
    void StandClear();
    void DestroyHud();

    Ref<Object> m_Main, m_HeadPoint;
    Ref<Label> m_LessTextLab, m_MoreTextLab;
    Ref<Sprite> m_Bubble;  // grows with the text
    int32_t m_StoryId = 0, m_Stage = 0;
    float m_Offset = 0;                          // above the head
    float m_Lift = 0;                            // of the bubble, above those of others
    float m_ChangeTime = 0, m_DurationTime = 0;  // how long a line stays, and has stayed
};

// Something over a character, until it is cleared by EVENT_UI_CLEAR_CHARACTER_TOP_UIUNIT, its time is over
// (0: never) or the character is gone.
class CharacterUnitUI final : public Component {
public:
    static const ClassOf<CharacterUnitUI, Component> s_Class;
    static void Create(Ptr<Character> owner, const std::string& assetName, float duration);
    void Init(Ptr<Character> owner);

    Ref<Character> Owner;

private:
    void OnCreated() override;
    void OnLateUpdate() override;
    void OnHandleClear(const Value& entity);

    Ref<Object> m_HeadPoint;
};

// Keeps its object over another one, and goes with that.
//     tag.Add<DropItemHelper>().HeadPoint = &chest;
class DropItemHelper final : public Component {
public:
    static const ClassOf<DropItemHelper, Component> s_Class;
    Ref<Object> HeadPoint;

private:
    void OnLateUpdate() override;
};

}  // namespace game
