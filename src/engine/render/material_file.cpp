/*
 * Turns a JSON object into a Material: "shader" picks how it is drawn, and each other key is
 * handed to Material::Set by the kind of its value. A string names a texture to load, a number is
 * a float, and anything else is read as a colour. Errors in the JSON end in one log line and null.
 */
#include <nlohmann/json.hpp>

#include "engine/core/log.h"
#include "engine/core/resources.h"
#include "engine/render/material.h"

namespace Torvella::Engine {

static ShaderPtr ShaderNamed(const std::string& name) {
	if (name == "Lit") return Shader::Lit();
	if (name == "Unlit") return Shader::Unlit();
	if (name == "Additive") return Shader::Additive();
	return Resources::Load<Shader>(name);
}

MaterialPtr Material::Load(std::string_view path) {
	const auto text = Resources::Text(path);
	if (!text) return nullptr;
	// Without a slash, rfind gives npos, and adding 1 wraps it to 0, so the whole path becomes the
	// name.
	const std::string name(path.substr(path.rfind('/') + 1));
	try {
		const nlohmann::json file = nlohmann::json::parse(*text);
		const ShaderPtr shader = ShaderNamed(file.value("shader", "Lit"));
		if (!shader) return nullptr;
		auto material = std::make_shared<Material>(shader, name);
		// A colour of three numbers gets alpha 1. With fewer, or with a value such as true, at()
		// throws and the whole material is given up.
		for (const auto& [property, value] : file.items()) {
			if (property == "shader") continue;
			if (value.is_string())
				material->Set(Property(std::string_view(property)), Resources::Load<Texture>(value.get<std::string>()));
			else if (value.is_number())
				material->Set(Property(std::string_view(property)), value.get<float>());
			else
				material->Set(Property(std::string_view(property)),
							  Colour{value.at(0), value.at(1), value.at(2), value.size() > 3 ? float(value[3]) : 1});
		}
		return material;
	} catch (const nlohmann::json::exception& error) {
		Log::Error("[Grafica] Material '" + name + "' can't be read: " + error.what());
		return nullptr;
	}
}

} // namespace Torvella::Engine
