# What is done often. Each command first installs the packages that are missing and builds what has changed.
SHELL = /bin/bash -o pipefail
MAKEFLAGS += --no-print-directory
build = cmake --build $1 -- $(if $(MAKE_TERMOUT),,--quiet)
ctest = ctest --test-dir $1 --no-tests=error --output-on-failure | scripts/failures

help: # this list
	@sed -n 's/^\([a-z]*\):.* # /make \1\t/p' Makefile

run: $(if $(DISPLAY)$(WAYLAND_DISPLAY),start,picture) # build and start Brillhaven; without a display, make a picture of it

start: xwayland build/build.ninja
	@echo 'Building Brillhaven'
	@$(call build,build --target Brillhaven)
	@echo 'Starting Brillhaven: Ctrl+C ends it'
	@exec build/src/Brillhaven

picture: install-all build/build.ninja
	@echo 'Building Brillhaven'
	@PWD='$(CURDIR)' cmake -DBUILD_TESTING=ON build >/dev/null
	@$(call build,build --target Brillhaven GenerateHome)
	@scripts/shielded python3 -B tests/Journeys/picture.py build build/island.png
	@echo 'There is no display here, so it ran on one of its own: build/island.png shows it. To use it, run this on a desktop.'

test: checked # build with the address and undefined-behaviour sanitizers, run all tests
	@echo 'Running the whole program through its journeys, then all tests, on desktops of their own'
	@$(call ctest,build-checked/tests/Journeys -C journeys --parallel 3); journeys=$$?; \
	scripts/shielded $(call ctest,build-checked --parallel $(shell nproc)) && \
	{ ((journeys == 0)) || ! echo 'But a journey has failed: see above.'; }

lint: checked # look for faults in QML, and in the C++ where they are likely
	@echo 'Looking for faults in QML and C++'
	@scripts/floors
	@scripts/joined-lines
	@scripts/third-parties --check
	@$(call build,build-checked --target all_qmllint)
	@scripts/tidy --likely

tidy: checked # look for faults in all of the C++
	@scripts/tidy

bench: install-all build/build.ninja # measure speed
	@echo 'Building the program and what measures it'
	@PWD='$(CURDIR)' cmake -DBUILD_TESTING=ON build >/dev/null
	@$(call build,build --target benchmarks view-benchmarks GenerateHome Launch BareWindow Brillhaven)
	@bench/figures build

package: build/build.ninja # make a Debian package of it
	@echo 'Building the program'
	@$(call build,build --target Brillhaven)
	@cd build && package=$$(cpack | sed -n 's|.*package: \(.*\) generated.*|\1|p') && \
	lintian --allow-root --fail-on error "$$package" && echo "Install it: sudo apt install $$package"

format: install-all # lay out the C++ sources
	@echo 'Laying out the C++ sources'
	@git ls-files -z '*.h' '*.cpp' | xargs -0 clang-format-19 -i

checked: install-all build-checked/build.ninja
	@echo 'Building with sanitizers'
	@$(call build,build-checked)

build/build.ninja: preset = default
build-checked/build.ninja: preset = checked
build-checked/build.ninja: | install-all
%/build.ninja: CMakePresets.json | install
	@PWD='$(CURDIR)' cmake --fresh --preset $(preset) >/dev/null
	@touch $@

# A build folder knows only the place where it was made: begin anew in a project folder that was moved or copied.
elsewhere := $(shell grep -sLxF 'CMAKE_HOME_DIRECTORY:INTERNAL=$(CURDIR)' {build,build-checked}/CMakeCache.txt)
$(elsewhere:CMakeCache.txt=build.ninja): .FORCE
.FORCE:

# Known before a build of some minutes: without an X11 display the program can't start.
xwayland:
	@[[ $$DISPLAY ]] || { printf '%s\n' 'Brillhaven needs Xwayland, and this desktop runs without it:' \
	'  sudo apt install xwayland, then log out and in again'; exit 1; } >&2

install:
	@scripts/install --to-run

install-all:
	@scripts/install

.PHONY: help run start picture test lint tidy bench package format checked xwayland install install-all
