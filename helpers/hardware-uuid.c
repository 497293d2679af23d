// Prints the number that its maker has given this computer, as the firmware tells it: ReadHardwareUuid --uuid
#include <windows.h>
#include <stdio.h>
#include <string.h>

#define SMBIOS 0x52534D42
#define COMPUTER 1
#define UUID_AT 8

struct tables {
  BYTE head[4];
  DWORD length;
  BYTE data[];
};

// Each table has a type, a length, a handle, its fields and then texts; an empty text is the end.
static const BYTE *find(const struct tables *all, BYTE type) {
  const BYTE *end = all->data + all->length;
  for (const BYTE *table = all->data; table + 4 <= end && table + table[1] <= end;) {
    if (table[0] == type) return table;
    const BYTE *text = table + table[1];
    while (text + 1 < end && (text[0] || text[1])) text++;
    table = text + 2;
  }
  return NULL;
}

int wmain(int count, wchar_t **words) {
  if (count != 2 || wcscmp(words[1], L"--uuid") != 0) return 2;
  DWORD size = GetSystemFirmwareTable(SMBIOS, 0, NULL, 0);
  struct tables *all = size < sizeof(struct tables) ? NULL : malloc(size);
  if (!all || GetSystemFirmwareTable(SMBIOS, 0, all, size) != size || all->length > size - sizeof(struct tables)) return 1;
  const BYTE *computer = find(all, COMPUTER);
  if (!computer || computer[1] < UUID_AT + sizeof(GUID)) return 1;
  GUID id;
  memcpy(&id, computer + UUID_AT, sizeof id);
  // Spelt as Windows itself does, since a code is made of the text.
  printf("%08lX-%04X-%04X-%02X%02X-%02X%02X%02X%02X%02X%02X\n", id.Data1, id.Data2, id.Data3, id.Data4[0], id.Data4[1], id.Data4[2],
         id.Data4[3], id.Data4[4], id.Data4[5], id.Data4[6], id.Data4[7]);
  return 0;
}
