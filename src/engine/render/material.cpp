/*
 * Stores what materials are set to and works out from it how they are drawn. Names become numbers
 * once; setters then keep one entry for each property and raise the material's version when
 * something really changes. ResolvedOf compares versions and lets Resolve rebuild the look and
 * surface values only when they are out of date. Two counters for the process tell of changes: one
 * for any setting, one for a look that came out different.
 */
#include "engine/render/material.h"

#include "engine/render/card/shader_program.h"
#include "engine/render/light_colour.h"
#include "engine/render/view/look.h"

namespace Torvella::Engine {

// Names of properties

namespace {
// The map's keys are views into the strings in the vector. Each string has its own allocation
// because a short one keeps its letters inside itself, and they would move when the vector grows.
struct PropertyNames {
	std::vector<std::unique_ptr<const std::string>> names;
	std::unordered_map<std::string_view, uint32_t> numbers;
};
// Made on first use, so that Property constants set up before main find the table whatever the
// order of the files.
PropertyNames& Names() {
	static PropertyNames names;
	return names;
}
} // namespace

Property::Property(std::string_view name) {
	PropertyNames& all = Names();
	// The same name gives the same number for the whole run, so properties compare as numbers.
	// Numbers count up from 0 in the order of first use, and no name is removed.
	if (const auto known = all.numbers.find(name); known != all.numbers.end()) {
		index = known->second;
		return;
	}
	index = uint32_t(all.names.size());
	all.names.push_back(std::make_unique<const std::string>(name));
	// The key must view the stored string, as the text behind the argument may be gone after the
	// call.
	all.numbers.emplace(*all.names.back(), index);
}

namespace {

/// What the built-in shaders know, with what holds until it is set. The maps have none.
struct Known {
	Property property;
	Vec4 initial;
	// Then only shaders of the Lit kind have it.
	bool litOnly;
};
const Property BaseColor = "_BaseColor", BaseMap = "_BaseMap", Metallic = "_Metallic", Smoothness = "_Smoothness",
			   MetalMap = "_MetallicGlossMap", BumpMap = "_BumpMap", BumpScale = "_BumpScale",
			   OcclusionMap = "_OcclusionMap", OcclusionStrength = "_OcclusionStrength",
			   EmissionColor = "_EmissionColor", EmissionMap = "_EmissionMap", CoatMask = "_ClearCoatMask",
			   CoatSmoothness = "_ClearCoatSmoothness", Cutoff = "_Cutoff", AlphaClip = "_AlphaClip", Cull = "_Cull",
			   Surface = "_Surface", ZWrite = "_ZWrite", SourceBlend = "_SrcBlend", TargetBlend = "_DstBlend",
			   Blend = "_Blend", Tiling = "_BaseMap_ST";

// clang-format off
const Known KnownProperties[] = {
	{BaseColor,         {1, 1, 1, 1},  false},
	{BaseMap,           {},            false},
	{Tiling,            {1, 1, 0, 0},  false},
	{Cutoff,            {0.5, 0, 0, 0}, false},
	{AlphaClip,         {},            false},
	{Cull,              {2, 0, 0, 0},  false},
	{Surface,           {},            false},
	{ZWrite,            {1, 0, 0, 0},  false},
	{Blend,             {},            false},
	{SourceBlend,       {1, 0, 0, 0},  false},
	{TargetBlend,       {},            false},
	{Metallic,          {},            true},
	{Smoothness,        {0.5, 0, 0, 0}, true},
	{MetalMap,          {},            true},
	{BumpMap,           {},            true},
	{BumpScale,         {1, 0, 0, 0},  true},
	{OcclusionMap,      {},            true},
	{OcclusionStrength, {1, 0, 0, 0},  true},
	{EmissionColor,     {0, 0, 0, 1},  true},
	{EmissionMap,       {},            true},
	{CoatMask,          {},            true},
	{CoatSmoothness,    {0.95, 0, 0, 0}, true},
};
// clang-format on

const Known* FindKnown(Property property) {
	for (const Known& known : KnownProperties)
		if (known.property == property) return &known;
	return nullptr;
}

// The first rises with each setting that differs, the second only when ResolvedOf finds another
// hash.
uint64_t changes = 1, lookChanges = 1;

} // namespace

// Translates other names in use to the ones stored here: a colour set as "_Color" is read back as
// "_BaseColor". Values::Find does not do this, so its callers translate first.
Property SameAs(Property property) {
	static const std::pair<Property, Property> others[] = {
		{"_Color", BaseColor}, {"_MainTex", BaseMap}, {"_Glossiness", Smoothness}, {"_MainTex_ST", Tiling}};
	for (const auto& [other, usual] : others)
		if (property == other) return usual;
	return property;
}

// A shader's own parameters count whatever its kind. Of the built-in properties a sky has none and
// an unlit shader lacks the lit ones: it has "_BaseColor" but not "_Metallic".
bool Shader::Has(Property property) const {
	property = SameAs(property);
	for (const Program::Parameter& parameter : program->parameters)
		if (parameter.property == property) return true;
	const Known* known = FindKnown(property);
	return known && program->kind != Program::Kind::Sky && (!known->litOnly || program->kind == Program::Kind::Lit);
}

// Materials

static uint64_t NextMaterialId() {
	// Numbers start at 1 and are not used twice, unlike addresses, which a new material may take
	// over from an old one.
	static uint64_t last = 0;
	return ++last;
}

/// Outlives every material that is kept for the process.
static std::set<const Material*>& AllMaterials() {
	// Allocated and never deleted, so that materials destroyed at exit can still take themselves
	// out.
	static auto& all = *new std::set<const Material*>;
	return all;
}
const std::set<const Material*>& Material::Values::All() { return AllMaterials(); }

// A null shader becomes the lit one, and SetShader ignores null, so the other methods use the
// shader without checking.
Material::Material(ShaderPtr shader, std::string name)
	: name(std::move(name)), id(NextMaterialId()), shader(shader ? std::move(shader) : Shader::Lit()),
	  values(std::make_unique<Values>()) {
	AllMaterials().insert(this);
}
Material::~Material() { AllMaterials().erase(this); }

MaterialPtr Material::Create(std::string name, Colour base, float metallic, float smoothness) {
	auto material = std::make_shared<Material>(Shader::Lit(), std::move(name));
	material->Set(BaseColor, base);
	material->Set(Metallic, metallic);
	material->Set(Smoothness, smoothness);
	return material;
}

// Shader and textures are shared with the original; the entries are the copy's own, and so is the
// id.
MaterialPtr Material::Copy(std::string newName) const {
	auto copy = std::make_shared<Material>(shader, std::move(newName));
	*copy->values = *values;
	return copy;
}

const Material::Values::Entry* Material::Values::Find(Property property) const {
	for (const Entry& entry : entries)
		if (entry.property == property) return &entry;
	return nullptr;
}

static void SetEntry(Material::Values& values, Property property, const Vec4& value, TexturePtr texture) {
	property = SameAs(property);
	for (auto& entry : values.entries)
		if (entry.property == property) {
			// Setting the same value again leaves the version alone, so code may do it every frame
			// without having the look worked out anew.
			if (entry.value == value && entry.texture == texture) return;
			// An entry holds a vector and a texture together, and setting one resets the other: a
			// texture comes with the vector 0, a number or colour with no texture.
			entry = {property, value, std::move(texture)};
			++values.version, ++changes;
			return;
		}
	values.entries.push_back({property, value, std::move(texture)});
	++values.version, ++changes;
}

static Vec4 AsVector(const Colour& colour) { return {colour.r, colour.g, colour.b, colour.a}; }

bool Material::Has(Property property) const { return shader->Has(property); }
void Material::Set(Property property, Colour value) {
	// What the present shader lacks is dropped silently, and is not remembered for a shader set
	// later. The other typed setters do the same.
	if (Has(property)) SetEntry(*values, property, AsVector(value), nullptr);
}
void Material::Set(Property property, float value) {
	if (Has(property)) SetEntry(*values, property, Vec4(value, 0, 0, 0), nullptr);
}
void Material::Set(Property property, Vec4 value) {
	if (Has(property)) SetEntry(*values, property, value, nullptr);
}
void Material::Set(Property property, TexturePtr value) {
	if (Has(property)) SetEntry(*values, property, Vec4(0), std::move(value));
}

// Looks in the material's entries, then in the shader's own parameters, then in the table of
// built-in ones. A property the shader lacks gives 0, even if an entry is left from an earlier
// shader.
Vec4 Material::GetVector(Property property) const {
	property = SameAs(property);
	if (!Has(property)) return Vec4(0);
	if (const auto* entry = values->Find(property)) return entry->value;
	for (const auto& parameter : shader->Get().parameters)
		if (parameter.property == property) return parameter.initial;
	const Known* known = FindKnown(property);
	return known ? known->initial : Vec4(0);
}
Colour Material::GetColour(Property property) const {
	const Vec4 value = GetVector(property);
	return {value.r, value.g, value.b, value.a};
}
float Material::GetFloat(Property property) const { return GetVector(property).x; }
TexturePtr Material::GetTexture(Property property) const {
	// Null means both that no texture was set and that the shader has no such property.
	const auto* entry = Has(property) ? values->Find(SameAs(property)) : nullptr;
	return entry ? entry->texture : nullptr;
}

// Scale goes into x and y, offset into z and w. Unlike the Set methods this stores the entry
// whatever the shader has.
void Material::SetTiling(Vec2 scale, Vec2 offset) { SetEntry(*values, Tiling, Vec4(scale, offset), nullptr); }
Vec2 Material::TilingScale() const { return Vec2(GetVector(Tiling)); }
Vec2 Material::TilingOffset() const {
	const Vec4 tiling = GetVector(Tiling);
	return {tiling.z, tiling.w};
}

void Material::Enable(std::string_view keyword, bool on) {
	// Never set is not the same as off: "_EMISSION" counts as on until it is set, so switching it
	// off must be stored even when the keyword is new.
	if (const auto known = values->keywords.find(keyword); known != values->keywords.end() && known->second == on)
		return;
	values->keywords.insert_or_assign(std::string(keyword), on);
	++values->version, ++changes;
}

void Material::SetQueue(int queue) {
	if (values->queue == queue) return;
	values->queue = queue;
	++values->version, ++changes;
}
// Resolves the material first if it has changed, so the answer takes in blending and clipping set
// just before.
int Material::Queue() const { return Values::ResolvedOf(*this).look.queue; }

void Material::SetShader(ShaderPtr newShader) {
	if (!newShader || newShader == shader) return;
	// Entries stay, those the new shader lacks included. The version must rise because the look
	// depends on the shader's program.
	shader = std::move(newShader);
	++values->version, ++changes;
}

// Overrides

static void SetOverride(Overrides& overrides, Property property, const Vec4& value, TexturePtr texture) {
	property = SameAs(property);
	// Removing the old entry first keeps one for each property, the latest. Overrides have no
	// version and do not ask whether a shader has the property.
	std::erase_if(overrides.entries, [&](const Overrides::Entry& entry) { return entry.property == property; });
	overrides.entries.push_back({property, value, std::move(texture)});
}
void Overrides::Set(Property property, Colour value) { SetOverride(*this, property, AsVector(value), nullptr); }
void Overrides::Set(Property property, float value) { SetOverride(*this, property, Vec4(value, 0, 0, 0), nullptr); }
void Overrides::Set(Property property, TexturePtr value) { SetOverride(*this, property, Vec4(0), std::move(value)); }
void Overrides::SetTiling(Vec2 scale, Vec2 offset) { SetOverride(*this, Tiling, Vec4(scale, offset), nullptr); }
const Overrides::Entry* Overrides::Find(Property property) const {
	property = SameAs(property);
	for (const Entry& entry : entries)
		if (entry.property == property) return &entry;
	return nullptr;
}

// What comes of them

uint64_t Material::Values::Changes() { return changes; }
uint64_t Material::Values::LookChanges() { return lookChanges; }

namespace {

/// Reads a property from the renderer's own ones, else from the material, else its default.
struct Reader {
	const Material::Values& values;
	const Overrides* overrides;

	// Tells a value that was set from a default that happens to be equal; Resolve needs this for
	// depth writing and metallic.
	bool IsSet(Property property) const { return (overrides && overrides->Find(property)) || values.Find(property); }
	Vec4 Vector(Property property) const {
		if (overrides)
			if (const auto* own = overrides->Find(property)) return own->value;
		if (const auto* entry = values.Find(property)) return entry->value;
		// The property must stand in the table of built-in ones, or there is nothing to point to.
		// For a shader's own parameters IsSet is asked first, as OwnParameters does.
		return FindKnown(property)->initial;
	}
	float Float(Property property) const { return Vector(property).x; }
	const TexturePtr& Texture(Property property) const {
		// Static because the method returns a reference. An override with a null texture is
		// returned as such and hides the material's own.
		static const TexturePtr none;
		if (overrides)
			if (const auto* own = overrides->Find(property)) return own->texture;
		const auto* entry = values.Find(property);
		return entry ? entry->texture : none;
	}
	// The caller decides what a keyword means that was never set: off for clipping, on for
	// emission.
	bool Keyword(std::string_view word, bool unlessSet) const {
		const auto known = values.keywords.find(word);
		return known == values.keywords.end() ? unlessSet : known->second;
	}
};

// Gives one value for each parameter in the program's order, so positions match its list. What was
// not set keeps the shader's initial value; a program without parameters gives null.
std::shared_ptr<const std::vector<Look::Parameter>> OwnParameters(const Shader::Program& program, const Reader& read) {
	if (program.parameters.empty()) return nullptr;
	auto parameters = std::make_shared<std::vector<Look::Parameter>>();
	for (const auto& parameter : program.parameters) {
		Look::Parameter value{parameter.initial, nullptr};
		if (read.IsSet(parameter.property)) {
			if (parameter.type == Shader::Program::Parameter::Texture)
				value.texture = read.Texture(parameter.property);
			else
				value.value = read.Vector(parameter.property);
		}
		parameters->push_back(std::move(value));
	}
	return parameters;
}

} // namespace

// Overrides may be null; ResolvedOf passes none, so its stored result is the material's alone.
void Material::Values::Resolve(const Shader& shader, const Overrides* overrides, Look& look,
							   SurfaceValues& surface) const {
	const Reader read{*this, overrides};
	Shader::Program& program = shader.Get();
	const bool lit = program.kind == Shader::Program::Kind::Lit;

	look = {};
	look.program = &program;
	look.parameters = OwnParameters(program, read);
	const Property maps[Look::Maps] = {BaseMap, MetalMap, BumpMap, OcclusionMap, EmissionMap};
	for (int i = 0; i < Look::Maps; ++i) {
		// Only lit shaders get more than the base map. The look keeps a plain pointer to the
		// texture's card and does not itself keep the texture alive.
		const TexturePtr& texture = i == Look::Base || lit ? read.Texture(maps[i]) : nullptr;
		// A program with a surface of its own gets none of the built-in maps.
		if (!texture || !program.surface.empty()) continue;
		look.maps[i] = &texture->OnCard();
		// The bit follows the map's place in the array above: the bump map, at 2, sets 4.
		look.features |= 1u << i;
	}

	// Either the number or the keyword is enough, here and for blending.
	const bool clipped = read.Float(AlphaClip) > 0.5f || read.Keyword("_ALPHATEST_ON", false);
	const bool blended =
		program.blended || read.Float(Surface) > 0.5f || read.Keyword("_SURFACE_TYPE_TRANSPARENT", false);
	if (clipped) look.features |= Look::Clipped;
	if (clipped && look.maps[Look::Base]) look.maps[Look::Base]->CutOutBelow(read.Float(Cutoff));
	if (lit && (read.Float(CoatMask) > 0 || program.setsCoat)) look.features |= Look::Coat;
	// The target blend counts only for a blended material: "_Surface" 1 with "_DstBlend" 1 adds,
	// while "_Surface" 0 with the same leaves blending off.
	if (program.kind == Shader::Program::Kind::Additive || (blended && read.Float(TargetBlend) == 1))
		look.blend = Look::Blend::Add;
	else if (blended)
		look.blend = Look::Blend::Over;
	// The table gives "_ZWrite" an initial 1, which would make every blended material write depth.
	// Asking IsSet limits this to those where it was set on purpose.
	look.writesDepth = look.blend == Look::Blend::Off || (read.IsSet(ZWrite) && read.Float(ZWrite) > 0.5f);
	look.twoSided = program.twoSided || read.Float(Cull) == 0;
	look.casts = lit && look.blend == Look::Blend::Off;
	// A queue from SetQueue wins. Otherwise blending goes before clipping: a material with both
	// gets 3000, one only clipped 2450, a plain one 2000.
	look.queue = queue.value_or(look.blend != Look::Blend::Off ? 3000 : clipped ? 2450 : 2000);

	surface.base = ToLight(read.Vector(BaseColor));
	// With a metal map and no value set, metallic counts as 1 instead of the table's 0.
	const float metallic = look.maps[Look::Metal] && !read.IsSet(Metallic) ? 1 : read.Float(Metallic);
	surface.finish = {metallic, read.Float(Smoothness), read.Float(CoatMask), read.Float(CoatSmoothness)};
	// The keyword is on unless switched off, but the initial colour is black, so nothing glows
	// until a colour is set.
	const Vec4 emission = read.Keyword("_EMISSION", true) ? read.Vector(EmissionColor) : Vec4(0);
	surface.emission = {emission.r, emission.g, emission.b, read.Float(OcclusionStrength)};
	surface.tiling = read.Vector(Tiling);
	surface.detail = {read.Float(BumpScale), read.Float(Cutoff)};
}

const Material::Values::Resolved& Material::Values::ResolvedOf(const Material& material) {
	Values& values = *material.values;
	// The reference returned stays the same, but what it refers to is rewritten by the first call
	// after a change.
	if (values.resolved.version != values.version) {
		values.Resolve(*material.shader, nullptr, values.resolved.look, values.resolved.surface);
		const uint64_t hash = values.resolved.look.Hash();
		// A new base colour raises the version but leaves the hash as it was. Turning "_Surface"
		// from 0 to 1 changes blending, and with it the hash, so whoever sorts or groups by look
		// can tell the two apart.
		if (hash != values.resolved.hash) ++lookChanges;
		values.resolved.hash = hash;
		values.resolved.version = values.version;
	}
	return values.resolved;
}

uint64_t Look::Hash() const {
	uint64_t hash = 1469598103934665603u;
	const auto add = [&](uint64_t value) {
		// Each step mixes in all that came before, so the order of the calls matters: the same map
		// in another place gives another hash.
		hash = (hash ^ value) * 1099511628211u;
		hash ^= hash >> 29;
	};
	add(uint64_t(queue));
	add(program ? program->id : 0);
	// Features have the low 16 bits and blending the four from 16 on, so a new feature must stay
	// below bit 16. Whether it casts is left out because it follows from the program and the
	// blending.
	add(features | uint32_t(blend) << 16 | uint32_t(twoSided) << 20 | uint32_t(writesDepth) << 21);
	for (const Texture::Card* map : maps) add(map ? map->id : 0);
	// Taken by address, not by content: equal parameters in another vector give another hash.
	add(reinterpret_cast<uintptr_t>(parameters.get()));
	return hash;
}

} // namespace Torvella::Engine
