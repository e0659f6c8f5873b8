#include "render/Program.h"

#include <GLES3/gl3.h>

#include <cstring>
#include <stdexcept>

namespace game {
namespace {

struct Stage {
    unsigned m_Name;
    ~Stage() { glDeleteShader(m_Name); }
};

Stage Compile(GLenum kind, std::string code) {
    if (IsSoftware()) code.insert(code.find('\n') + 1, "#define SOFTWARE\n");  // behind its #version
    Stage stage{glCreateShader(kind)};
    const char* start = code.c_str();
    glShaderSource(stage.m_Name, 1, &start, nullptr);
    glCompileShader(stage.m_Name);
    int isGood = 0;
    glGetShaderiv(stage.m_Name, GL_COMPILE_STATUS, &isGood);
    if (isGood) return stage;
    char words[2000] = "";
    glGetShaderInfoLog(stage.m_Name, sizeof words, nullptr, words);
    throw std::runtime_error(words);
}

}  // namespace

bool IsSoftware() {
    const char* device = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return device && std::strstr(device, "llvmpipe");
}

unsigned MakeProgram(const std::string& vertex, const std::string& fragment) {
    const Stage first = Compile(GL_VERTEX_SHADER, vertex), second = Compile(GL_FRAGMENT_SHADER, fragment);
    const unsigned program = glCreateProgram();
    glAttachShader(program, first.m_Name);
    glAttachShader(program, second.m_Name);
    glLinkProgram(program);
    int isGood = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &isGood);
    if (isGood) return program;
    char words[2000] = "";
    glGetProgramInfoLog(program, sizeof words, nullptr, words);
    glDeleteProgram(program);
    throw std::runtime_error(words);
}

void DescribeInput(unsigned place, int count, unsigned type, size_t vertexSize, size_t offset) {
    glEnableVertexAttribArray(place);
    glVertexAttribPointer(place, count, type, type != GL_FLOAT, static_cast<GLsizei>(vertexSize),
                          reinterpret_cast<const void*>(offset));
}

}  // namespace game
