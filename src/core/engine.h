// Engines: the objects that read and write the formats, draw the views and run the heavy tools.
#pragma once

#include <array>
#include <cstddef>
#include <memory>

#include "core/state_facet.h"

namespace tsrn {

/// The engines, in the order in which they are made.
enum class EngineId {
    SoftView,
    OpenGl,
    Extrude,
    PolygonReduction,
    SurfaceExtrude,
    TrueType,
    QuickDraw3dmf,
    Studio3ds,
    Nastran,
    CableMod,
    Collada,
    Sdts,
    Dem,
    DirectX,
    Dxf,
    Inventor,
    Kerkythea,
    Kmz,
    Las,
    Lightscape,
    LightWave,
    Maya,
    Mtx,
    ImageCodecs,
    PovRay,
    RealiMation,
    RenderWare,
    Stk,
    Stl,
    Sculpt,
    Imagine,
    Tecplot,
    Tga,
    TrueSpace,
    Vrml,
    Wavefront,
    X3d,
    Xaml,
    Xgl,
    Xsi,
    Count,
};

/// The base of every engine. One of each lives from start to stop and holds only what must outlast a call; what it
/// needs for one read or write is a struct of its own, made at the start and dropped at the end.
///
///     class TRwstl final : public Engine {
///     public:
///         static constexpr EngineId kId = EngineId::Stl;
///         using Engine::Engine;
///     };
class Engine {
public:
    explicit Engine(TTsrnBase& state) : state_(state) {}
    Engine(const Engine&) = delete;
    Engine& operator=(const Engine&) = delete;
    virtual ~Engine() = default;

protected:
    TTsrnBase& state() const { return state_; }
    tag_OBJECT_DATA& model() const;

private:
    TTsrnBase& state_;
};

/// Owns the engines. It is defined in api/engine_registry.cpp, the one file that knows them all.
class EngineRegistry : public StateFacet<EngineRegistry> {
public:
    void CreateModuleObjects();
    void DestroyModuleObjects();

    /// The one engine of a class: `state.engine<TRwstl>()`.
    template <class E>
    E& engine() const {
        return static_cast<E&>(*engines_[static_cast<std::size_t>(E::kId)]);
    }

private:
    template <class... Engines>
    void Create();

    std::array<std::unique_ptr<Engine>, static_cast<std::size_t>(EngineId::Count)> engines_;
};

}  // namespace tsrn
