#include "ui/devtools/Fields.h"

#include "common/GameEntry.h"
#include "framework/BaseModule.h"

namespace game::devtools {

std::string KeptField(DeveloperGui& gui, const std::string& key, const std::string& fallback, float width) {
    Preferences& kept = GameEntry::Base->GetWorld().Get<Preferences>();
    const std::string old = kept.GetText(key, fallback);
    std::string text = gui.TextField(old, width);
    if (text != old) kept.SetText(key, text);
    return text;
}

std::string KeptField(DeveloperGui& gui, const char* caption, const std::string& key,
                      const std::string& fallback, float width) {
    gui.Label(caption);
    return KeptField(gui, key, fallback, width);
}

}  // namespace game::devtools
