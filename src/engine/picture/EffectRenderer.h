#pragma once

#include "engine/picture/Atlas.h"
#include "engine/picture/Renderer.h"

namespace game {

// The base of particles, trails and lines: pictures of an atlas that are placed anew in each frame, in the
// world's space. All that share a material are drawn at once.
class EffectRenderer : public Renderer {
public:
    static const ClassOf<EffectRenderer, Renderer> s_Class;

    const std::string& GetSprite() const { return m_Sprite; }
    void SetSprite(const std::string& name);
    Ptr<Atlas> GetAtlas() const { return m_Atlas.Get(); }
    void SetAtlas(Ptr<Atlas> atlas);  // another one needs a material with its texture

    Color m_Color;
    Color m_Edge{0, 0, 0, 0};  // when seen, the picture's grey leads from this colour to the one above
    float m_Light = 0;         // 0 = covers what lies behind, 1 = only brightens it
    float m_Nearer = 0.5f;     // metres: how far it stands out from where it is, so that less hides it

    Ptr<const Mesh> GetMesh() const override { return m_Mesh.Get(); }
    void GetBones(std::vector<Matrix>& bones) const override { bones.assign(1, {}); }

    virtual void Advance(float seconds) = 0;  // each frame while it runs, when nothing moves any more

protected:
    EffectRenderer();

    struct Corner {
        Vec3 m_Place;
        Vec3 m_Offset;  // from there as the camera sees it: right, up; of ribbons: along it, as long as half
                        // its width, to one side or the other
        Vec2 m_Uv;      // of the picture: 0 0 = its top left
    };
    enum class Sort : uint8_t { Free, Ribbon, Flat };
    void BeginMesh() { m_Mesh->m_Vertices.clear(); }
    void AddQuad(const Corner (&corners)[4], Color color, Sort sort);  // in order around it
    void EndMesh();
    float GetTallness() const;                       // the picture's height for each unit of its width
    uint64_t GetNumber() const { return m_Number; }  // of those made, to tell their chances apart

private:
    const AtlasSprite* Find() const;

    uint64_t m_Number = 0;
    std::string m_Sprite = "glow";
    Shared<Atlas> m_Atlas;
    Shared<Mesh> m_Mesh{new Mesh};
};

}  // namespace game
