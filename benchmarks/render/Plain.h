#pragma once

#include "render/Backdrop.h"
#include "render/Finish.h"
#include "render/Lamps.h"
#include "render/Painter.h"

// What anybody would write to draw one known picture: everything is looked up beforehand, and a frame is
// nothing but a list of calls. It has the same triangles, passes and shaders as the Painter's last picture.
class Plain {
public:
    Plain(game::World& world, const game::Painter& painter, int width, int height);
    void Draw();

private:
    struct Call {
        unsigned m_Program;
        int m_Place, m_Actor;
        unsigned m_Array;
        int m_Count;
        size_t m_First;               // byte in the indexes
        size_t m_Bones, m_BonesSize;  // bytes in the buffer; none: one place
        float m_Rows[12];
        bool m_IsFighter, m_IsMirrored, m_IsHull;
    };
    Call MakeCall(const game::Renderer& renderer, const game::Mesh& mesh, const game::Mesh::Part& part,
                  const game::ShaderPass& pass);
    unsigned MakeArray(const game::Mesh& mesh);
    static void Run(const std::vector<Call>& calls, unsigned bones);

    std::map<const game::Mesh*, unsigned> m_Arrays;
    std::vector<float> m_Rows;
    std::vector<Call> m_Shadows, m_Calls;
    game::Frame m_Frame{}, m_ShadowFrame{};
    game::DrawList m_Interface;
    std::vector<game::Light*> m_Lights;
    const game::SceneLook* m_Look;
    const game::ScreenFilter* m_Filter;
    int m_Width, m_Height;
    unsigned m_Buffers[2];

    game::CameraTargets m_Targets;
    game::ShaderCache m_Shaders;
    game::TextureCache m_Textures{m_Targets, game::TextureCache::Use::World};
    game::Shared<game::Shader> m_ShadowShader;
    game::Backdrop m_Backdrop;
    game::Lamps m_Lamps;
    game::Finish m_Finish{m_Targets};
    game::WidgetPainter m_Widgets{m_Targets};
    game::Target m_ShadowMap, m_Scene, m_Picture;
    unsigned m_Spheres;
};
