; Installs ZRN Pane for the user who starts it, without an administrator's rights, and removes it again.
; 1 At any moment a whole version works: the new one lies beside the old one before it replaces ZRNPane.exe, in one step. Only the same
;   version once more takes its own place, part by part.
; 2 Only what Setup has put there is ever deleted, by the list that each version brings. A business, a backup or an export may lie in
;   the program's folder as anywhere else.
; 3 Records are never changed. Before an update the new version keeps a copy of them; where it can't, the update goes on without.
; 4 While Setup runs, this name exists, and the program deletes no business; while it does, Setup doesn't run.
; 5 A newer version stays, since an older one can't read all that it has saved. Only the program itself goes back: it starts Setup from a
;   folder of its own.
!define BUSY 'Local\ZRNPaneInstaller105'

Target amd64-unicode
!ifdef QUICK
  SetCompress off
!else
  SetCompressor /SOLID lzma
  SetCompressorDictSize 64
!endif
!ifdef SIGN
  !uninstfinalize '${SIGN}'
  !finalize '${SIGN}'
!endif
ManifestDPIAware true
RequestExecutionLevel user
!include LogicLib.nsh
!include FileFunc.nsh
!include WordFunc.nsh
!include Win\COM.nsh
!include Win\Propkey.nsh

Name "ZRN Pane"
OutFile "${OUT}"
Icon "${ICON}"
UninstallIcon "${ICON}"
InstallDir "$LOCALAPPDATA\Programs\ZRN Pane"
!define UNINSTALL 'Software\Microsoft\Windows\CurrentVersion\Uninstall\ZRNPane'
InstallDirRegKey HKCU "${UNINSTALL}" "InstallLocation"
; What the program calls its window: app/main/window/main-window.ts
!define TASKBAR 'uk.zrnpane.desktop'
!define PROGRAM '$INSTDIR\ZRNPane.exe'
!define NEW '$INSTDIR.new'
!define VERSIONS '$INSTDIR\resources'

VIProductVersion "${VERSION}.0"
VIFileVersion "${VERSION}.0"
VIAddVersionKey /LANG=0 ProductName "ZRN Pane"
VIAddVersionKey /LANG=0 FileDescription "ZRN Pane Setup"
VIAddVersionKey /LANG=0 CompanyName "ZRN Pane"
VIAddVersionKey /LANG=0 LegalCopyright "${NOTICE}"
VIAddVersionKey /LANG=0 FileVersion "${VERSION}"
VIAddVersionKey /LANG=0 ProductVersion "${VERSION}"

; There is nothing to choose, so there is nothing to click through.
Page instfiles
UninstPage uninstConfirm
UninstPage instfiles
AllowSkipFiles off
AutoCloseWindow true
ShowInstDetails nevershow
ShowUninstDetails nevershow
BrandingText " "
XPStyle on

!macro Language NAME ID
  LoadLanguageFile "${NSISDIR}\Contrib\Language files\${NAME}.nlf"
!macroend
!insertmacro Language English 1033
!insertmacro Language German 1031
!insertmacro Language Polish 1045
!insertmacro Language Russian 1049
!insertmacro Language Ukrainian 1058
!insertmacro Language Welsh 1106

LangString Busy 1033 "ZRN Pane is being installed or removed, or is deleting a business. Wait until that has finished, then start again."
LangString Busy 1031 "ZRN Pane wird gerade installiert oder entfernt, oder es löscht ein Unternehmen. Warten Sie, bis das beendet ist, und starten Sie dann erneut."
LangString Busy 1045 "Trwa instalowanie lub usuwanie ZRN Pane albo usuwanie firmy. Poczekaj na zakończenie i uruchom ponownie."
LangString Busy 1049 "ZRN Pane сейчас устанавливается, удаляется с компьютера или удаляет бизнес. Дождитесь окончания и запустите снова."
LangString Busy 1058 "ZRN Pane зараз встановлюється, видаляється з комп'ютера або видаляє бізнес. Дочекайтеся завершення та запустіть знову."
LangString Busy 1106 "Mae ZRN Pane yn cael ei osod neu ei dynnu, neu mae'n dileu busnes. Arhoswch nes bydd hynny wedi gorffen, yna dechreuwch eto."

LangString Newer 1033 "A newer version of ZRN Pane is installed on this computer. It stays as it is."
LangString Newer 1031 "Auf diesem Computer ist eine neuere Version von ZRN Pane installiert. Sie bleibt, wie sie ist."
LangString Newer 1045 "Na tym komputerze jest zainstalowana nowsza wersja ZRN Pane. Pozostanie bez zmian."
LangString Newer 1049 "На этом компьютере установлена более новая версия ZRN Pane. Она останется без изменений."
LangString Newer 1058 "На цьому комп'ютері встановлено новішу версію ZRN Pane. Вона залишиться без змін."
LangString Newer 1106 "Mae fersiwn fwy diweddar o ZRN Pane wedi'i gosod ar y cyfrifiadur hwn. Bydd yn aros fel y mae."

LangString Open 1033 "ZRN Pane is still open. Save your work, close it with Exit, then choose Retry."
LangString Open 1031 "ZRN Pane ist noch geöffnet. Speichern Sie Ihre Arbeit, schließen Sie das Programm mit „Beenden“ und wählen Sie dann „Wiederholen“."
LangString Open 1045 "ZRN Pane jest nadal otwarty. Zapisz pracę, zamknij program przyciskiem „Zakończ” i wybierz „Ponów próbę”."
LangString Open 1049 "Программа ZRN Pane ещё открыта. Сохраните работу, закройте программу кнопкой «Выход» и нажмите «Повторить»."
LangString Open 1058 "Програма ZRN Pane ще відкрита. Збережіть роботу, закрийте програму кнопкою «Вихід» і натисніть «Повторити»."
LangString Open 1106 "Mae ZRN Pane yn dal ar agor. Cadwch eich gwaith, caewch y rhaglen gyda Gadael, yna dewiswch Ailgeisio."

LangString Installing 1033 "Installing ZRN Pane"
LangString Installing 1031 "ZRN Pane wird installiert"
LangString Installing 1045 "Instalowanie ZRN Pane"
LangString Installing 1049 "Устанавливается ZRN Pane"
LangString Installing 1058 "Встановлюється ZRN Pane"
LangString Installing 1106 "Yn gosod ZRN Pane"

LangString Keeping 1033 "Keeping a copy of the installed version and your records"
LangString Keeping 1031 "Kopie der installierten Version und Ihrer Daten wird aufbewahrt"
LangString Keeping 1045 "Zachowywanie kopii zainstalowanej wersji i danych"
LangString Keeping 1049 "Сохраняется копия установленной версии и ваших данных"
LangString Keeping 1058 "Зберігається копія встановленої версії та ваших даних"
LangString Keeping 1106 "Yn cadw copi o'r fersiwn sydd wedi'i gosod ac o'ch cofnodion"

LangString Removes 1033 "ZRN Pane will be removed from this computer. Your business records, backups and exports stay where they are."
LangString Removes 1031 "ZRN Pane wird von diesem Computer entfernt. Ihre Geschäftsdaten, Sicherungen und Exporte bleiben, wo sie sind."
LangString Removes 1045 "ZRN Pane zostanie usunięty z tego komputera. Dane firmy, kopie zapasowe i eksporty pozostaną na swoich miejscach."
LangString Removes 1049 "ZRN Pane будет удалён с этого компьютера. Ваши записи, резервные копии и экспортированные файлы останутся на своих местах."
LangString Removes 1058 "ZRN Pane буде видалено з цього комп'ютера. Ваші записи, резервні копії та експортовані файли залишаться на своїх місцях."
LangString Removes 1106 "Bydd ZRN Pane yn cael ei dynnu o'r cyfrifiadur hwn. Bydd cofnodion, copïau wrth gefn ac allforion eich busnes yn aros lle maen nhw."
UninstallText "$(Removes)"

Var Busy    ; keeps the name in being
Var From
Var To

; What both do, Setup and the program that removes.
!macro Shared un init
  Function ${init}
    System::Call 'kernel32::CreateMutexW(p 0, i 0, w "${BUSY}") p .s ?e'
    Pop $0
    Pop $Busy
    ${If} $0 = 183
      MessageBox MB_OK|MB_ICONINFORMATION "$(Busy)" /SD IDOK
      SetErrorLevel 10
      Quit
    ${EndIf}
  FunctionEnd

  ; Waits until the program $2 has ended; answers in $0 whether to go on. Nobody can write to a program that runs.
  Function ${un}WaitForEnd
    StrCpy $1 0
    ${Do}
      ${IfNot} ${FileExists} "$2"
        StrCpy $0 1
        ${Break}
      ${EndIf}
      ClearErrors
      FileOpen $0 "$2" a
      ${IfNot} ${Errors}
        FileClose $0
        StrCpy $0 1
        ${Break}
      ${EndIf}
      Sleep 250
      IntOp $1 $1 + 1
      ${If} $1 > 80
        StrCpy $0 0
        MessageBox MB_RETRYCANCEL|MB_ICONEXCLAMATION "$(Open)" /SD IDCANCEL IDRETRY +2
        ${Break}
        StrCpy $1 0
      ${EndIf}
    ${Loop}
  FunctionEnd

  ; Deletes the version in the folder $2, as far as nobody has its files open. The list goes last: with it, the next time ends it.
  Function ${un}RemoveVersion
    ClearErrors
    FileOpen $3 "$2\files.txt" r
    ${IfNot} ${Errors}
      StrCpy $6 0
      ${Do}
        FileRead $3 $4
        ${If} ${Errors}
          ${Break}
        ${EndIf}
        StrCpy $4 $4 -2
        StrCpy $5 $4 1 -1
        ${If} $5 == "\"
          RMDir "$2\$4"
        ${Else}
          Delete "$2\$4"
          ${If} ${Errors}
            StrCpy $6 1
          ${EndIf}
        ${EndIf}
        ClearErrors
      ${Loop}
      FileClose $3
      ${If} $6 = 0
        Delete "$2\files.txt"
      ${EndIf}
    ${EndIf}
    RMDir "$2"
  FunctionEnd

  ; All versions except $9.
  Function ${un}RemoveVersions
    FindFirst $7 $8 "${VERSIONS}\*"
    ${DoWhile} $8 != ""
      ${If} $8 != "."
      ${AndIf} $8 != ".."
      ${AndIf} $8 != $9
        StrCpy $2 "${VERSIONS}\$8"
        Call ${un}RemoveVersion
      ${EndIf}
      FindNext $7 $8
    ${Loop}
    FindClose $7
  FunctionEnd
!macroend
!insertmacro Shared "" "Begin"
!insertmacro Shared "un." "un.onInit"

Function .onInit
  Call Begin
  ReadRegStr $0 HKCU "${UNINSTALL}" "DisplayVersion"
  ${VersionCompare} "$0" "${VERSION}" $1
  ${GetFileName} "$EXEDIR" $2
  StrCpy $2 $2 8
  ${If} $1 = 1
  ${AndIf} ${FileExists} "${PROGRAM}"
  ${AndIf} $2 != "staging-"
    MessageBox MB_OK|MB_ICONINFORMATION "$(Newer)" /SD IDOK
    SetErrorLevel 12
    Quit
  ${EndIf}
FunctionEnd

; Gives $From the name $To, which another file may have until then. Virus scanners hold new files for a moment.
Function Place
  StrCpy $1 0
  ${Do}
    System::Call 'kernel32::MoveFileExW(w "$From", w "$To", i 9) i .r0'
    ${If} $0 <> 0
      ${Break}
    ${EndIf}
    Sleep 250
    IntOp $1 $1 + 1
    ${If} $1 > 80
      MessageBox MB_RETRYCANCEL|MB_ICONEXCLAMATION "$(Open)" /SD IDCANCEL IDRETRY +2
      Call GiveUp
      StrCpy $1 0
    ${EndIf}
  ${Loop}
FunctionEnd

; Answers in $8 what is still to be placed of the new version, one after another.
Function FindPart
  FindFirst $7 $8 "${NEW}\resources\${VERSION}\*"
  ${Do}
    ${If} $8 != "."
    ${AndIf} $8 != ".."
      ${Break}
    ${EndIf}
    FindNext $7 $8
  ${Loop}
  FindClose $7
FunctionEnd

; Makes the shortcut $To. With the name that the program's window has, both are one icon in the task bar.
Function MakeShortcut
  !insertmacro ComHlpr_CreateInProcInstance ${CLSID_ShellLink} ${IID_IShellLink} r0 ""
  ${If} $0 P= 0
    Return
  ${EndIf}
  ${IShellLink::SetPath} $0 '("${PROGRAM}")'
  ${IShellLink::SetWorkingDirectory} $0 '("$INSTDIR")'
  ${IUnknown::QueryInterface} $0 '("${IID_IPropertyStore}",.r1)'
  ${If} $1 P<> 0
    System::Call '*${SYSSTRUCT_PROPERTYKEY}(${PKEY_AppUserModel_ID})p.r2'
    System::Call '*(&w${NSIS_MAX_STRLEN} "${TASKBAR}")p.r4'
    System::Call '*${SYSSTRUCT_PROPVARIANT}(${VT_LPWSTR},,r4)p.r3'
    ${IPropertyStore::SetValue} $1 '($2,$3)'
    ${IPropertyStore::Commit} $1 ""
    System::Free $2
    System::Free $3
    System::Free $4
    ${IUnknown::Release} $1 ""
  ${EndIf}
  ${IUnknown::QueryInterface} $0 '("${IID_IPersistFile}",.r1)'
  ${If} $1 P<> 0
    ${IPersistFile::Save} $1 '("$To",1)'
    ${IUnknown::Release} $1 ""
  ${EndIf}
  ${IUnknown::Release} $0 ""
FunctionEnd

; The old version was never touched.
Function GiveUp
  RMDir /r "${NEW}"
  SetErrorLevel 11
  Quit
FunctionEnd

; Names of files tell nobody anything.
!macro Say TEXT
  SetDetailsPrint textonly
  DetailPrint "${TEXT}"
  SetDetailsPrint none
!macroend

Section
  !insertmacro Say "$(Installing)"
  ; This folder is Setup's alone. What an interrupted one has started there ends soon.
  StrCpy $2 "${NEW}\ZRNPane.exe"
  Call WaitForEnd
  ${If} $0 = 0
    SetErrorLevel 11
    Quit
  ${EndIf}
  RMDir /r "${NEW}"
  SetOutPath "${NEW}"
  File /r "${FOLDER}/*"
  WriteUninstaller "${NEW}\Uninstall.exe"
  ; A folder that somebody works in can't be moved.
  SetOutPath "$TEMP"

  StrCpy $2 "${PROGRAM}"
  Call WaitForEnd
  ${If} $0 = 0
    Call GiveUp
  ${EndIf}
  ${If} ${FileExists} "${PROGRAM}"
    StrCpy $R0 "update"
    !insertmacro Say "$(Keeping)"
    ; The time counts from what it said last.
    nsExec::Exec /TIMEOUT=60000 '"${NEW}\ZRNPane.exe" --keep-snapshot "$INSTDIR" "$APPDATA\fernlight-desktop" "$LOCALAPPDATA"'
    Pop $0
    !insertmacro Say "$(Installing)"
  ${EndIf}

  CreateDirectory "${VERSIONS}"
  StrCpy $R1 "${VERSIONS}\${VERSION}"
  ${If} ${FileExists} "$R1"
    ; The same version once more, or what somebody keeps in its folder, which stays.
    StrCpy $2 "$R1.old"
    Call RemoveVersion
    CreateDirectory "$R1.old"
    ${Do}
      Call FindPart
      ${If} $8 == ""
        ${Break}
      ${EndIf}
      ${If} ${FileExists} "$R1\$8"
        StrCpy $From "$R1\$8"
        StrCpy $To "$R1.old\$8"
        Call Place
      ${EndIf}
      StrCpy $From "${NEW}\resources\${VERSION}\$8"
      StrCpy $To "$R1\$8"
      Call Place
    ${Loop}
  ${Else}
    StrCpy $From "${NEW}\resources\${VERSION}"
    StrCpy $To $R1
    Call Place
  ${EndIf}
  StrCpy $From "${NEW}\ZRNPane.exe"
  StrCpy $To "${PROGRAM}"
  Call Place
  StrCpy $From "${NEW}\LICENSE.txt"
  StrCpy $To "$INSTDIR\LICENSE.txt"
  Call Place
  StrCpy $From "${NEW}\Uninstall.exe"
  StrCpy $To "$INSTDIR\Uninstall.exe"
  Call Place
  StrCpy $9 "${VERSION}"
  Call RemoveVersions
  RMDir /r "${NEW}"

  StrCpy $To "$SMPROGRAMS\ZRN Pane.lnk"
  Call MakeShortcut
  ; Whoever has removed it from the desktop doesn't want it back.
  ${If} $R0 != "update"
    StrCpy $To "$DESKTOP\ZRN Pane.lnk"
    Call MakeShortcut
  ${EndIf}
  WriteRegStr HKCU "${UNINSTALL}" "DisplayName" "ZRN Pane"
  WriteRegStr HKCU "${UNINSTALL}" "DisplayVersion" "${VERSION}"
  WriteRegStr HKCU "${UNINSTALL}" "DisplayIcon" "${PROGRAM}"
  WriteRegStr HKCU "${UNINSTALL}" "Publisher" "ZRN Pane"
  WriteRegStr HKCU "${UNINSTALL}" "URLInfoAbout" "${WEBSITE}"
  WriteRegStr HKCU "${UNINSTALL}" "InstallLocation" "$INSTDIR"
  WriteRegStr HKCU "${UNINSTALL}" "UninstallString" '"$INSTDIR\Uninstall.exe"'
  WriteRegStr HKCU "${UNINSTALL}" "QuietUninstallString" '"$INSTDIR\Uninstall.exe" /S'
  WriteRegDWORD HKCU "${UNINSTALL}" "EstimatedSize" ${KILOBYTES}
  WriteRegDWORD HKCU "${UNINSTALL}" "NoModify" 1
  WriteRegDWORD HKCU "${UNINSTALL}" "NoRepair" 1
SectionEnd

Function .onInstFailed
  SetOutPath "$TEMP"
  RMDir /r "${NEW}"
FunctionEnd

Function .onInstSuccess
  ; The new version may have a deletion to finish, for which it needs the name.
  System::Call 'kernel32::CloseHandle(p $Busy)'
  ${IfNot} ${Silent}
    Exec '"${PROGRAM}"'
  ${EndIf}
FunctionEnd

Section Uninstall
  SetDetailsPrint none
  SetOutPath "$TEMP"
  StrCpy $2 "${PROGRAM}"
  Call un.WaitForEnd
  ${If} $0 = 0
    SetErrorLevel 11
    Quit
  ${EndIf}
  nsExec::Exec /TIMEOUT=60000 '"${PROGRAM}" --drop-programs "$APPDATA\fernlight-desktop" "$LOCALAPPDATA"'
  Pop $0
  Delete "${PROGRAM}"
  Delete "$INSTDIR\LICENSE.txt"
  Delete "$INSTDIR\Uninstall.exe"
  StrCpy $9 ""
  Call un.RemoveVersions
  RMDir "${VERSIONS}"
  RMDir "$INSTDIR"
  RMDir /r "${NEW}"
  Delete "$SMPROGRAMS\ZRN Pane.lnk"
  Delete "$DESKTOP\ZRN Pane.lnk"
  DeleteRegValue HKCU "Software\Microsoft\Windows\CurrentVersion\Run" "ZRN Pane"
  DeleteRegKey HKCU "${UNINSTALL}"
  ; Its window stays until somebody closes it, and must not keep Setup waiting.
  System::Call 'kernel32::CloseHandle(p $Busy)'
SectionEnd
