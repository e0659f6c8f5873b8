#include "engine/picture/Classes.h"

#include "engine/picture/Camera.h"
#include "engine/picture/Cube.h"
#include "engine/picture/ImageStep.h"
#include "engine/picture/Light.h"
#include "engine/picture/Line.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/picture/Plane.h"
#include "engine/picture/Renderer.h"
#include "engine/picture/SceneLook.h"
#include "engine/picture/ScreenFilter.h"
#include "engine/picture/Trail.h"

namespace game {

std::span<const ClassInfo* const> PictureClasses() {
    static const ClassInfo* const classes[] = {
        &Atlas::s_Class,          &Camera::s_Class,       &Cube::s_Class,     &EffectRenderer::s_Class,
        &ImageStep::s_Class,      &Light::s_Class,        &Line::s_Class,     &Material::s_Class,
        &ParticleSystem::s_Class, &Plane::s_Class,        &Renderer::s_Class, &Shader::s_Class,
        &SceneLook::s_Class,      &ScreenFilter::s_Class, &Texture::s_Class,  &Trail::s_Class,
    };
    return classes;
}

}  // namespace game
