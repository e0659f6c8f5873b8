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

}  // namespace

Target::~Target() { Free(); }

void Target::Free() {
    if (!m_Frame) return;
    glDeleteFramebuffers(1, &m_Frame);
    glDeleteTextures(1, &m_Texture);
    glDeleteRenderbuffers(1, &m_Depth);
    m_Frame = m_Texture = m_Depth = 0;
}

void Target::Bind() const {
    glBindFramebuffer(GL_FRAMEBUFFER, m_Frame);
    glViewport(0, 0, m_Width, m_Height);
}

void Target::Begin(int width, int height, Kind kind) {
    if (m_Frame && width == m_Width && height == m_Height) return Bind();
    Free();
    m_Width = width;
    m_Height = height;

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
    glGenRenderbuffers(1, &m_Depth);
    glBindRenderbuffer(GL_RENDERBUFFER, m_Depth);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT24, width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, m_Depth);
}

}  // namespace game
