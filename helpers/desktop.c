// What only a Windows program can do for ZRN Pane: an icon beside the clock, notices, the start with Windows, its windows'
// place in the task bar, opening links, printing.
//
// One JSON object a line. In: {"id":1,"do":"untray"}. Out: {"id":1,"ok":true} or {"id":1,"ok":false,"error":5}, with Windows'
// number of the error. {"event":"ready"} comes first; other events tell what the user does with the icon. Members are texts,
// lists of texts, whole numbers, true and false. The program ends with its input.

#define COBJMACROS
#define INITGUID
#include <windows.h>
#include <gdiplus.h>
#include <propkey.h>
#include <propsys.h>
#include <shellapi.h>
#include <shlwapi.h>
#include <stdio.h>
#include <stdlib.h>
#include <fcntl.h>
#include <io.h>
#include <winspool.h>

enum { REQUEST = WM_APP, ICON, NOTICE };

/** So long may a notice have an icon of its own: Windows doesn't always say when it is over. */
enum { NOTICE_LASTS = 60000 };

enum { MEMBERS = 8, LONGEST = 256 << 20 };

// ---- Reading

/** Texts of a list stand one after another, each with its own end. */
struct member {
  const wchar_t *name;
  const wchar_t *texts;
  int count;
  long long number;
};

struct request {
  struct member members[MEMBERS];
  /** What was found for the answer. */
  HWND window;
  PRINTER_INFO_4W *printers;
  DWORD count;
  /** The names and texts above lie in here. */
  wchar_t line[];
};

static wchar_t *after_space(wchar_t *at) {
  while (*at == L' ' || *at == L'\t' || *at == L'\r') at++;
  return at;
}

/** The character that an escape stands for, or 0. A text that holds this character itself would end too early. */
static wchar_t escaped(wchar_t **at) {
  static const wchar_t signs[] = L"\"\\/bfnrt", meant[] = L"\"\\/\b\f\n\r\t";
  wchar_t sign = *(*at)++;
  if (sign != L'u') {
    const wchar_t *known = sign ? wcschr(signs, sign) : NULL;
    return known ? meant[known - signs] : 0;
  }
  unsigned value = 0;
  for (int digits = 0; digits < 4; digits++, (*at)++) {
    wchar_t digit = **at;
    if (digit >= L'0' && digit <= L'9') value = value * 16 + (digit - L'0');
    else if ((digit | 32) >= L'a' && (digit | 32) <= L'f') value = value * 16 + ((digit | 32) - L'a' + 10);
    else return 0;
  }
  return (wchar_t)value;
}

/** Moves a text from its quotes to `to`, which is never behind them. Answers what follows, or nothing for what is no text. */
static wchar_t *read_text(wchar_t *at, wchar_t **to) {
  if (*at++ != L'"') return NULL;
  while (*at != L'"') {
    wchar_t letter = *at++;
    if (letter == L'\\') letter = escaped(&at);
    else if (letter < L' ') return NULL;
    if (!letter) return NULL;
    *(*to)++ = letter;
  }
  *(*to)++ = 0;
  return at + 1;
}

static wchar_t *read_list(wchar_t *at, struct member *member) {
  wchar_t *to = at;
  at = after_space(at + 1);
  if (*at == L']') return at + 1;
  for (;;) {
    at = read_text(at, &to);
    if (!at) return NULL;
    member->count++;
    at = after_space(at);
    if (*at == L']') return at + 1;
    if (*at != L',') return NULL;
    at = after_space(at + 1);
  }
}

static wchar_t *read_value(wchar_t *at, struct member *member) {
  member->texts = at;
  if (*at == L'[') return read_list(at, member);
  if (*at == L'"') {
    wchar_t *to = at;
    member->count = 1;
    return read_text(at, &to);
  }
  if (!wcsncmp(at, L"false", 5)) return at + 5;
  if (!wcsncmp(at, L"true", 4)) {
    member->number = 1;
    return at + 4;
  }
  wchar_t *first = at;
  for (; *at >= L'0' && *at <= L'9' && at - first < 18; at++) member->number = member->number * 10 + (*at - L'0');
  return at > first ? at : NULL;
}

static BOOL read_members(struct request *request) {
  wchar_t *at = after_space(request->line);
  if (*at != L'{') return FALSE;
  for (int i = 0; i < MEMBERS; i++) {
    struct member *member = &request->members[i];
    wchar_t *to = at = after_space(at + 1);
    member->name = to;
    at = read_text(at, &to);
    if (!at || *(at = after_space(at)) != L':') return FALSE;
    at = read_value(after_space(at + 1), member);
    if (!at) return FALSE;
    at = after_space(at);
    if (*at == L'}') return !*after_space(at + 1);
    if (*at != L',') return FALSE;
  }
  return FALSE;
}

static const struct member *find_member(const struct request *request, const wchar_t *name) {
  static const struct member none;
  for (int i = 0; i < MEMBERS && request->members[i].name; i++)
    if (!wcscmp(request->members[i].name, name)) return &request->members[i];
  return &none;
}

static long long number(const struct request *request, const wchar_t *name) { return find_member(request, name)->number; }

static const wchar_t *text(const struct request *request, const wchar_t *name) {
  const struct member *member = find_member(request, name);
  return member->count ? member->texts : L"";
}

static HWND window_of(const struct request *request, const wchar_t *name) { return (HWND)(INT_PTR)number(request, name); }

// ---- Telling

static CRITICAL_SECTION telling;

static void tell_text(const wchar_t *text) {
  putchar('"');
  for (; *text; text++) {
    if (*text < L' ' || *text > L'~' || *text == L'"' || *text == L'\\') printf("\\u%04x", *text);
    else putchar(*text);
  }
  putchar('"');
}

static void tell_event(const char *name, int index) {
  // Only who was clicked last may bring a window to the front. Without this, the program's window would just blink.
  AllowSetForegroundWindow(ASFW_ANY);
  EnterCriticalSection(&telling);
  printf("{\"event\":\"%s\",\"index\":%d}\n", name, index);
  fflush(stdout);
  LeaveCriticalSection(&telling);
}

/** Some calls fail without saying why. */
static DWORD failure(void) {
  DWORD error = GetLastError();
  return error ? error : ERROR_GEN_FAILURE;
}

// ---- The icon beside the clock, and notices

static HWND own_window;
static HMENU menu;
static NOTIFYICONDATAW icon = {.cbSize = sizeof icon, .uID = 1, .uCallbackMessage = ICON};
static HICON large_icon;
/** A notice without an icon has one of its own as long as it is shown. */
static BOOL in_tray, for_notice;

static HICON load_icon(const wchar_t *file, int size) {
  GpBitmap *picture = NULL, *scaled = NULL;
  GpGraphics *canvas = NULL;
  HICON loaded = NULL;
  if (!GdipCreateBitmapFromFile(file, &picture) && !GdipCreateBitmapFromScan0(size, size, 0, PixelFormat32bppARGB, NULL, &scaled) &&
      !GdipGetImageGraphicsContext((GpImage *)scaled, &canvas) &&
      !GdipSetInterpolationMode(canvas, InterpolationModeHighQualityBicubic) &&
      !GdipDrawImageRectI(canvas, (GpImage *)picture, 0, 0, size, size))
    GdipCreateHICONFromBitmap(scaled, &loaded);
  if (canvas) GdipDeleteGraphics(canvas);
  if (scaled) GdipDisposeImage((GpImage *)scaled);
  if (picture) GdipDisposeImage((GpImage *)picture);
  return loaded;
}

static void take_icon(const wchar_t *file) {
  HICON old = icon.hIcon, old_large = large_icon;
  icon.hIcon = load_icon(file, GetSystemMetrics(SM_CXSMICON));
  large_icon = load_icon(file, GetSystemMetrics(SM_CXICON));
  if (old) DestroyIcon(old);
  if (old_large) DestroyIcon(old_large);
}

/** While Windows starts, the task bar may not be there yet: then the icon comes as soon as it can. */
static void place_icon(void) {
  KillTimer(own_window, ICON);
  if (!in_tray && !for_notice) {
    Shell_NotifyIconW(NIM_DELETE, &icon);
    return;
  }
  icon.uFlags = NIF_MESSAGE | NIF_ICON | NIF_TIP | NIF_SHOWTIP;
  if (!Shell_NotifyIconW(NIM_MODIFY, &icon) && !Shell_NotifyIconW(NIM_ADD, &icon)) {
    SetTimer(own_window, ICON, 2000, NULL);
    return;
  }
  icon.uVersion = NOTIFYICON_VERSION_4;
  Shell_NotifyIconW(NIM_SETVERSION, &icon);
}

/** As much as there is room for, and no half characters. */
static void copy_text(wchar_t *to, int room, const wchar_t *from) {
  lstrcpynW(to, from, room);
  int length = lstrlenW(to);
  if (length && IS_HIGH_SURROGATE(to[length - 1])) to[length - 1] = 0;
}

static DWORD tray(const struct request *request) {
  take_icon(text(request, L"icon"));
  copy_text(icon.szTip, ARRAYSIZE(icon.szTip), text(request, L"tip"));
  if (menu) DestroyMenu(menu);
  menu = CreatePopupMenu();
  const struct member *labels = find_member(request, L"menu");
  const wchar_t *label = labels->texts;
  for (int i = 0; i < labels->count; i++, label += wcslen(label) + 1) AppendMenuW(menu, MF_STRING, i + 1, label);
  // In bold, as what a double click does.
  SetMenuDefaultItem(menu, 0, TRUE);
  in_tray = TRUE;
  place_icon();
  return 0;
}

static DWORD untray(void) {
  in_tray = FALSE;
  place_icon();
  return 0;
}

static void notice_over(void) {
  KillTimer(own_window, NOTICE);
  if (!for_notice) return;
  for_notice = FALSE;
  place_icon();
}

static DWORD notice(const struct request *request) {
  if (!in_tray) {
    take_icon(text(request, L"icon"));
    for_notice = TRUE;
    place_icon();
    SetTimer(own_window, NOTICE, NOTICE_LASTS, NULL);
  }
  NOTIFYICONDATAW shown = icon;
  shown.uFlags = NIF_INFO;
  shown.dwInfoFlags = NIIF_USER | NIIF_LARGE_ICON | NIIF_RESPECT_QUIET_TIME | (number(request, L"silent") ? NIIF_NOSOUND : 0);
  shown.hBalloonIcon = large_icon;
  copy_text(shown.szInfoTitle, ARRAYSIZE(shown.szInfoTitle), text(request, L"title"));
  copy_text(shown.szInfo, ARRAYSIZE(shown.szInfo), text(request, L"text"));
  if (Shell_NotifyIconW(NIM_MODIFY, &shown)) return 0;
  DWORD error = failure();
  notice_over();
  return error;
}

static void show_menu(int x, int y) {
  if (!in_tray) return;
  // Windows closes the menu by itself only for the window in front, and only after one more message.
  SetForegroundWindow(own_window);
  int chosen = TrackPopupMenu(menu, TPM_RETURNCMD | TPM_RIGHTBUTTON, x, y, 0, own_window, NULL);
  PostMessageW(own_window, WM_NULL, 0, 0);
  if (chosen) tell_event("menu", chosen - 1);
}

static void on_icon(WPARAM where, UINT what) {
  switch (what) {
  case WM_CONTEXTMENU: show_menu((short)LOWORD(where), (short)HIWORD(where)); break;
  case WM_LBUTTONDBLCLK:
  case NIN_KEYSELECT:
    if (in_tray) tell_event("open", 0);
    break;
  case NIN_BALLOONUSERCLICK: tell_event("notice", 0); notice_over(); break;
  case NIN_BALLOONHIDE:
  case NIN_BALLOONTIMEOUT: notice_over(); break;
  }
}

// ---- The start with Windows

static DWORD login(const struct request *request) {
  static const wchar_t run[] = L"Software\\Microsoft\\Windows\\CurrentVersion\\Run", name[] = L"ZRN Pane";
  const wchar_t *command = text(request, L"command");
  if (*command) return RegSetKeyValueW(HKEY_CURRENT_USER, run, name, REG_SZ, command, (wcslen(command) + 1) * sizeof *command);
  DWORD error = RegDeleteKeyValueW(HKEY_CURRENT_USER, run, name);
  return error == ERROR_FILE_NOT_FOUND ? 0 : error;
}

// ---- The program's windows, which belong to the browser

struct search {
  DWORD process;
  HWND except;
  HWND found;
};

/** They come from the foremost to the hindmost. */
static BOOL CALLBACK is_searched(HWND window, LPARAM given) {
  struct search *search = (struct search *)given;
  DWORD process;
  GetWindowThreadProcessId(window, &process);
  if (process != search->process || window == search->except || !IsWindowVisible(window) || !GetWindowTextLengthW(window)) return TRUE;
  search->found = window;
  return FALSE;
}

static DWORD find(struct request *request) {
  struct search search = {.process = (DWORD)number(request, L"pid"), .except = window_of(request, L"not")};
  EnumWindows(is_searched, (LPARAM)&search);
  request->window = search.found;
  return search.found ? 0 : ERROR_NOT_FOUND;
}

static void set(IPropertyStore *store, const PROPERTYKEY *key, const wchar_t *value, HRESULT *result) {
  PROPVARIANT variant = {.vt = *value ? VT_LPWSTR : VT_EMPTY, .pwszVal = (wchar_t *)value};
  if (SUCCEEDED(*result)) *result = IPropertyStore_SetValue(store, key, &variant);
}

/** What the task bar shows and starts for a window. Empty texts take it back, which has to be done before the window goes. */
static DWORD identity(const struct request *request) {
  IPropertyStore *store;
  HRESULT result = SHGetPropertyStoreForWindow(window_of(request, L"window"), &IID_IPropertyStore, (void **)&store);
  if (FAILED(result)) return result;
  set(store, &PKEY_AppUserModel_RelaunchCommand, text(request, L"command"), &result);
  set(store, &PKEY_AppUserModel_RelaunchDisplayNameResource, text(request, L"name"), &result);
  set(store, &PKEY_AppUserModel_RelaunchIconResource, text(request, L"iconResource"), &result);
  // Only when this changes does Windows read the others.
  set(store, &PKEY_AppUserModel_ID, text(request, L"appId"), &result);
  IPropertyStore_Release(store);
  return FAILED(result) ? result : 0;
}

/** A browser that hangs must not hold the icon as well, so nobody waits for it here. */
static DWORD show(const struct request *request, BOOL visible) {
  HWND window = window_of(request, L"window");
  if (!IsWindow(window)) return ERROR_INVALID_WINDOW_HANDLE;
  ShowWindowAsync(window, visible ? SW_SHOWNA : SW_HIDE);
  return 0;
}

/** Keeps a dialog above its parent. */
static DWORD owner(const struct request *request) {
  SetLastError(0);
  SetWindowLongPtrW(window_of(request, L"window"), GWLP_HWNDPARENT, (LONG_PTR)window_of(request, L"parent"));
  return GetLastError();
}

// ---- Opening and printing. They may take long, so each runs beside the rest.

static DWORD open_it(const struct request *request) {
  BOOL folder = number(request, L"folder") != 0;
  SHELLEXECUTEINFOW what = {
      .cbSize = sizeof what,
      .fMask = SEE_MASK_FLAG_NO_UI | SEE_MASK_NOASYNC,
      .lpVerb = folder ? L"explore" : L"open",
      .lpFile = text(request, L"what"),
      .nShow = SW_SHOWNORMAL,
  };
  // Windows would also start a program of that name.
  if (folder) {
    DWORD kind = GetFileAttributesW(what.lpFile);
    if (kind == INVALID_FILE_ATTRIBUTES) return failure();
    if (!(kind & FILE_ATTRIBUTE_DIRECTORY)) return ERROR_DIRECTORY;
  }
  return ShellExecuteExW(&what) ? 0 : failure();
}

/** The printers of this user, the usual one first. */
static DWORD printers(struct request *request) {
  const DWORD kinds = PRINTER_ENUM_LOCAL | PRINTER_ENUM_CONNECTIONS;
  DWORD size = 0;
  while (!EnumPrintersW(kinds, NULL, 4, (BYTE *)request->printers, size, &size, &request->count)) {
    DWORD error = failure();
    free(request->printers);
    request->printers = error == ERROR_INSUFFICIENT_BUFFER ? malloc(size) : NULL;
    if (!request->printers) return error;
  }
  wchar_t usual[512];
  DWORD length = ARRAYSIZE(usual);
  if (!GetDefaultPrinterW(usual, &length)) return 0;
  for (DWORD i = 1; i < request->count; i++) {
    PRINTER_INFO_4W printer = request->printers[i];
    if (wcscmp(printer.pPrinterName, usual)) continue;
    request->printers[i] = request->printers[0];
    request->printers[0] = printer;
  }
  return 0;
}

/** Makes a picture of the text of its bytes. */
static GpBitmap *read_picture(const wchar_t *base64) {
  GpBitmap *picture = NULL;
  DWORD size = 0;
  if (!CryptStringToBinaryW(base64, 0, CRYPT_STRING_BASE64, NULL, &size, NULL, NULL)) return NULL;
  BYTE *bytes = malloc(size);
  if (bytes && CryptStringToBinaryW(base64, 0, CRYPT_STRING_BASE64, bytes, &size, NULL, NULL)) {
    IStream *stream = SHCreateMemStream(bytes, size);
    if (stream) {
      GdipCreateBitmapFromStream(stream, &picture);
      IStream_Release(stream);
    }
  }
  free(bytes);
  return picture;
}

/** Fills the sheet from edge to edge, as far as the page's form allows. */
static DWORD print_page(HDC printer, const wchar_t *page) {
  GpBitmap *picture = read_picture(page);
  if (!picture) return ERROR_INVALID_DATA;
  DWORD error = StartPage(printer) > 0 ? 0 : failure();
  GpGraphics *sheet = NULL;
  UINT width = 1, height = 1;
  GdipGetImageWidth((GpImage *)picture, &width);
  GdipGetImageHeight((GpImage *)picture, &height);
  const double across = GetDeviceCaps(printer, PHYSICALWIDTH), down = GetDeviceCaps(printer, PHYSICALHEIGHT);
  const double scale = across / width < down / height ? across / width : down / height;
  const int x = (int)((across - width * scale) / 2) - GetDeviceCaps(printer, PHYSICALOFFSETX);
  const int y = (int)((down - height * scale) / 2) - GetDeviceCaps(printer, PHYSICALOFFSETY);
  if (!error && (GdipCreateFromHDC(printer, &sheet) || GdipSetPageUnit(sheet, UnitPixel) ||
                 GdipDrawImageRectI(sheet, (GpImage *)picture, x, y, (int)(width * scale), (int)(height * scale))))
    error = ERROR_INVALID_DATA;
  if (sheet) GdipDeleteGraphics(sheet);
  GdipDisposeImage((GpImage *)picture);
  if (!error && EndPage(printer) <= 0) error = failure();
  return error;
}

/** The end of the program waits for it. */
static CRITICAL_SECTION printing;

/** All pages or none. */
static DWORD print(const struct request *request) {
  const struct member *pages = find_member(request, L"pages");
  DOCINFOW job = {.cbSize = sizeof job, .lpszDocName = text(request, L"title")};
  HDC printer = CreateDCW(L"WINSPOOL", text(request, L"printer"), NULL, NULL);
  if (!printer) return failure();
  EnterCriticalSection(&printing);
  DWORD error = StartDocW(printer, &job) > 0 ? 0 : failure();
  if (!error) {
    const wchar_t *page = pages->texts;
    for (int i = 0; !error && i < pages->count; i++, page += wcslen(page) + 1) error = print_page(printer, page);
    if (!error && EndDoc(printer) <= 0) error = failure();
    if (error) AbortDoc(printer);
  }
  LeaveCriticalSection(&printing);
  DeleteDC(printer);
  return error;
}

// ---- Requests

static BOOL is(const struct request *request, const wchar_t *name) { return !wcscmp(text(request, L"do"), name); }

static void answer(struct request *request, DWORD error) {
  EnterCriticalSection(&telling);
  printf("{\"id\":%lld,\"ok\":%s", number(request, L"id"), error ? "false" : "true");
  if (error) printf(",\"error\":%lu", error);
  if (request->window) printf(",\"window\":%lld", (long long)(INT_PTR)request->window);
  if (is(request, L"printers")) {
    printf(",\"printers\":[");
    for (DWORD i = 0; i < request->count; i++) {
      if (i) putchar(',');
      tell_text(request->printers[i].pPrinterName);
    }
    putchar(']');
  }
  puts("}");
  fflush(stdout);
  LeaveCriticalSection(&telling);
  free(request->printers);
  free(request);
}

static DWORD WINAPI slow_work(void *given) {
  struct request *request = given;
  CoInitializeEx(NULL, COINIT_APARTMENTTHREADED | COINIT_DISABLE_OLE1DDE);
  answer(request, is(request, L"print") ? print(request) : is(request, L"printers") ? printers(request) : open_it(request));
  CoUninitialize();
  return 0;
}

static void serve(struct request *request) {
  if (is(request, L"open") || is(request, L"printers") || is(request, L"print")) {
    HANDLE thread = CreateThread(NULL, 0, slow_work, request, 0, NULL);
    if (thread) CloseHandle(thread);
    else answer(request, failure());
  } else if (is(request, L"tray")) answer(request, tray(request));
  else if (is(request, L"untray")) answer(request, untray());
  else if (is(request, L"notice")) answer(request, notice(request));
  else if (is(request, L"login")) answer(request, login(request));
  else if (is(request, L"find")) answer(request, find(request));
  else if (is(request, L"identity")) answer(request, identity(request));
  else if (is(request, L"show")) answer(request, show(request, TRUE));
  else if (is(request, L"hide")) answer(request, show(request, FALSE));
  else if (is(request, L"owner")) answer(request, owner(request));
  else answer(request, ERROR_INVALID_FUNCTION);
}

/** Hands a line to the window, to which all else belongs. One that can't be read has nobody who waits for an answer. */
static void take(const char *line, int length) {
  int letters = MultiByteToWideChar(CP_UTF8, 0, line, length, NULL, 0);
  struct request *request = calloc(1, sizeof *request + (letters + 1) * sizeof(wchar_t));
  if (!request) return;
  MultiByteToWideChar(CP_UTF8, 0, line, length, request->line, letters);
  if (!read_members(request) || !number(request, L"id")) {
    free(request);
    return;
  }
  while (!PostMessageW(own_window, REQUEST, 0, (LPARAM)request)) Sleep(10);
}

static DWORD WINAPI read_input(void *unused) {
  (void)unused;
  char *line = NULL;
  int length = 0, room = 0;
  BOOL skipping = FALSE;
  for (int byte; (byte = getchar()) != EOF;) {
    if (byte == '\n') {
      if (length && !skipping) take(line, length);
      free(line);
      line = NULL;
      length = room = 0;
      skipping = FALSE;
      continue;
    }
    if (skipping) continue;
    if (length == room) {
      char *larger = room < LONGEST ? realloc(line, room ? room * 2 : 4096) : NULL;
      if (!larger) {
        skipping = TRUE;
        continue;
      }
      line = larger;
      room = room ? room * 2 : 4096;
    }
    line[length++] = (char)byte;
  }
  PostMessageW(own_window, WM_CLOSE, 0, 0);
  // A printer that never answers must not keep this program alive.
  Sleep(10000);
  ExitProcess(1);
}

static LRESULT CALLBACK on_message(HWND window, UINT message, WPARAM first, LPARAM second) {
  static UINT task_bar_is_new;
  if (!task_bar_is_new) task_bar_is_new = RegisterWindowMessageW(L"TaskbarCreated");
  if (message == task_bar_is_new) {
    for_notice = FALSE;
    place_icon();
  }
  switch (message) {
  case REQUEST: serve((struct request *)second); return 0;
  case ICON: on_icon(first, LOWORD(second)); return 0;
  case WM_TIMER:
    if (first == NOTICE) notice_over();
    else place_icon();
    return 0;
  case WM_DESTROY: PostQuitMessage(0); return 0;
  }
  return DefWindowProcW(window, message, first, second);
}

int WINAPI wWinMain(HINSTANCE program, HINSTANCE unused, wchar_t *line, int how) {
  (void)unused, (void)line, (void)how;
  _setmode(_fileno(stdin), _O_BINARY);
  _setmode(_fileno(stdout), _O_BINARY);
  InitializeCriticalSection(&telling);
  InitializeCriticalSection(&printing);
  SetProcessDpiAwarenessContext(DPI_AWARENESS_CONTEXT_PER_MONITOR_AWARE_V2);
  CoInitializeEx(NULL, COINIT_APARTMENTTHREADED | COINIT_DISABLE_OLE1DDE);
  ULONG_PTR pictures;
  GdiplusStartup(&pictures, &(GdiplusStartupInput){.GdiplusVersion = 1}, NULL);

  // An ordinary window that is never shown: others don't hear when the task bar has started anew.
  WNDCLASSW kind = {.lpfnWndProc = on_message, .hInstance = program, .lpszClassName = L"ZRN Pane desktop"};
  RegisterClassW(&kind);
  own_window = icon.hWnd = CreateWindowExW(0, kind.lpszClassName, L"ZRN Pane", 0, 0, 0, 0, 0, NULL, NULL, program, NULL);
  if (!own_window || !CreateThread(NULL, 0, read_input, NULL, 0, NULL)) return 1;
  tell_event("ready", 0);

  MSG message;
  while (GetMessageW(&message, NULL, 0, 0) > 0) {
    TranslateMessage(&message);
    DispatchMessageW(&message);
  }
  Shell_NotifyIconW(NIM_DELETE, &icon);
  EnterCriticalSection(&printing);
  // Returning would wait for the thread that reads.
  ExitProcess(0);
}
