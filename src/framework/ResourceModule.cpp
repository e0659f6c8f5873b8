/*
 * Loads assets by key and counts their uses. Load only queues a request; Complete answers the
 * queue in order, with Answer calling the callbacks and Read choosing how a file is loaded. Has
 * works on a stored set of names, which must be read again whenever the content changes. The
 * package update is created when first needed, runs at the start of Complete, and on installing a
 * version leads back to Initialize, which opens the new packages.
 */
#include "framework/ResourceModule.h"

#include <algorithm>
#include <chrono>

namespace game {
namespace {

constexpr std::string_view kPrefix = "Assets/Asset/";

// The order must follow the values of LoadStatus, because NameOf uses the value as an index.
constexpr EnumName kStatusNames[] = {
    {"Success", static_cast<int>(LoadStatus::Success)},
    {"NotExist", static_cast<int>(LoadStatus::Missing)},
    {"WrongKind", static_cast<int>(LoadStatus::WrongKind)},
    {"Damaged", static_cast<int>(LoadStatus::Damaged)},
};

std::string MessageOf(LoadStatus status) {
    if (status == LoadStatus::Missing) return "there is no such asset";
    // Whatever is neither Missing nor WrongKind is called damaged, so this is not meant for
    // Success.
    return status == LoadStatus::WrongKind ? "it is of another kind" : "it is damaged";
}

}  // namespace

std::span<const EnumName> NamesOf(LoadStatus) { return kStatusNames; }
std::string NameOf(LoadStatus status) { return kStatusNames[static_cast<int>(status)].m_Name; }

const ClassOf<TextAsset, Asset> TextAsset::s_Class{"TextAsset", Property("Text", &TextAsset::GetText)};

const ClassOf<ResourceModule, Module> ResourceModule::s_Class{
    "ResourceModule",
    Method("Has", &ResourceModule::Has),
    Method("Load", &ResourceModule::LoadForScript),
    Method("Unload", &ResourceModule::Unload),
    Method("ReleaseUnused", &ResourceModule::ReleaseUnused),
};

void ResourceModule::OnCreated() {
    const Content& content = GetWorld().GetAssets().GetContent();
    if (content.GetPackages()) m_Places = content.GetPackages()->GetPlaces();
    m_Mode = content.GetPackages() ? ResourceMode::Packages : ResourceMode::Folders;
    ReadNames();
}

void ResourceModule::ReadNames() {
    m_Names.clear();
    for (std::string& name : GetWorld().GetAssets().GetContent().List("")) m_Names.insert(std::move(name));
}

void ResourceModule::Initialize(ResourceMode mode) {
    m_Mode = mode;
    if (mode != ResourceMode::Packages) return;
    // Open comes before SetContent, so if it throws, the content stays as it was.
    LogErrors("packages", [&] { GetWorld().GetAssets().SetContent(Packages::Open(m_Places)); });
    ReadNames();
    ReleaseUnused();
}

PackageUpdate& ResourceModule::GetUpdate() {
    // The update copies the places when it is created, so SetPlaces has to be called before the
    // first use of it; later changes do not reach it.
    if (!m_Update)
        m_Update =
            std::make_unique<PackageUpdate>(GetWorld(), m_Places, On(&ResourceModule::OnInstalled, this));
    return *m_Update;
}

std::string ResourceModule::NameInContent(const std::string& key) {
    // "Assets/Asset/UI/Mask.template" becomes "UI/Mask.template"; a key without the prefix becomes
    // an empty name.
    return key.starts_with(kPrefix) ? key.substr(kPrefix.size()) : "";
}

bool ResourceModule::Has(const std::string& key) const { return m_Names.count(NameInContent(key)) > 0; }

void ResourceModule::Load(const std::string& key, const ClassInfo* kind, int /*priority*/,
                          const LoadCallbacks& callbacks, const Value& data) {
    // Unknown keys are queued as well, so that their failure is told in turn and not inside this
    // call.
    m_Requests.push_back({key, kind, callbacks, data, GetWorld().GetClock().m_RealTime});
    if (Has(key)) GetWorld().Prepare(NameInContent(key));
}

void ResourceModule::LoadForScript(const std::string& key, int priority, const ScriptRef& success,
                                   const ScriptRef& failure) {
    Load(key, priority, {On(success), On(failure)});
}

// What the callbacks ask for waits for the next frame.
void ResourceModule::Complete() {
    // Runs before the requests, so that a version installed now already serves the loads answered
    // below.
    if (m_Update) LogErrors("resource update", [&] { m_Update->Run(); });
    if (std::exchange(m_ReleaseAssets, false)) GetWorld().GetAssets().Release();
    using Clock = std::chrono::steady_clock;
    const auto start = Clock::now();
    // The number is taken once; requests that callbacks add raise the size of the queue but not
    // this count.
    for (size_t count = m_Requests.size(); count > 0; --count) {
        // A first request that is not ready stops the whole queue, even if later ones are, since
        // answers keep the order.
        if (HasToWait(NameInContent(m_Requests.front().m_Key))) return;
        // Taken out before it is answered, because a callback may add to the queue.
        const Request request = std::move(m_Requests.front());
        m_Requests.pop_front();
        LogErrors(request.m_Key, [&] { Answer(request); });
        // Tested after an answer, so a ready request gets through in each frame even if it alone
        // takes longer than the budget.
        if (m_TimeBudget > 0 && std::chrono::duration<float>(Clock::now() - start).count() > m_TimeBudget)
            return;
    }
}

bool ResourceModule::HasToWait(const std::string& name) {
    // Without a budget the file is not even prepared here; Answer then loads it, however long that
    // takes.
    return m_TimeBudget > 0 && !GetWorld().Prepare(name);
}

void ResourceModule::Answer(const Request& request) {
    const LoadCallbacks& callbacks = request.m_Callbacks;
    LoadStatus status = LoadStatus::Success;
    const Value asset =
        Has(request.m_Key) ? Read(NameInContent(request.m_Key), request.m_Kind, status) : Value();
    if (!asset) {
        // Still Success means that Has said no and Read, which sets a reason before each step that
        // can fail, was not called.
        if (status == LoadStatus::Success) status = LoadStatus::Missing;
        if (callbacks.m_Failure)
            callbacks.m_Failure(request.m_Key, status, MessageOf(status), request.m_Data);
        else LogError(request.m_Key + ": " + MessageOf(status));
        return;
    }
    const std::vector<std::string> needs =
        GetWorld().GetAssets().GetContent().GetNeeds(NameInContent(request.m_Key));
    const auto count = static_cast<int32_t>(needs.size());
    // Numbered from 1: for three needs the calls carry 1, 2 and 3, each with the count 3.
    for (int32_t i = 0; i < count; ++i)
        callbacks.m_Dependency(request.m_Key, needs[static_cast<size_t>(i)], i + 1, count, request.m_Data);
    callbacks.m_Progress(request.m_Key, 1, request.m_Data);
    if (!callbacks.m_Success) return;  // nobody is left to give the asset back
    // The object is the key, so loading the same one twice gives one entry with a count of 2, and
    // two calls of Unload are needed. It is counted before m_Success, which may therefore unload
    // it at once.
    Use& use = m_Uses[asset.ToObject()];
    use.m_Asset = asset;
    ++use.m_Count;
    const double seconds = GetWorld().GetClock().m_RealTime - request.m_StartTime;
    callbacks.m_Success(request.m_Key, asset, static_cast<float>(seconds), request.m_Data);
}

Value ResourceModule::Read(const std::string& name, const ClassInfo* kind, LoadStatus& status) {
    const ClassInfo* own = FindKind(name);
    if (!kind) kind = own;
    status = LoadStatus::WrongKind;
    // Templates and assets have different loaders, so either both kinds are Object or neither is.
    // A Texture asked of a template fails here, while a mismatch between two asset classes is left
    // to Load.
    if (!kind || (kind == &Object::s_Class) != (own == &Object::s_Class)) return {};
    status = LoadStatus::Damaged;
    if (kind == &Object::s_Class) return GetWorld().LoadTemplate(name);
    return GetWorld().GetAssets().Load(*kind, name);
}

void ResourceModule::Preload(const std::string& name) {
    const ClassInfo* kind = FindKind(name);
    // A .glb file is loaded as a template whatever kind the content gives it. Texts and files of
    // unknown kind are skipped.
    if (kind == &Object::s_Class || name.ends_with(".glb")) GetWorld().LoadTemplate(name);
    else if (kind && kind != &TextAsset::s_Class) GetWorld().GetAssets().Load(*kind, name);
}

const ClassInfo* ResourceModule::FindKind(std::string_view name) const {
    const std::string_view kind = GetWorld().GetAssets().GetContent().KindOf(name);
    if (kind == Object::s_Class.m_Name) return &Object::s_Class;
    if (kind == TextAsset::s_Class.m_Name) return &TextAsset::s_Class;
    for (const ClassInfo* known : GetWorld().GetClasses())
        if (kind == known->m_Name) return known;
    return nullptr;
}

void ResourceModule::Unload(Live* asset) {
    const auto use = m_Uses.find(asset);
    // Assets without an entry are ignored. At a count of 2 the entry stays with 1; at 1 it is
    // erased, together with the value that keeps the asset.
    if (use != m_Uses.end() && --use->second.m_Count == 0) m_Uses.erase(use);
}

// Templates hold assets, and let go of them at the end of the frame.
void ResourceModule::ReleaseUnused() {
    // Only used assets that are Objects are listed, as those are what ReleaseTemplates has to
    // spare.
    std::vector<Object*> inUse;
    for (const auto& [asset, use] : m_Uses)
        if (auto* object = use.m_Asset.Find<Object>()) inUse.push_back(object);
    GetWorld().ReleaseTemplates(inUse);
    m_ReleaseAssets = true;
}

}  // namespace game
