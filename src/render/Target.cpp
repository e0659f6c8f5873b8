#include "render/Target.h"

#include <GLES3/gl3.h>

#include <initializer_list>

namespace game {
namespace {

unsigned MakeTexture(GLenum inside, int width, int height) {
    unsigned texture = 0;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexStorage2D(GL_TEXTURE_2D, 1, inside, width, height);
    for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
        glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
    for (const GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
        glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
    return texture;
}

unsigned MakeBuffer(GLenum inside, GLenum place, int width, int height, int samples) {
    unsigned buffer = 0;
    glGenRenderbuffers(1, &buffer);
    glBindRenderbuffer(GL_RENDERBUFFER, buffer);
    if (samples > 1) glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, inside, width, height);
    else glRenderbufferStorage(GL_RENDERBUFFER, inside, width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, buffer);
    return buffer;
}

}  // namespace

Target::~Target() { Free(); }

void Target::Free() {
    if (!m_Frame) return;
    glDeleteFramebuffers(1, &m_Frame);
    glDeleteFramebuffers(1, &m_SampledFrame);
    glDeleteTextures(1, &m_Texture);
    glDeleteRenderbuffers(1, &m_Depth);
    glDeleteRenderbuffers(1, &m_SampledColor);
    m_Frame = m_Texture = m_Depth = m_SampledFrame = m_SampledColor = 0;
}

void Target::Bind() const {
    glBindFramebuffer(GL_FRAMEBUFFER, m_SampledFrame ? m_SampledFrame : m_Frame);
    glViewport(0, 0, m_Width, m_Height);
}

void Target::Join() const {
    if (!m_SampledFrame) return;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, m_SampledFrame);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, m_Frame);
    glBlitFramebuffer(0, 0, m_Width, m_Height, 0, 0, m_Width, m_Height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

void Target::Begin(int width, int height, Kind kind, int samples) {
    if (m_Frame && width == m_Width && height == m_Height && samples == m_Samples) return Bind();
    Free();
    m_Width = width;
    m_Height = height;
    m_Samples = samples;

    glActiveTexture(GL_TEXTURE0);
    glGenFramebuffers(1, &m_Frame);
    Bind();
    if (kind == Kind::Depth) {
        m_Texture = MakeTexture(GL_DEPTH_COMPONENT24, width, height);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, m_Texture, 0);
        const GLenum none = GL_NONE;
        glDrawBuffers(1, &none);
        glReadBuffer(GL_NONE);
        return;
    }
    m_Texture = MakeTexture(GL_RGBA8, width, height);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, m_Texture, 0);
    if (kind == Kind::Color) return;
    if (samples > 1) {
        glGenFramebuffers(1, &m_SampledFrame);
        Bind();
        m_SampledColor = MakeBuffer(GL_RGBA8, GL_COLOR_ATTACHMENT0, width, height, samples);
    }
    m_Depth = MakeBuffer(GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT, width, height, samples);
}

}  // namespace game
