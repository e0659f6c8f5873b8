#include <gtest/gtest.h>

#include <map>

#include "Tools.h"
#include "art/figure/Modeller.h"
#include "art/view/Actor.h"

namespace art {
namespace {

// Edges that miss their other triangle.
template <typename Triangles>
std::vector<std::pair<unsigned, unsigned>> OpenEdges(const Triangles& triangles) {
    std::map<std::pair<unsigned, unsigned>, int> balance;
    for (const uvec3& triangle : triangles) {
        for (int k = 0; k < 3; k++) {
            const unsigned a = triangle[k], b = triangle[(k + 1) % 3];
            balance[std::minmax(a, b)] += a < b ? 1 : -1;
        }
    }
    std::vector<std::pair<unsigned, unsigned>> open;
    for (const auto& [edge, count] : balance)
        if (count != 0) open.push_back(edge);
    return open;
}

TEST(Figure, ShellsAreClosedAtEveryDetail) {
    for (const std::string name : {"imp", "chest"}) {
        const Figure& figure = FigureNamed(name);
        std::vector<Shell> shells = BuildShells(figure);
        for (const size_t budget : {size_t(-1), size_t(figure.triangles), size_t(figure.triangles) / 4}) {
            ReduceTo(figure, budget, Distance::Near, shells);
            for (size_t i = 0; i < shells.size(); i++) {
                EXPECT_TRUE(OpenEdges(shells[i].triangles).empty())
                    << name << " " << figure.parts[i].name << " " << budget;
            }
        }
    }
}

TEST(Figure, HolesAreHiddenInOtherParts) {
    const Figure& figure = FigureNamed("imp");
    const Model model = Build(figure);
    for (size_t i = 0; i < figure.parts.size(); i++) {
        for (const auto& [a, b] : OpenEdges(model.near[i].triangles)) {
            for (const unsigned end : {a, b}) {
                float deepest = 0;
                for (size_t other = 0; other < figure.parts.size(); other++) {
                    const float distance = figure.parts[other].field.At(model.near[i].vertices[end].place);
                    deepest = other == i ? deepest : std::min(deepest, distance);
                }
                EXPECT_LT(deepest, -.049f) << figure.parts[i].name;
            }
        }
    }
}

TEST(Figure, OtherReadersSeeSoundMeshes) {
    for (const std::string& name : Examples) {
        const Actor near(FileOf(name)), far(FileOf(name), true);
        const size_t triangles = near.Vertices().size() / 3, budget = size_t(FigureNamed(name).triangles);
        EXPECT_LE(triangles, budget) << name;
        EXPECT_GE(triangles, budget * 8 / 10) << name;
        EXPECT_NEAR(double(far.Vertices().size()) / double(near.Vertices().size()), .25, .04) << name;

        const size_t joints = near.Joints(near.Pose(-1, 0)).size();
        for (const Actor* actor : {&near, &far}) {
            for (const Actor::Vertex& vertex : actor->Vertices()) {
                ASSERT_NEAR(vertex.weights.x + vertex.weights.y + vertex.weights.z + vertex.weights.w, 1,
                            1e-6)
                    << name;
                ASSERT_NEAR(glm::length(vertex.normal), 1, 1e-4) << name;
                for (int k = 0; k < 4; k++) ASSERT_LT(vertex.joints[k], joints) << name;
            }
        }
    }
}

TEST(Figure, UnposedMeshStandsAsMade) {
    for (const std::string& name : Examples) {
        const Actor actor(FileOf(name));
        for (const mat4& joint : actor.Joints(actor.Pose(-1, 0)))
            for (int column = 0; column < 4; column++)
                EXPECT_LT(glm::distance(joint[column], mat4(1)[column]), 1e-5f) << name;
    }
}

TEST(Figure, GameFindsItsPoints) {
    const Actor lancer(FileOf("lancer"));
    for (const char* node : {"Root", "Spine1", "Point_Top", "Point_Head", "Point_L_Hand", "Point_R_Weapon"})
        EXPECT_GE(lancer.FindNode(node), 0) << node;
    ASSERT_EQ(lancer.Attachments().size(), 1u);
    EXPECT_EQ(lancer.Attachments()[0].holds, "glaive");
    const Actor chest(FileOf("chest"));
    EXPECT_GE(chest.FindClip("open"), 0);
    EXPECT_GE(chest.FindClip("closed"), 0);
}

TEST(Figure, SameTextGivesSameBytes) {
    for (const std::string name : {"imp", "chest"})
        EXPECT_TRUE(MakeFile(name).Bytes() == MakeFile(name).Bytes()) << name;
}

}  // namespace
}  // namespace art
