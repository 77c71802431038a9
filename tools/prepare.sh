# Shared by ./play, ./check and tools/windows: installs what is missing, and builds. Sourced from the project's root.

as_root() {
	if [ "$(id -u)" = 0 ]; then "$@"; else sudo "$@"; fi
}

# apt can wait for others that install, but not for one that fetches the lists, as a new machine does by itself.
fetch_lists() {
	local tries=24 reason
	until reason=$(as_root env LC_ALL=C apt-get update -qq 2>&1); do
		[[ $reason == *"Could not get lock"* ]] && ((tries-- > 0)) || { echo "$reason" >&2; return 1; }
		sleep 5
	done
}

# Installs the packages of the list that are not there. Once all were seen, later runs look up nothing until the list
# changes.
install_packages() {
	local stamp sum missing=() package
	stamp=build/.$(basename "$1" .txt)
	sum=$(cksum <"$1")
	[ "$(cat $stamp 2>/dev/null)" = "$sum" ] && return
	for package in $(grep -v '^#' "$1"); do
		dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
	done
	if [ ${#missing[@]} -gt 0 ]; then
		echo "Installing: ${missing[*]}"
		if ! { fetch_lists &&
			as_root env DEBIAN_FRONTEND=noninteractive apt-get install -o DPkg::Lock::Timeout=120 -y -qq \
				--no-install-recommends "${missing[@]}"; } >build/packages.log 2>&1; then
			tail -n 5 build/packages.log >&2
			echo "These packages are missing and could not be installed: ${missing[*]}" >&2
			return 1
		fi
	fi
	echo "$sum" >$stamp
}

# Builds the given targets in $folder; all when there are none.
build() {
	mkdir -p "$folder"
	[ -f "$folder/build.ninja" ] || cmake -S . -B "$folder" -G Ninja "${options[@]}" >"$folder/configure.log" ||
		{ cat "$folder/configure.log"; return 1; }
	cmake --build "$folder" ${1:+--target "$@"}
}

folder=build options=()
mkdir -p build
install_packages tools/packages.txt || exit 1
