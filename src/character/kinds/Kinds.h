#pragma once

#include "character/Character.h"

namespace game {

// The player's own fighter. Input reaches nobody else.
class CharacterPlayer final : public Character {
public:
    static const ClassOf<CharacterPlayer, Character> s_Class;
    CharacterPlayer() : Character(&s_Class) {}
    bool IsInAutoFight() { return false; }
    bool IsPressSkill() const { return false; }
    void InitData() override;

private:
    void OnShow(const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;
};

// Another player's, led by the server.
class CharacterPlayerNet final : public Character {
public:
    static const ClassOf<CharacterPlayerNet, Character> s_Class;
    CharacterPlayerNet() : Character(&s_Class) {}
    void InitData() override;

private:
    void OnShow(const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;
};

class CharacterMonster : public Character {
public:
    static const ClassOf<CharacterMonster, Character> s_Class;
    CharacterMonster() : CharacterMonster(&s_Class) {}
    Ptr<CharacterMonsterData> GetMonsterData() const;
    void InitData() override;

protected:
    explicit CharacterMonster(const ClassInfo* itsClass) : Character(itsClass) {}
    void OnShow(const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;
};

class CharacterSummoner final : public CharacterMonster {
public:
    static const ClassOf<CharacterSummoner, CharacterMonster> s_Class;
    CharacterSummoner() : CharacterMonster(&s_Class) {}
};

class CharacterPet final : public Character {
public:
    static const ClassOf<CharacterPet, Character> s_Class;
    CharacterPet() : Character(&s_Class) {}
    void InitData() override;

    Ref<Character> m_Master;

private:
    void OnShow(const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;
};

class CharacterNpc final : public Character {
public:
    static const ClassOf<CharacterNpc, Character> s_Class;
    CharacterNpc() : Character(&s_Class) {}
    void InitData() override;

private:
    void OnShow(const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;
};

class CharacterMount final : public Character {
public:
    static const ClassOf<CharacterMount, Character> s_Class;
    CharacterMount() : Character(&s_Class) {}
};

}  // namespace game
