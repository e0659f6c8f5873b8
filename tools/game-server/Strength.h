#pragma once

namespace game::server {

// What a fighter of level 1 brings along, as offline: the game's own scripts say it.
struct Strength {
    int m_Life = 0;
    double m_Attack = 0, m_Defence = 0;
    int m_Prize = 0;  // energy for who beats it
};

void ReadStrengths();  // after the config tables
const Strength& StrengthOfPlayer(int profession);
const Strength& StrengthOfMonster(int row);  // who is called has a share of Lan's

}  // namespace game::server
