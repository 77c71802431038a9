#pragma once

#include "engine/text/font.h"
#include "engine/ui/ui_transform.h"

namespace Torvella::Engine {

/// A child's own wish in a layout group; -1 leaves it to its text, image or group.
class LayoutElement final : public Component {
public:
	void SetMinimum(Vec2 size) { Change(minimum, size); }
	void SetPreferred(Vec2 size) { Change(preferred, size); }
	void SetFlexible(Vec2 share) { Change(flexible, share); } // of the room that is left
	void SetIgnored(bool on) { Change(ignored, on); }         // stands outside the group's order
	Vec2 Minimum() const { return minimum; }
	Vec2 Preferred() const { return preferred; }
	Vec2 Flexible() const { return flexible; }
	bool Ignored() const { return ignored; }

	void OnEnable() override;
	void OnDisable() override;

private:
	template <class T>
	void Change(T& value, T newValue) {
		if (value == newValue) return;
		value = newValue;
		Changed();
	}
	void Changed();

	Vec2 minimum{-1}, preferred{-1}, flexible{-1};
	bool ignored = false;
};

/// Arranges the active children of its node; widths first, then heights. Padding: left, bottom, right, top.
class LayoutGroup : public Component {
public:
	struct Settings {
		Vec4 padding{0};
		float spacing = 0;
		TextAnchor align = TextAnchor::UpperLeft;
		bool controlWidth = true, controlHeight = true; // the group sets its children's sizes
		bool expandWidth = true, expandHeight = true;   // spare room is shared out
		bool operator==(const Settings&) const = default;
	};
	void Set(const Settings& value);
	const Settings& Get() const { return settings; }
	void OnEnable() override;
	void OnDisable() override;

	/// For the layout pass, one axis after the other (0 = widths, 1 = heights).
	virtual UiTransform::Links::Wish Gather(std::span<UiTransform* const> children, int axis) = 0;
	virtual void Arrange(std::span<UiTransform* const> children, int axis) = 0;

protected:
	void Changed();
	Settings settings;
};

/// Side by side, from the left.
class HorizontalGroup final : public LayoutGroup {
public:
	UiTransform::Links::Wish Gather(std::span<UiTransform* const> children, int axis) override;
	void Arrange(std::span<UiTransform* const> children, int axis) override;
};

/// One below the other, from the top.
class VerticalGroup final : public LayoutGroup {
public:
	UiTransform::Links::Wish Gather(std::span<UiTransform* const> children, int axis) override;
	void Arrange(std::span<UiTransform* const> children, int axis) override;
};

/// Rows of equal cells, from the upper left. Uses padding and alignment of the settings.
class GridGroup final : public LayoutGroup {
public:
	void SetCells(Vec2 size, Vec2 spacing, int columns); // columns 0 = as many as fit
	Vec2 Cell() const { return cell; }
	UiTransform::Links::Wish Gather(std::span<UiTransform* const> children, int axis) override;
	void Arrange(std::span<UiTransform* const> children, int axis) override;

private:
	int Columns(size_t count) const;
	Vec2 cell{100}, cellSpacing{0};
	int columns = 0;
};

/// Sizes its node by what stands in it.
class FitContent final : public Component {
public:
	void Set(bool width, bool height);
	bool Width() const { return width; }
	bool Height() const { return height; }
	void OnEnable() override;
	void OnDisable() override;

private:
	bool width = false, height = true;
};

} // namespace Torvella::Engine
