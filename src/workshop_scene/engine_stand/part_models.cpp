/*
 * Turns a mesh name into a path below the prefab folder, where it loads the part's model or checks
 * that there is one.
 */
#include "workshop_scene/engine_stand/part_models.h"

#include "data/engine_layout/engine_module1.h"
#include "engine/core/resources.h"
#include "visuals/engine/engine_materials.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

static std::string PathOf(std::string_view mesh) {
	std::string path(EngineModule1Spec::PrefabFolder);
	return path.append("/").append(mesh);
}

bool HasPartModel(std::string_view mesh) { return Resources::Find(PathOf(mesh), {".glb"}).has_value(); }

std::filesystem::path PartModelFolder() { return Resources::Folder() / EngineModule1Spec::PrefabFolder; }

ModelPtr LoadPartModel(std::string_view mesh) {
	const ModelPtr model = Model::Load(PathOf(mesh));
	// A missing model is passed on as null; otherwise the materials are exchanged within the very
	// model that is returned.
	if (model)
		for (Model::Part& part : model->parts)
			for (MaterialPtr& material : part.materials) material = PBRWorkshopMaterials::InPlaceOf(material);
	return model;
}

} // namespace Torvella::AllodolaSim
