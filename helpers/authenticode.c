// Whether a program file carries a whole signature made with one certain certificate:
//   VerifyAuthenticode FILE CERTIFICATE-SHA256 FILE-SHA256 IMAGE-SHA256
//
// Only the signature is judged, offline. Whom Windows trusts isn't asked, and no certificate is ever added to what it trusts.
// 1 the file is the one that was asked about, and nobody writes to it meanwhile
// 2 the signature was made with the certificate, over attributes that name the kind and the digest of the signed content
// 3 the signed content has that digest, and names the image: the file without its signature, whose digest the caller has found out
// 4 the certificate is one for programs, and in force
#include <windows.h>
#include <bcrypt.h>
#include <stdbool.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <wchar.h>

enum { DIGEST = 32, SMALLEST = 256, LARGEST = 500 << 20, LARGEST_SIGNATURE = 8 << 20, CHUNK = 1 << 20 };
/** What the caller is told: all is well; it isn't; it would be, but for the time in which the certificate was in force. */
enum { SOUND, FAILED, EXPIRED };

#define INDIRECT_DATA "1.3.6.1.4.1.311.2.1.4"
#define SHA256 "2.16.840.1.101.3.4.2.1"
#define CONTENT_TYPE "1.2.840.113549.1.9.3"
#define MESSAGE_DIGEST "1.2.840.113549.1.9.4"

static const BYTE indirect_data[] = {0x2B, 0x06, 0x01, 0x04, 0x01, 0x82, 0x37, 0x02, 0x01, 0x04};
static const BYTE sha256[] = {0x60, 0x86, 0x48, 0x01, 0x65, 0x03, 0x04, 0x02, 0x01};

// ---- Digests

/** Reads 64 lower-case digits. */
static bool read_digest(const wchar_t *text, BYTE digest[DIGEST]) {
  if (wcslen(text) != 2 * DIGEST) return false;
  for (int i = 0; i < 2 * DIGEST; i++) {
    wchar_t sign = text[i];
    int value = sign >= L'0' && sign <= L'9' ? sign - L'0' : sign >= L'a' && sign <= L'f' ? sign - L'a' + 10 : -1;
    if (value < 0) return false;
    digest[i / 2] = (BYTE)(i % 2 ? digest[i / 2] << 4 | value : value);
  }
  return true;
}

/** The digest of bytes, or of a whole file of that length. */
static bool hash(const BYTE *bytes, HANDLE file, LONGLONG length, BYTE digest[DIGEST]) {
  BCRYPT_ALG_HANDLE kind = NULL;
  BCRYPT_HASH_HANDLE sum = NULL;
  BYTE *chunk = bytes ? NULL : malloc(CHUNK);
  bool good = (bytes || chunk) && BCryptOpenAlgorithmProvider(&kind, BCRYPT_SHA256_ALGORITHM, NULL, 0) == 0 &&
              BCryptCreateHash(kind, &sum, NULL, 0, NULL, 0, 0) == 0;
  while (good && length > 0) {
    DWORD size = length > CHUNK ? CHUNK : (DWORD)length;
    DWORD got = size;
    if (!bytes) good = ReadFile(file, chunk, size, &got, NULL) && got > 0;
    good = good && BCryptHashData(sum, bytes ? (BYTE *)bytes : chunk, got, 0) == 0;
    if (bytes) bytes += got;
    length -= got;
  }
  good = good && BCryptFinishHash(sum, digest, DIGEST, 0) == 0;
  if (sum) BCryptDestroyHash(sum);
  if (kind) BCryptCloseAlgorithmProvider(kind, 0);
  free(chunk);
  return good;
}

static bool has_digest(const BYTE *bytes, DWORD length, const BYTE expected[DIGEST]) {
  BYTE digest[DIGEST];
  return hash(bytes, NULL, length, digest) && memcmp(digest, expected, DIGEST) == 0;
}

// ---- The file

static bool read_at(HANDLE file, LONGLONG place, void *bytes, DWORD length) {
  LARGE_INTEGER to = {.QuadPart = place};
  DWORD got;
  return SetFilePointerEx(file, to, NULL, FILE_BEGIN) && ReadFile(file, bytes, length, &got, NULL) && got == length;
}

/** The signature out of the file's certificate table. */
static BYTE *read_signature(HANDLE file, LONGLONG size, DWORD *length) {
  DWORD head, table;
  WORD magic;
  if (!read_at(file, 60, &head, 4) || head < 64 || head > size - SMALLEST) return NULL;
  if (!read_at(file, head + 24LL, &magic, 2) || (magic != 0x20B && magic != 0x10B)) return NULL;
  if (!read_at(file, head + 24LL + (magic == 0x20B ? 112 : 96) + 32, &table, 4)) return NULL;
  if (table < SMALLEST || table > size - 8) return NULL;
  if (!read_at(file, table, length, 4) || *length < 16 || *length > LARGEST_SIGNATURE || *length > size - table) return NULL;
  *length -= 8;
  BYTE *signature = malloc(*length);
  if (signature && read_at(file, table + 8LL, signature, *length)) return signature;
  free(signature);
  return NULL;
}

// ---- The signature

/** Part of a message: bytes, of which some are still to be read. */
struct part {
  const BYTE *at, *end;
};

enum { ANY = 0, OCTETS = 0x04, IDENTIFIER = 0x06, SEQUENCE = 0x30 };

/** Takes the next element out of `from`; answers what is in it. */
static bool take(struct part *from, BYTE kind, struct part *inside) {
  if (from->end - from->at < 2 || (kind != ANY && *from->at != kind)) return false;
  const BYTE *at = from->at + 1;
  size_t length = *at++;
  if (length >= 0x80) {
    size_t bytes = length & 0x7F;
    if (bytes < 1 || bytes > 4 || (size_t)(from->end - at) < bytes) return false;
    for (length = 0; bytes > 0; bytes--) length = length << 8 | *at++;
  }
  if ((size_t)(from->end - at) < length) return false;
  *inside = (struct part){at, at + length};
  from->at = at + length;
  return true;
}

static bool is(struct part part, const BYTE *bytes, size_t length) {
  return (size_t)(part.end - part.at) == length && memcmp(part.at, bytes, length) == 0;
}

/** Whether the signed content names this image, and nothing comes after. */
static bool names_image(struct part content, const BYTE image[DIGEST]) {
  struct part skipped, info, algorithm, name, digest;
  return take(&content, ANY, &skipped) && take(&content, SEQUENCE, &info) && content.at == content.end && take(&info, SEQUENCE, &algorithm) &&
         take(&algorithm, IDENTIFIER, &name) && is(name, sha256, sizeof sha256) && take(&info, OCTETS, &digest) && info.at == info.end &&
         is(digest, image, DIGEST);
}

static void *message_part(HCRYPTMSG message, DWORD kind, DWORD *length) {
  if (!CryptMsgGetParam(message, kind, 0, NULL, length) || *length == 0) return NULL;
  void *part = malloc(*length);
  if (part && CryptMsgGetParam(message, kind, 0, part, length)) return part;
  free(part);
  return NULL;
}

static bool has_number(HCRYPTMSG message, DWORD kind, DWORD expected) {
  DWORD value, length = sizeof value;
  return CryptMsgGetParam(message, kind, 0, &value, &length) && value == expected;
}

/** The only value of a signed attribute that is there once. */
static bool attribute(const CRYPT_ATTRIBUTES *all, const char *name, BYTE kind, struct part *value) {
  int found = 0;
  for (DWORD i = 0; i < all->cAttr; i++) {
    const CRYPT_ATTRIBUTE *one = &all->rgAttr[i];
    if (strcmp(one->pszObjId, name) != 0) continue;
    if (found++ || one->cValue != 1) return false;
    struct part whole = {one->rgValue[0].pbData, one->rgValue[0].pbData + one->rgValue[0].cbData};
    if (!take(&whole, kind, value) || whole.at != whole.end) return false;
  }
  return found == 1;
}

/** Windows' own check looks at the signature alone: content that was put in its place afterwards would pass it. */
static bool is_signed_content(const CMSG_SIGNER_INFO *signer, struct part content) {
  struct part kind, digest;
  return attribute(&signer->AuthAttrs, CONTENT_TYPE, IDENTIFIER, &kind) && is(kind, indirect_data, sizeof indirect_data) &&
         attribute(&signer->AuthAttrs, MESSAGE_DIGEST, OCTETS, &digest) && digest.end - digest.at == DIGEST &&
         has_digest(content.at, (DWORD)(content.end - content.at), digest.at);
}

static bool is_for_programs(const CERT_INFO *certificate) {
  const CERT_EXTENSION *extension = CertFindExtension(szOID_ENHANCED_KEY_USAGE, certificate->cExtension, certificate->rgExtension);
  if (!extension) return false;
  CERT_ENHKEY_USAGE *usage = NULL;
  DWORD length;
  bool found = false;
  if (!CryptDecodeObjectEx(X509_ASN_ENCODING, X509_ENHANCED_KEY_USAGE, extension->Value.pbData, extension->Value.cbData,
                           CRYPT_DECODE_ALLOC_FLAG, NULL, &usage, &length))
    return false;
  for (DWORD i = 0; i < usage->cUsageIdentifier; i++) found |= strcmp(usage->rgpszUsageIdentifier[i], szOID_PKIX_KP_CODE_SIGNING) == 0;
  LocalFree(usage);
  return found;
}

static int judge_signer(HCRYPTMSG message, const CMSG_SIGNER_INFO *signer, struct part content, const BYTE certificate[DIGEST]) {
  int verdict = FAILED;
  HCERTSTORE store = CertOpenStore(CERT_STORE_PROV_MSG, X509_ASN_ENCODING | PKCS_7_ASN_ENCODING, 0, 0, message);
  CERT_INFO named = {.Issuer = signer->Issuer, .SerialNumber = signer->SerialNumber};
  PCCERT_CONTEXT own =
    store ? CertFindCertificateInStore(store, X509_ASN_ENCODING | PKCS_7_ASN_ENCODING, 0, CERT_FIND_SUBJECT_CERT, &named, NULL) : NULL;
  if (own && has_digest(own->pbCertEncoded, own->cbCertEncoded, certificate) && strcmp(signer->HashAlgorithm.pszObjId, SHA256) == 0 &&
      CryptMsgControl(message, 0, CMSG_CTRL_VERIFY_SIGNATURE, own->pCertInfo) && is_signed_content(signer, content) &&
      is_for_programs(own->pCertInfo)) {
    FILETIME now;
    GetSystemTimeAsFileTime(&now);
    bool in_force = CompareFileTime(&now, &own->pCertInfo->NotBefore) >= 0 && CompareFileTime(&now, &own->pCertInfo->NotAfter) < 0;
    verdict = in_force ? SOUND : EXPIRED;
  }
  if (own) CertFreeCertificateContext(own);
  if (store) CertCloseStore(store, 0);
  return verdict;
}

static int judge(const BYTE *signature, DWORD length, const BYTE certificate[DIGEST], const BYTE image[DIGEST]) {
  int verdict = FAILED;
  DWORD size;
  char *kind = NULL;
  BYTE *signed_content = NULL;
  CMSG_SIGNER_INFO *signer = NULL;
  HCRYPTMSG message = CryptMsgOpenToDecode(X509_ASN_ENCODING | PKCS_7_ASN_ENCODING, 0, 0, 0, NULL, NULL);
  if (message && CryptMsgUpdate(message, signature, length, TRUE) && has_number(message, CMSG_TYPE_PARAM, CMSG_SIGNED) &&
      has_number(message, CMSG_SIGNER_COUNT_PARAM, 1) && (kind = message_part(message, CMSG_INNER_CONTENT_TYPE_PARAM, &size)) &&
      strcmp(kind, INDIRECT_DATA) == 0 && (signer = message_part(message, CMSG_SIGNER_INFO_PARAM, &size)) &&
      (signed_content = message_part(message, CMSG_CONTENT_PARAM, &size))) {
    struct part whole = {signed_content, signed_content + size}, content;
    if (take(&whole, SEQUENCE, &content) && whole.at == whole.end && names_image(content, image))
      verdict = judge_signer(message, signer, content, certificate);
  }
  free(signed_content);
  free(signer);
  free(kind);
  if (message) CryptMsgClose(message);
  return verdict;
}

static bool is_rooted(const wchar_t *path) {
  return (iswalpha(path[0]) && path[1] == L':' && (path[2] == L'\\' || path[2] == L'/')) || (path[0] == L'\\' && path[1] == L'\\');
}

static int verify(int count, wchar_t **words) {
  BYTE certificate[DIGEST], whole[DIGEST], image[DIGEST], found[DIGEST];
  if (count != 5 || !is_rooted(words[1]) || !read_digest(words[2], certificate) || !read_digest(words[3], whole) ||
      !read_digest(words[4], image))
    return FAILED;
  // Others may read it meanwhile, and do nothing else.
  HANDLE file = CreateFileW(words[1], GENERIC_READ, FILE_SHARE_READ, NULL, OPEN_EXISTING, FILE_FLAG_OPEN_REPARSE_POINT, NULL);
  if (file == INVALID_HANDLE_VALUE) return FAILED;
  int verdict = FAILED;
  BY_HANDLE_FILE_INFORMATION about;
  LARGE_INTEGER size;
  if (GetFileInformationByHandle(file, &about) && !(about.dwFileAttributes & (FILE_ATTRIBUTE_REPARSE_POINT | FILE_ATTRIBUTE_DIRECTORY)) &&
      GetFileSizeEx(file, &size) && size.QuadPart >= SMALLEST && size.QuadPart <= LARGEST && hash(NULL, file, size.QuadPart, found) &&
      memcmp(found, whole, DIGEST) == 0) {
    DWORD length;
    BYTE *signature = read_signature(file, size.QuadPart, &length);
    if (signature) verdict = judge(signature, length, certificate, image);
    free(signature);
  }
  CloseHandle(file);
  return verdict;
}

int wmain(int count, wchar_t **words) {
  int verdict = verify(count, words);
  if (verdict == SOUND)
    printf("{\"cryptographicSignatureValid\":true,\"certificateSHA256\":\"%ls\",\"windowsPublisherTrust\":\"NOT_ASSERTED\"}\n", words[2]);
  else
    fputs(verdict == EXPIRED ? "AUTHENTICODE_CERTIFICATE_EXPIRED" : "AUTHENTICODE_VERIFICATION_FAILED", stderr);
  return verdict;
}
