// The dialog that sets how heights become the palette indices of a contour map.
#include "core/state.h"
#include "io/number_edit.h"
#include "platform/dialog.h"

namespace tsrn {
namespace {

constexpr PixelColor kFormulaColor{0, 128, 0};

std::string Shown(double value) {
    constexpr int kDecimals = 3;
    return FormatFloatDigits(false, kDecimals, value);
}

class TDemMapDialog final : public Dialog {
public:
    TDemMapDialog(ContourMapSettings& settings, HeightRange range)
        : Dialog("Create Contour Map"), settings_(settings), range_(range) {
        // Without heights below zero the first mode has no water to show and its button is
        // disabled, so the choice moves on before the factors are computed from it.
        if (!HasSea() && settings_.mode == SeaLevelMode::SeaAtColor4) settings_.mode = SeaLevelMode::SeaAtColor0;
        ComputeFactors();
    }

private:
    ui::Control Layout() override {
        using namespace ui;
        Controls modes = Radios(settings_.mode, {"Place Sea Level at Color 4", "Place Sea Level at Color 0",
                                                 "Place Minimum Height at Color 0"});
        // The captions follow the values of SeaLevelMode, so the front button is SeaAtColor4.
        modes.front().enabled = HasSea();
        return Column({Label("(Height - Minimum Height) / Factor = Palette Index").Color(kFormulaColor),
                       Group("", std::move(modes)).OnChange([this] { ComputeFactors(); }),
                       Grid({Field("Minimum Height", Output(Shown(range_.min))),
                             Field("Maximum Height", Output(Shown(range_.max))),
                             Field("Factor 1 (Below Sea Level)", Edit(factorBelow_.text)),
                             Field("Factor 2 (Above Sea Level)", Edit(factorAbove_.text))}),
                       Check("Use Grey Scale Palette", settings_.grey), OkRow()});
    }

    bool Accept() override {
        // SetFactors has the last word: a typed factor that is not above 0.000001 is stored as 1.
        settings_.SetFactors(factorBelow_.ValueOr(1), factorAbove_.ValueOr(1));
        return true;
    }

    // SetMode has to come first, because the factor above sea level is measured from the base
    // height that it sets. Both edits are then overwritten, so a change of mode discards factors
    // typed before it.
    void ComputeFactors() {
        settings_.SetMode(settings_.mode, range_);
        settings_.ComputeFactors(range_);
        factorBelow_ = {settings_.factorBelow, Shown(settings_.factorBelow)};
        factorAbove_ = {settings_.factorAbove, Shown(settings_.factorAbove)};
    }

    bool HasSea() const { return range_.min < 0; }

    // Edited in place: the constructor and each change of mode write to these settings at once,
    // not only Accept.
    ContourMapSettings& settings_;
    HeightRange range_;
    NumberEdit factorBelow_;
    NumberEdit factorAbove_;
};

}  // namespace

void Landscapes::RunDemMapDialog() {
    TDemMapDialog(contourMap, model().landscape.range).RunModal();
}

}  // namespace tsrn
