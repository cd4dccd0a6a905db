#pragma once

/// Whether there is an X server to show windows on. To be asked before the application is made: without one, Qt aborts.
bool hasDisplay();
