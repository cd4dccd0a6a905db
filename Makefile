# What is done often. Each command first installs the packages that are missing and builds what has changed.
SHELL = /bin/bash -o pipefail
MAKEFLAGS += --no-print-directory
build = cmake --build $1 -- $(if $(MAKE_TERMOUT),,--quiet)

help: # this list
	@sed -n 's/^\([a-z]*\):.* # /make \1\t/p' Makefile

run: build/build.ninja # build and start Brillhaven
	@$(call build,build) Brillhaven
	@exec build/src/Brillhaven

# The tests have a desktop of their own: they never touch the user's.
test: build-checked/build.ninja # build with the address and undefined-behaviour sanitizers, run all tests
	@$(call build,build-checked)
	@scripts/shielded ctest --test-dir build-checked --parallel $(shell nproc) --no-tests=error --output-on-failure \
	| sed -u -E '/^ +Start +[0-9]+: |: Passed +[0-9.]+ sec$$/d'

build/build.ninja: preset = default
build-checked/build.ninja: preset = checked
%/build.ninja: CMakePresets.json | install
	@cmake --preset $(preset) >/dev/null
	@touch $@

install:
	@scripts/install

.PHONY: help run test install
