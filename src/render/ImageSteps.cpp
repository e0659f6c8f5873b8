#include "render/ImageSteps.h"

#include <GLES3/gl3.h>

#include "base/Log.h"
#include "render/Program.h"

namespace game {
namespace {

void Copy(const Target& from, const Target& to) {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from.GetFrame());
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to.GetFrame());
    glBlitFramebuffer(0, 0, from.GetWidth(), from.GetHeight(), 0, 0, to.GetWidth(), to.GetHeight(),
                      GL_COLOR_BUFFER_BIT, GL_LINEAR);
}

}  // namespace

class ImageSteps::Canvas final : public ImageCanvas {
public:
    Canvas(ImageSteps& steps, const Target& picture)
        : m_Steps(steps),
          m_Source(steps.Take(picture.GetWidth(), picture.GetHeight())),
          m_Destination(steps.Take(picture.GetWidth(), picture.GetHeight())) {
        Copy(picture, m_Steps.m_Targets.Get(m_Source));
    }
    ~Canvas() override {
        for (Image& image : m_Steps.m_Images) image.m_IsTaken = false;
    }
    const Texture& GetSource() const override { return m_Source; }
    const Texture& GetDestination() const override { return m_Destination; }
    Texture& Take(int width, int height) override { return m_Steps.Take(width, height); }
    void Draw(const Texture& from, const Texture& to, Ptr<const Material> material, int pass) override;
    bool HasDrawn() const { return m_HasDrawn; }

private:
    ImageSteps& m_Steps;
    Texture &m_Source, &m_Destination;
    bool m_HasDrawn = false;
};

void ImageSteps::Canvas::Draw(const Texture& from, const Texture& to, Ptr<const Material> material,
                              int number) {
    const Target* source = m_Steps.m_Targets.Find(from);
    const Target* target = m_Steps.m_Targets.Find(to);
    if (!target || &from == &to) throw std::invalid_argument("an image is drawn into another one");
    if (&to == &m_Destination) m_HasDrawn = true;
    if (!material) {
        if (!source) throw std::invalid_argument("only images are copied without a material");
        return Copy(*source, *target);
    }
    const Ptr<Shader> shader = material->GetShader();
    if (!shader || number < 0 || static_cast<size_t>(number) >= shader->GetPasses().size())
        throw std::invalid_argument("the material has no pass " + std::to_string(number));
    const ShaderPass& pass = m_Steps.m_Shaders.Get(*shader, static_cast<size_t>(number), 0);
    if (!pass.m_Program) return;
    target->Bind();
    glUseProgram(pass.m_Program);
    m_Steps.m_Shaders.SetValues(pass, *material, m_Steps.m_Textures);
    const int place = shader->FindProperty("_MainTex");
    int unit = ShaderCache::kFirstUnit;
    for (int i = 0; i < place; ++i)
        unit +=
            shader->GetProperties()[static_cast<size_t>(i)].m_Default.m_Kind == ShaderValue::Kind::Texture;
    if (place >= 0) m_Steps.m_Textures.Bind(unit, &from);
    glBindVertexArray(m_Steps.m_Array);
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

ImageSteps::ImageSteps(CameraTargets& targets)
    : m_Targets(targets), m_Textures(targets, TextureCache::Use::Interface) {
    glGenVertexArrays(1, &m_Array);
    glGenBuffers(1, &m_Buffer);
    glBindVertexArray(m_Array);
    glBindBuffer(GL_ARRAY_BUFFER, m_Buffer);
    constexpr float kCorners[] = {-1, -1, 0, 0, 0, 3, -1, 0, 2, 0, -1, 3, 0, 0, 2};  // covers all
    glBufferData(GL_ARRAY_BUFFER, sizeof kCorners, kCorners, GL_STATIC_DRAW);
    DescribeInput(0, 3, GL_FLOAT, 5 * sizeof(float), 0);
    DescribeInput(2, 2, GL_FLOAT, 5 * sizeof(float), 3 * sizeof(float));
}

Texture& ImageSteps::Take(int width, int height) {
    width = std::clamp(width, 1, 8192);
    height = std::clamp(height, 1, 8192);
    for (Image& image : m_Images) {
        if (image.m_IsTaken || image.m_Texture->m_Width != width || image.m_Texture->m_Height != height)
            continue;
        image.m_IsTaken = image.m_IsNeeded = true;
        return *image.m_Texture;
    }
    const Shared<Texture> texture = new Texture;
    texture->m_Width = width;
    texture->m_Height = height;
    texture->m_Wrap = Texture::Wrap::Clamp;
    m_Targets.Get(*texture).Begin(width, height, Target::Kind::Color);
    m_Images.push_back({texture, true, true});
    return *texture;
}

void ImageSteps::Sweep() {
    m_Textures.Sweep();
    m_Shaders.Sweep();
    std::erase_if(m_Images, [](const Image& image) { return !image.m_IsNeeded; });
    for (Image& image : m_Images) image.m_IsNeeded = false;
}

void ImageSteps::Run(const Object& camera, const Target& picture) {
    for (const Component* component : camera.GetComponents()) {
        if (!component->IsRunning() || !component->GetClass()->Is(ImageStep::s_Class)) continue;
        glDisable(GL_DEPTH_TEST);
        glDisable(GL_CULL_FACE);
        glDisable(GL_BLEND);
        Canvas canvas(*this, picture);
        try {
            const_cast<ImageStep*>(static_cast<const ImageStep*>(component))->OnImage(canvas);
            if (canvas.HasDrawn()) Copy(m_Targets.Get(canvas.GetDestination()), picture);
        } catch (const std::exception& error) {
            LogError(std::string(component->GetClass()->m_Name) + "::OnImage: " + error.what());
        }
    }
}

}  // namespace game
