# Sourced by the commands at the root: installs what the machine lacks, and says plainly what it cannot install.
set -euo pipefail

needed_packages=(
  openssl ca-certificates                          # the build, archives and https
  libluajit-5.1-2 lua-cjson lua-lpeg lua-socket    # scripts
  libgl1 libgl1-mesa-dri libegl1 libfontconfig1    # window and pictures
  libx11-6 libxext6 libxcursor1 libxi6 libxfixes3 libxrandr2 libxss1 libxkbcommon0
  ffmpeg                                           # video and packing long sounds; it brings the sound output libraries
  fonts-noto-cjk fonts-tlwg-loma-ttf fonts-noto-color-emoji iputils-ping
)

stop() { echo "$*" >&2; exit 1; }

as_root() { if [ "$(id -u)" = 0 ]; then "$@"; else sudo "$@"; fi; }

# Leaves the output of apt-get in "said". If another installation is running, it waits for that, up to five minutes. The
# option DPkg::Lock::Timeout would wait without a word, and not for "update".
apt_get() {
  local end=$((SECONDS + 300)) waits=
  until said=$(as_root env LC_ALL=C DEBIAN_FRONTEND=noninteractive apt-get -qq "$@" 2>&1); do
    [[ $said == *"Could not get lock"* && $SECONDS -lt $end ]] || return 1
    [ -n "$waits" ] || echo "Waiting until another installation is done: $(grep -om1 'process .*' <<<"$said")"
    waits=1
    sleep 2
  done
}

install_missing() {
  command -v dotnet >/dev/null || stop "The .NET 10 SDK is missing: install it first, so that 'dotnet --version' answers."
  if ! command -v dpkg-query >/dev/null; then
    echo "This is no Debian system: if something is missing, install what these packages hold: $*" >&2
    return
  fi
  local missing=() name known
  # This fails when it has never heard of one.
  known=$(dpkg-query -W -f=' ${Package}=${db:Status-Status} ' "$@" libluajit2-5.1-2 2>/dev/null) || true
  known=${known/libluajit2/libluajit} # which take each other's place
  for name in "$@"; do
    [[ $known == *" $name=installed "* ]] || missing+=("$name")
  done
  if [ ${#missing[@]} -gt 0 ]; then
    echo "Installing ${missing[*]}"
    [ "$(id -u)" = 0 ] || command -v sudo >/dev/null || stop "Install these packages as root, then start again: ${missing[*]}"
    local said
    apt_get update || true # one list that fails need not be one of ours
    [ -z "$said" ] || echo "$said" >&2
    apt_get install -y --no-install-recommends "${missing[@]}" ||
      stop "$(tail -5 <<<"$said")"$'\n'"These packages could not be installed: ${missing[*]}"
  fi
}

build() {
  local said
  said=$(dotnet build "$@" -v q -nologo -clp:ErrorsOnly 2>&1) || stop "$(grep error <<<"$said" | sort -u || echo "$said")"$'\nThe build failed.'
}
