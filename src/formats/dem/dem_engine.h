#pragma once

#include <string>

#include "core/engine.h"
#include "formats/dem/dem_settings.h"

namespace tsrn {

class InputFile;

/// The elevation formats that are one file each. All read into the model's landscape, and write only that.
class TRwdem final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Dem;
    using Engine::Engine;

    bool IdentifySceneryAnimator(const InputFile& file);
    void ReadSceneryAnimator(const InputFile& file);
    void WriteSceneryAnimator(const std::string& path);

    bool IdentifyVistaPro(const InputFile& file);
    void ReadVistaPro(const InputFile& file);
    void WriteVistaPro(const std::string& path);

    void ReadDemBinary(const InputFile& file);
    void WriteDemBinary(const std::string& path);
    /// True for a file of the size of a tile.
    bool IdentifyGtopo30(const InputFile& file);
    void ReadGtopo30(const InputFile& file);
    void ReadSrtm(const InputFile& file);

    void ReadDemAscii(const InputFile& file);

    void ReadArcInfoAscii(const InputFile& file);
    void WriteArcInfoAscii(const std::string& path);

    /// Also reads CDED files, which have the same layout.
    void ReadUsgsDem(const InputFile& file);

    /// True also for the kinds of MicroDEM file that the reader can only explain.
    bool IdentifyMicroDem(const InputFile& file);
    void ReadMicroDem(const InputFile& file);

    /// Says that Ordnance Survey files cannot be read.
    void ReadOsDtm(const InputFile& file);

private:
    // The dialogs offer the last choices again.
    BinaryDemSettings binary_;
    AsciiDemSettings ascii_;
    ArcInfoUnits arcInfoUnits_;
    DemExtent gtopo30_;
    DemExtent microDem_;
};

}  // namespace tsrn
