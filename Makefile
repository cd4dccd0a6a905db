# What is done often. Each command first installs the packages that are missing and builds what has changed.
SHELL = /bin/bash -o pipefail
MAKEFLAGS += --no-print-directory
build = cmake --build $1 -- $(if $(MAKE_TERMOUT),,--quiet)

help: # this list
	@sed -n 's/^\([a-z]*\):.* # /make \1\t/p' Makefile

run: build/build.ninja # build and start Brillhaven
	@$(call build,build --target Brillhaven)
	@exec build/src/Brillhaven

# The tests have a desktop of their own, so that they never touch the user's.
test: checked # build with the address and undefined-behaviour sanitizers, run all tests
	@scripts/shielded ctest --test-dir build-checked --parallel $(shell nproc) --no-tests=error --output-on-failure \
	| sed -u -E '/^ +Start +[0-9]+: |^ *[0-9]+\/[0-9]+ Test .* Passed /d'

lint: checked # look for faults in the sources of QML and C++
	@$(call build,build-checked --target all_qmllint)
	@scripts/tidy

bench: build/build.ninja # measure speed
	@$(call build,build --target benchmarks Launch BareWindow Brillhaven)
	@scripts/shielded build/bench/benchmarks
	@scripts/shielded build/bench/Launch build/src/Brillhaven build/bench/BareWindow | grep -v '^\['

format: install # lay out the C++ sources
	@git ls-files -z '*.h' '*.cpp' | xargs -0 clang-format-19 -i

checked: build-checked/build.ninja
	@$(call build,build-checked)

build/build.ninja: preset = default
build-checked/build.ninja: preset = checked
%/build.ninja: CMakePresets.json | install
	@cmake --preset $(preset) >/dev/null
	@touch $@

install:
	@scripts/install

.PHONY: help run test lint bench format checked install
