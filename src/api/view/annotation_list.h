// What the exports of the measurement lines and of the billboards have in common.
#pragma once

#include "api/call.h"
#include "api/host_values.h"

namespace tsrn::api {

inline std::string LoadAnnotationName(const char* name) {
    return std::string(TextOrEmpty(name).substr(0, kMaxMeasureNameLength));
}

inline void StoreAnnotationName(const std::string& name, char* buffer) {
    SafeStrCopy(buffer, kMaxMeasureNameLength + 1, name);
}

/// One of the model's lists, and the option that shows it. Each call is the whole body of an export.
template <class Item>
struct AnnotationList {
    std::vector<Item> tag_OBJECT_DATA::* items;
    bool ViewOptions::* shown;

    int Count() const {
        return Call(0, [&](TTsrnBase& state) { return (state.model().*items).size(); });
    }

    /// Runs `change(state, list)`, which says whether it changed anything, and redraws.
    template <class Body>
    bool ChangeAll(Body change) const {
        return Call(false, [&](TTsrnBase& state) {
            if (!change(state, state.model().*items)) return false;
            if (state.options.view.*shown) state.UpdateView();
            return true;
        });
    }

    /// The index of the item that the host means: by number, or with a negative one by name. -1 when there is none.
    int Find(int index, const char* name) const {
        return Call(-1, [&](TTsrnBase& state) -> std::ptrdiff_t {
            const std::vector<Item>& list = state.model().*items;
            if (index >= 0) return index < std::ssize(list) ? index : -1;
            const auto found = std::ranges::find_if(list, [&](const Item& item) {
                return !item.name.empty() && EqualsNoCase(item.name, TextOrEmpty(name));
            });
            return found == list.end() ? -1 : found - list.begin();
        });
    }

    /// Runs `body(item, axisOrder)` without a redraw; false when there is no such item.
    template <class Body>
    bool Use(int index, const char* name, Body body) const {
        index = Find(index, name);
        return index >= 0 && Call(false, [&](TTsrnBase& state) {
                   body((state.model().*items)[index], state.options.axisOrder);
                   return true;
               });
    }

    /// The same, and redraws.
    template <class Body>
    bool Change(int index, const char* name, Body body) const {
        return ChangeAll([&](TTsrnBase&, std::vector<Item>&) { return Use(index, name, body); });
    }

    bool Delete(int index, const char* name) const {
        index = Find(index, name);
        return index >= 0 && ChangeAll([&](TTsrnBase&, std::vector<Item>& list) {
                   list.erase(list.begin() + index);
                   return true;
               });
    }

    bool SetVisible(int index, const char* name, bool visible) const {
        return Change(index, name, [&](Item& item, AxisOrder) { item.visible = visible; });
    }

    bool SetAllVisible(bool visible) const {
        return ChangeAll([&](TTsrnBase&, std::vector<Item>& list) {
            for (Item& item : list) item.visible = visible;
            return !list.empty();
        });
    }

    bool CancelSelection() const {
        return ChangeAll([](TTsrnBase&, std::vector<Item>& list) {
            SelectOnly(list, nullptr);
            return true;
        });
    }

    /// Sets how the model draws the list.
    template <class Body>
    bool Restyle(Body change) const {
        return ChangeAll([&](TTsrnBase& state, std::vector<Item>&) {
            change(state.model());
            return true;
        });
    }
};

}  // namespace tsrn::api
