// Calls every export as a careless host might. Most of the checking is done by the sanitizers and assertions.
#include "core/scope_guard.h"
#include "support/library_test.h"
#include "support/sample_landscape.h"
#include "support/sample_models.h"
#include "support/scripted_user.h"

namespace tsrn::test {
namespace {

/// What is passed for each parameter of a type.
struct Arguments {
    const char* title;
    int integer;
    double real;
    const char* text;
    bool withArrays;  ///< Only beside numbers that promise no more than a zeroed block holds.
};

constexpr Arguments kArguments[] = {
    {"null", 0, 0, nullptr, false},
    {"null arrays", 1, 1, "Box", false},
    {"an unknown name", 1, 1, "none", true},
    {"one", 1, 1, "Box", true},
    {"minus one", -1, -1, "Box", true},
    {"least", std::numeric_limits<int>::min(), NAN, "Box", true},
    {"most", std::numeric_limits<int>::max(), INFINITY, "Box", false},
};

template <class T>
T Argument(const Arguments& arguments) {
    alignas(std::max_align_t) static char array[1 << 16];
    if constexpr (std::is_same_v<T, const char*>) {
        return arguments.text;
    } else if constexpr (std::is_pointer_v<T>) {
        return arguments.withArrays ? static_cast<T>(std::memset(array, 0, sizeof array)) : nullptr;
    } else if constexpr (std::is_floating_point_v<T>) {
        return static_cast<T>(arguments.real);
    } else {
        return static_cast<T>(arguments.integer);
    }
}

template <class Result, class... Parameters>
double Invoke(void (*untyped)(), const Arguments& arguments) {
    const auto call = reinterpret_cast<Result (*)(Parameters...)>(untyped);
    if constexpr (std::is_void_v<Result>) {
        return call(Argument<Parameters>(arguments)...), 0;
    } else {
        return static_cast<double>(call(Argument<Parameters>(arguments)...));
    }
}

struct Export {
    template <class Result, class... Parameters>
    Export(std::string_view name, Result (*call)(Parameters...))
        : name(name), untyped(reinterpret_cast<void (*)()>(call)), invoke(Invoke<Result, Parameters...>) {}

    double operator()(const Arguments& arguments) const { return invoke(untyped, arguments); }

    std::string_view name;
    void (*untyped)();
    double (*invoke)(void (*)(), const Arguments&);
};

const Export kExports[] = {
#define EXPORT(name) {#name, name},
#include "exports.inc"
#undef EXPORT
};

TEST(EveryExport, FailsWhileTheLibraryIsStopped) {
    const ScriptedUser user;
    EXPECT_EQ(std::size(kExports), 502u);
    for (const Export& call : kExports) {
        if (call.name == "Tsrn_Start" || call.name == "Tsrn_EditDefaultRotations") continue;
        for (const Arguments& arguments : kArguments) {
            const double result = call(arguments);
            EXPECT_TRUE(call.name == "Tsrn_FindDxfPen" ? result == 7 : result == 0 || result == -1) << call.name;
        }
    }
}

/// The host that asks these for two thousand million items or pixels gets all that there is room for.
bool TakesASize(std::string_view name) {
    return name.find("Alloc") != name.npos || name == "Tsrn_Add_Roaming_Cameras" || name == "Tsrn_Convert_3D_To_2D" ||
           name == "Tsrn_CreateDemBitmap";
}

class EveryExportWith : public LibraryTest, public testing::WithParamInterface<Arguments> {
protected:
    /// Each call gets a fresh library and model. A text may be taken for a file name, so they run in the test's folder.
    void CallAll(const std::function<void()>& buildModel) {
        const ScopeExit back([before = std::filesystem::current_path()] { std::filesystem::current_path(before); });
        std::filesystem::current_path(folder());
        const ScriptedUser user;
        for (const Export& call : kExports) {
            if (GetParam().integer > 1 && TakesASize(call.name)) continue;
            SCOPED_TRACE(call.name);
            Tsrn_Stop();
            ASSERT_TRUE(Tsrn_Start());
            buildModel();
            call(GetParam());
            Tsrn_PreBufferWrite(TSRN_WRITE_WAVEFRONT);
        }
    }
};

TEST_P(EveryExportWith, NoModel) {
    CallAll([] {});
}

TEST_P(EveryExportWith, AMeshLinesAndPoints) {
    CallAll([] {
        AddMesh("Box", WithColors(WithUvs(BoxMesh())));
        AddPolyline("Box", {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}}, true);
        AddCloud("Box", {{1, 2, 3}, {4, 5, 6}});
        Tsrn_TransferDone();
    });
}

TEST_P(EveryExportWith, ALandscape) {
    CallAll(BuildSlope);
}

INSTANTIATE_TEST_SUITE_P(Arguments, EveryExportWith, testing::ValuesIn(kArguments), [](const auto& test) {
    std::string name = test.param.title;
    std::ranges::replace(name, ' ', '_');
    return name;
});

}  // namespace
}  // namespace tsrn::test
