// The walk over layers, shapes and the hierarchy that VRML, Open Inventor and X3D share. Each spells it in a subclass.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "io/scene/shape_lists.h"
#include "io/scene/viewpoints.h"

namespace tsrn::scene {

/// The bits of the header options of VRML and X3D. Open Inventor's has only the first in common.
enum HeaderPart { kInfoPart = 1, kNavigationPart = 2, kFrontViewpointPart = 4 };

/// What a format can hold.
struct SceneRules {
    std::string_view caption;
    bool hierarchy = false;
    bool cornerColors = false;   ///< Of faces and points.
    bool elevationGrid = false;  ///< A landscape is written as one.
    bool xmlNames = false;       ///< The names of nodes are XML names.
    int childIndent = 0;         ///< How much deeper than its shapes the children of a node stand.
};

/// A node of the layer tree.
struct SceneNode {
    const tag_LAYER_DATA* layer;  ///< Null for a group.
    Vec3 translation;             ///< From its parent, as it is written.
};

class SceneWriter {
public:
    /// Makes the file with a `Syntax`, which has the constructor of this class.
    template <class Syntax>
    static void WriteFile(TTsrnBase& state, const std::string& path, const SceneRules& rules) {
        WithOutput(state, path, rules, [](const Target& target) { Syntax(target).WriteScene(); });
    }

    struct Target {
        TTsrnBase& state;
        OutputFile& out;
        const std::string& path;
        const SceneRules& rules;
        const LandscapeOutput* grid;  ///< Null unless the model is a landscape.
    };

    explicit SceneWriter(const Target& target);
    virtual ~SceneWriter() = default;

    void WriteScene();

protected:
    /// All before the first layer and after the last.
    virtual void WriteHead() = 0;
    virtual void WriteTail() = 0;

    virtual void OpenNode(const SceneNode& node) = 0;
    virtual void CloseNode() = 0;

    /// An output layer of a file without hierarchy.
    virtual void WriteLayer(const tag_LAYER_DATA& layer) { WriteShape(layer, false); }

    /// `inNode` says that the shape stands in a node which bears its name.
    virtual void WriteFaceShape(const FaceShape& shape, bool inNode) = 0;
    virtual void WriteLineShape(const std::string& name, const OutputLayer& layer) = 0;
    virtual void WritePointShape(const std::string& name, const OutputLayer& layer) = 0;

    /// What the viewpoints look at.
    ModelFrame Frame() const;
    /// The export name, or that of the body part.
    static std::string NodeName(const tag_LAYER_DATA& layer);
    /// `name`, with '_' after it when it is a keyword of VRML. No export name ends so.
    static std::string UnlikeKeywords(std::string_view name);
    std::string TexturePath(const tag_LAYER_DATA& layer) const;
    std::string PointText(const Vec3& point) const;
    std::string ColorText(const Rgb& color) const;
    std::string_view FieldOfViewText() const;
    /// The visitor's size for `NavigationInfo`; empty for a model that the standard's size suits.
    std::string AvatarSizeText() const;
    /// Whether the back of the faces is not to be drawn.
    bool IsSolid(const FaceShape& shape) const;
    bool WritesInfo(int headerMask) const;
    bool HasPointColors(const OutputLayer& layer) const;
    bool IsElevationGrid(const FaceShape& shape) const { return shape.grid && rules_.elevationGrid; }
    /// Between the columns and between the rows of an elevation grid.
    std::pair<Decimal, Decimal> GridSpacing(const LandscapeOutput& grid) const;

    TTsrnBase& state_;
    OutputFile& out_;
    const std::string& path_;
    const Options& options_;
    const NumberFormat color_;

    const ShapeLists& lists() const { return lists_; }

private:
    static void WithOutput(TTsrnBase& state, const std::string& path, const SceneRules& rules,
                           const std::function<void(const Target&)>& write);

    void WriteHierarchy(const Vec3& top);
    void WriteShape(const tag_LAYER_DATA& layer, bool inNode);

    const SceneRules& rules_;
    const LandscapeOutput* grid_;
    const NumberFormat coord_;
    MeshLists meshes_;
    const ShapeLists lists_;
};

}  // namespace tsrn::scene
