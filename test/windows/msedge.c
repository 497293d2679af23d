// Stands in for the browser in tests of the Windows program under wine. It hands its arguments and both pipes to the port named in
// TEST_BROWSER, behind which a real browser starts.
#include <winsock2.h>
#include <io.h>
#include <stdio.h>
#include <stdlib.h>

static SOCKET outside;

static void say(const char *bytes, int length) {
  while (length > 0) {
    int sent = send(outside, bytes, length, 0);
    if (sent <= 0) exit(1);
    bytes += sent;
    length -= sent;
  }
}

static DWORD WINAPI commands(void *) {
  static char bytes[65536];
  int length;
  while ((length = _read(3, bytes, sizeof bytes)) > 0) say(bytes, length);
  shutdown(outside, SD_SEND);
  return 0;
}

int wmain(int count, wchar_t **words) {
  WSADATA data;
  WSAStartup(MAKEWORD(2, 2), &data);
  struct sockaddr_in port = {.sin_family = AF_INET, .sin_port = htons(atoi(getenv("TEST_BROWSER")))};
  port.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  outside = socket(AF_INET, SOCK_STREAM, 0);
  if (connect(outside, (struct sockaddr *)&port, sizeof port) != 0) return 1;

  char word[32768];
  for (int i = 1; i < count; i++) say(word, WideCharToMultiByte(CP_UTF8, 0, words[i], -1, word, sizeof word, NULL, NULL));
  say("", 1);

  CreateThread(NULL, 0, commands, NULL, 0, NULL);
  static char bytes[65536];
  int length;
  while ((length = recv(outside, bytes, sizeof bytes, 0)) > 0)
    if (_write(4, bytes, length) != length) break;
  return 0;
}
