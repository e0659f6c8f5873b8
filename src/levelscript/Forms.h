#pragma once

#include "scene/LevelScriptBase.h"

// What scripts put on the screen. The forms are those of the Lua layer.
namespace game {

// A form that is there as long as its script; the next stages run beside it. A time of 0: until somebody
// stops it.
class FormScript : public LevelScriptBase {
protected:
    void Open(const std::string& form, const Value& argument, float seconds);
    void OnUpdate(float seconds) override;

    float m_Time = 0, m_Duration = 0;

private:
    void OnLevel() override;
    void OnReplaced() override;
    std::string m_Form;
};

class ScriptStartUI final
    : public FormScript {  // the fight begins, in the other form (1 is 3), for so long (2)
    void OnEnter() override;
    void OnUpdate(float seconds) override;
};
class ScriptMonsterAttackWaveUI final : public FormScript {  // wave (1) of (2), for so long (3)
    void OnEnter() override;
};
class ScriptShowMajorMonsterTagUI final : public FormScript {  // who comes (1), for so long (2)
    void OnEnter() override;
};

class ScriptNoAction final : public LevelScriptBase {  // 1 (1) takes the player's hands off, until 0 comes
    void OnEnter() override;
    void OnUpdate(float seconds) override;
    float m_Time = 0;
};

class ScriptStory final : public LevelScriptBase {  // a story of the level (1), until it is told
    void OnEnter() override;
    void OnHandleStoryOver() { ChangeToNext(); }
};

// Something (2) hangs over somebody (1) for so long (3), or what hangs there goes (4 is 1).
class ScriptCreateUIUnitInCharacterTop final : public LevelScriptBase {
    void OnEnter() override;
    void OnUpdate(float seconds) override;
};

void ShowGoTip(const LevelScriptBase& script);  // 1 (1) shows it, 0 hides it after (2)
void ShowTalk(const LevelScriptBase& script);   // somebody (1) says a story's lines (2)
void HideHUDs(const LevelScriptBase& script);   // over whoever is meant (1); 1 (2) shows them
void ShowCreateNamePanel(const LevelScriptBase& script);
void ShowNotice(const LevelScriptBase& script);

}  // namespace game
