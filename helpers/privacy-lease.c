// Keeps Setup away while a business is deleted for good, and says whose folders Setup works on:
//   InstallerPrivacyLease --hold
//
// Setup and the program that removes ZRN Pane run only while a certain name doesn't exist. This program makes that name exist, tells so in
// one line, and ends with its standard input: so the name never outlives the program that asked for it.
#include <windows.h>
#include <shlobj.h>
#include <knownfolders.h>
#include <stdbool.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <wchar.h>

enum { RELEASED = 0, BUSY = 10, UNAVAILABLE = 11, ARGUMENTS = 14, LONGEST = 4096 };

static char line[4 * LONGEST];
static size_t length;

static bool add(const char *text, size_t size) {
  if (length + size > sizeof line) return false;
  memcpy(line + length, text, size);
  length += size;
  return true;
}
static bool add_text(const char *text) { return add(text, strlen(text)); }

/** A string as JSON has it. */
static bool add_string(const wchar_t *text) {
  bool good = add("\"", 1);
  for (; good && *text; text++) {
    char bytes[8];
    if (*text == L'\\' || *text == L'"') {
      bytes[0] = '\\';
      bytes[1] = (char)*text;
      good = add(bytes, 2);
    } else if (*text < 0x20) {
      snprintf(bytes, sizeof bytes, "\\u%04x", *text);
      good = add(bytes, 6);
    } else {
      bool is_pair = IS_HIGH_SURROGATE(text[0]) && IS_LOW_SURROGATE(text[1]);
      int size = WideCharToMultiByte(CP_UTF8, WC_ERR_INVALID_CHARS, text, is_pair ? 2 : 1, bytes, sizeof bytes, NULL, NULL);
      good = size > 0 && add(bytes, size);
      if (is_pair) text++;
    }
  }
  return good && add("\"", 1);
}

/** A folder of the program in one of this user's own, as the system tells it: surroundings can be made up. */
static bool add_folder(const KNOWNFOLDERID *parent, const wchar_t *name) {
  wchar_t *found = NULL;
  wchar_t path[LONGEST], whole[LONGEST];
  bool good = SUCCEEDED(SHGetKnownFolderPath(parent, 0, NULL, &found)) && found[0] && found[1] == L':' &&
              swprintf(path, LONGEST, L"%ls\\%ls", found, name) > 0;
  CoTaskMemFree(found);
  DWORD size = good ? GetFullPathNameW(path, LONGEST, whole, NULL) : 0;
  return size > 0 && size < LONGEST && add_string(whole);
}

static bool write_out(DWORD stream, const char *text, size_t size) {
  DWORD written;
  return WriteFile(GetStdHandle(stream), text, (DWORD)size, &written, NULL) && written == size;
}

static int end(int code, const char *why) {
  write_out(STD_ERROR_HANDLE, why, strlen(why));
  return code;
}

static bool tell() {
  char start[64];
  snprintf(start, sizeof start, "{\"version\":1,\"status\":\"held\",\"processId\":%lu,", GetCurrentProcessId());
  return add_text(start) && add_text("\"backupRoot\":") && add_folder(&FOLDERID_LocalAppData, L"ZRNPane-Installer-Backups") &&
         add_text(",\"workspaceRoot\":") && add_folder(&FOLDERID_RoamingAppData, L"fernlight-desktop") && add_text("}\r\n") &&
         write_out(STD_OUTPUT_HANDLE, line, length);
}

/** Whatever is sent, only its end counts. */
static bool wait_for_end() {
  char block[4096];
  for (;;) {
    DWORD got = 0;
    bool good = ReadFile(GetStdHandle(STD_INPUT_HANDLE), block, sizeof block, &got, NULL);
    SecureZeroMemory(block, sizeof block);
    if (!good) return GetLastError() == ERROR_BROKEN_PIPE;
    if (got == 0) return true;
  }
}

int wmain(int count, wchar_t **given) {
  if (count != 2 || wcscmp(given[1], L"--hold") != 0) return end(ARGUMENTS, "INSTALLER_PRIVACY_LEASE_ARGUMENTS");
  SetLastError(0);
  HANDLE name = CreateMutexW(NULL, FALSE, L"Local\\ZRNPaneInstaller105");
  if (name && GetLastError() == ERROR_ALREADY_EXISTS) {
    CloseHandle(name);
    return end(BUSY, "INSTALLER_PRIVACY_LEASE_BUSY");
  }
  bool good = name && tell() && wait_for_end();
  if (name) CloseHandle(name);
  return good ? RELEASED : end(UNAVAILABLE, "INSTALLER_PRIVACY_LEASE_UNAVAILABLE");
}
