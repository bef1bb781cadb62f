; The program's installer for Windows. `build-installer.mjs` compiles it.
;
; It installs for the person who runs it, or, run as administrator, for everybody on the computer. The folder of an
; installation holds
;
;   app\       the program
;   app.next\  a newer build that waits for the program to end
;   app.old\   the build before, until it can be deleted
;
; so a newer build takes the program's place by two renames. The installed program runs this installer by itself:
;
;   --prepare-update /S                         puts the newer build into app.next; answers by its exit code
;   --switch-update --wait-pid=N [--reopen]     waits for the program's end and renames
;   --updated [--force-run]                     does both with its progress page alone, and may open the program
;
; The exit codes, the names of the two files and the program's id stand in src/main/updates/windows-installer.ts as well.

!define PREPARED 20
!define ALL_USERS 21
!define UPDATE_SWITCH_MARK "update-switch.running"
!define REOPEN_REQUEST "update-switch.reopen"
!define PROGRAM_ID "app.velmora.desktop"

!define EXECUTABLE "Velmora.exe"
!define PROGRAM_KEY "Software\Velmora"
!define UNINSTALL_KEY "Software\Microsoft\Windows\CurrentVersion\Uninstall\Velmora"
; The program ignores UPDATE_SWITCH_MARK after 360 seconds. This wait and 30 seconds of renames must end before that.
!define MOST_WAIT_MS 300000

Unicode true
Target amd64-unicode
SetCompressor /SOLID lzma
RequestExecutionLevel user
ManifestDPIAware true
Name "Velmora"
OutFile "${OUTPUT}"
ShowInstDetails nevershow
ShowUninstDetails nevershow
AllowSkipFiles off
BrandingText " "

VIProductVersion "${VERSION}.0"
VIAddVersionKey "ProductName" "Velmora"
VIAddVersionKey "FileDescription" "Velmora"
VIAddVersionKey "FileVersion" "${VERSION}"
VIAddVersionKey "ProductVersion" "${VERSION}"
VIAddVersionKey "LegalCopyright" "Velmora"

!ifdef SIGN
  !finalize '${SIGN} "%1"' = 0
  !uninstfinalize '${SIGN} "%1"' = 0
!endif

!include "FileFunc.nsh"
!include "LogicLib.nsh"
!include "MUI2.nsh"
!include "Win/COM.nsh"
!include "Win/Propkey.nsh"

!define MUI_ICON "${ICON}"
!define MUI_UNICON "${ICON}"
!define MUI_PAGE_CUSTOMFUNCTION_PRE skipWhenUpdating
!insertmacro MUI_PAGE_WELCOME
!insertmacro MUI_PAGE_INSTFILES
!define MUI_FINISHPAGE_RUN
!define MUI_FINISHPAGE_RUN_FUNCTION openProgram
!define MUI_PAGE_CUSTOMFUNCTION_PRE skipWhenUpdating
!insertmacro MUI_PAGE_FINISH
!insertmacro MUI_UNPAGE_CONFIRM
!insertmacro MUI_UNPAGE_INSTFILES
!insertmacro MUI_LANGUAGE "TradChinese"

Var Parameters
Var IsElevated
Var IsForAllUsers
Var IsUpdating
Var Worked

; Sets ANSWER to 1 when the command line holds the option.
!macro hasOption OPTION ANSWER
  ClearErrors
  ${GetOptions} $Parameters "${OPTION}" ${ANSWER}
  ${If} ${Errors}
    StrCpy ${ANSWER} 0
  ${Else}
    StrCpy ${ANSWER} 1
  ${EndIf}
!macroend

Function .onInit
  SetRegView 64
  ${GetParameters} $Parameters
  UserInfo::GetAccountType
  Pop $0
  StrCpy $IsElevated 0
  ${If} $0 == "Admin"
    StrCpy $IsElevated 1
  ${EndIf}
  Call findInstallation

  !insertmacro hasOption "--prepare-update" $0
  ${If} $0 == 1
    Call prepareUpdate
    Quit
  ${EndIf}
  !insertmacro hasOption "--switch-update" $0
  ${If} $0 == 1
    Call switchUpdate
    SetErrorLevel 0
    Quit
  ${EndIf}

  !insertmacro hasOption "--updated" $IsUpdating
  ${If} $IsUpdating == 1
    SetAutoClose true
    ${If} $IsForAllUsers == 1
    ${AndIf} $IsElevated == 0
      Call goOnElevated
      Quit
    ${EndIf}
  ${EndIf}
FunctionEnd

; An installation for this person alone is preferred. A new one goes where this run may write.
Function findInstallation
  StrCpy $IsForAllUsers 0
  ReadRegStr $INSTDIR HKCU "${PROGRAM_KEY}" "Folder"
  ${If} $INSTDIR == ""
    ReadRegStr $INSTDIR HKLM "${PROGRAM_KEY}" "Folder"
    ${If} $INSTDIR != ""
      StrCpy $IsForAllUsers 1
    ${ElseIf} $IsElevated == 1
      StrCpy $IsForAllUsers 1
      StrCpy $INSTDIR "$PROGRAMFILES64\Velmora"
    ${Else}
      StrCpy $INSTDIR "$LOCALAPPDATA\Programs\Velmora"
    ${EndIf}
  ${EndIf}
  ${If} $IsForAllUsers == 1
    SetShellVarContext all
  ${Else}
    SetShellVarContext current
  ${EndIf}
FunctionEnd

Function prepareUpdate
  ${If} $IsForAllUsers == 1
    SetErrorLevel ${ALL_USERS}
    Return
  ${EndIf}
  Call unpackNext
  ${If} $Worked == 1
    SetErrorLevel ${PREPARED}
  ${Else}
    SetErrorLevel 1
  ${EndIf}
FunctionEnd

Function switchUpdate
  SetOutPath "$INSTDIR"
  FileOpen $0 "$INSTDIR\app\${UPDATE_SWITCH_MARK}" w
  FileClose $0

  ${GetOptions} $Parameters "--wait-pid=" $0
  Call waitForProcess
  ${If} $Worked == 1
    Call putNextInPlace
  ${EndIf}

  !insertmacro hasOption "--reopen" $0
  ; A request to open the program again lies in the folder of the old build, which is still `app` if nothing was switched.
  ${If} ${FileExists} "$INSTDIR\app.old\${REOPEN_REQUEST}"
  ${OrIf} ${FileExists} "$INSTDIR\app\${REOPEN_REQUEST}"
    StrCpy $0 1
  ${EndIf}
  Delete "$INSTDIR\app\${UPDATE_SWITCH_MARK}"
  Delete "$INSTDIR\app\${REOPEN_REQUEST}"
  ${If} $Worked == 1
    Call writeVersion
  ${EndIf}
  ${If} $0 == 1
    Call openProgram
  ${EndIf}
  RMDir /r "$INSTDIR\app.old"
FunctionEnd

; Waits for the end of the process whose id is $0. Sets $Worked to 0 when it goes on running.
Function waitForProcess
  StrCpy $Worked 1
  System::Call 'kernel32::OpenProcess(i 0x100000, i 0, i r0) p.r1'
  ${If} $1 != 0
    System::Call 'kernel32::WaitForSingleObject(p r1, i ${MOST_WAIT_MS}) i.r2'
    System::Call 'kernel32::CloseHandle(p r1)'
    ${If} $2 != 0
      StrCpy $Worked 0
    ${EndIf}
  ${EndIf}
FunctionEnd

; Unpacks the build into app.next.
Function unpackNext
  StrCpy $Worked 0
  RMDir /r "$INSTDIR\app.next"
  ClearErrors
  SetOutPath "$INSTDIR\app.next"
  File /r "${PROGRAM_FOLDER}/*"
  ${IfNot} ${Errors}
  ${AndIf} ${FileExists} "$INSTDIR\app.next\${EXECUTABLE}"
    StrCpy $Worked 1
  ${EndIf}
  ; Windows renames no folder that a process works in.
  SetOutPath "$INSTDIR"
FunctionEnd

; Renames app.next to app. The program's last processes may still be ending, so it is tried for 30 seconds.
Function putNextInPlace
  StrCpy $Worked 0
  ${IfNot} ${FileExists} "$INSTDIR\app.next\${EXECUTABLE}"
    Return
  ${EndIf}
  ${For} $1 1 60
    ; If app is missing, app.old is still the program: the last attempt could not rename it back.
    ${If} ${FileExists} "$INSTDIR\app\*.*"
      RMDir /r "$INSTDIR\app.old"
      ClearErrors
      Rename "$INSTDIR\app" "$INSTDIR\app.old"
      ${If} ${Errors}
        Sleep 500
        ${Continue}
      ${EndIf}
    ${EndIf}
    ClearErrors
    Rename "$INSTDIR\app.next" "$INSTDIR\app"
    ${IfNot} ${Errors}
      StrCpy $Worked 1
      Return
    ${EndIf}
    Rename "$INSTDIR\app.old" "$INSTDIR\app"
    Sleep 500
  ${Next}
FunctionEnd

Function writeVersion
  WriteRegStr SHCTX "${UNINSTALL_KEY}" "DisplayVersion" "${VERSION}"
FunctionEnd

; An installation for everybody is only changed with an administrator's consent.
Function goOnElevated
  ClearErrors
  ExecShell "runas" "$EXEPATH" "$Parameters"
  ${If} ${Errors}
    !insertmacro hasOption "--force-run" $0
    ${If} $0 == 1
      Call openProgram
    ${EndIf}
  ${EndIf}
FunctionEnd

; The program itself never runs with an administrator's rights: the person's own shell opens it.
Function openProgram
  ${If} $IsElevated == 1
    Exec '"$WINDIR\explorer.exe" "$INSTDIR\app\${EXECUTABLE}"'
  ${Else}
    Exec '"$INSTDIR\app\${EXECUTABLE}"'
  ${EndIf}
FunctionEnd

; Windows shows a program's notifications only when a shortcut in the Start menu carries the program's id.
Function writeProgramId
  !insertmacro ComHlpr_CreateInProcInstance ${CLSID_ShellLink} ${IID_IShellLink} r0 ""
  ${If} $0 P<> 0
    ${IUnknown::QueryInterface} $0 '("${IID_IPersistFile}",.r1)'
    ${If} $1 P<> 0
      ${IPersistFile::Load} $1 '("$SMPROGRAMS\Velmora.lnk",${STGM_READWRITE})'
      ${IUnknown::QueryInterface} $0 '("${IID_IPropertyStore}",.r2)'
      ${If} $2 P<> 0
        System::Call '*${SYSSTRUCT_PROPERTYKEY}(${PKEY_AppUserModel_ID})p.r3'
        System::Call '*(&w${NSIS_MAX_STRLEN} "${PROGRAM_ID}")p.r4'
        System::Call '*(&i2 ${VT_LPWSTR},&i6,p r4,&i8)p.r5'
        ${IPropertyStore::SetValue} $2 '($3,$5)'
        ${IPropertyStore::Commit} $2 ""
        System::Free $3
        System::Free $4
        System::Free $5
        ${IUnknown::Release} $2 ""
        ${IPersistFile::Save} $1 '("$SMPROGRAMS\Velmora.lnk",1)'
      ${EndIf}
      ${IUnknown::Release} $1 ""
    ${EndIf}
    ${IUnknown::Release} $0 ""
  ${EndIf}
FunctionEnd

Function skipWhenUpdating
  ${If} $IsUpdating == 1
    Abort
  ${EndIf}
FunctionEnd

Section
  Call unpackNext
  ${If} $Worked == 0
    Abort "無法寫入 $INSTDIR。"
  ${EndIf}
  ${Do}
    Call putNextInPlace
    ${If} $Worked == 1
      ${Break}
    ${EndIf}
    MessageBox MB_RETRYCANCEL|MB_ICONEXCLAMATION "Velmora 還在執行。請關閉它，再試一次。" /SD IDCANCEL IDRETRY +2
    Abort "Velmora 還在執行，所以沒有安裝。"
  ${Loop}
  RMDir /r "$INSTDIR\app.old"

  WriteUninstaller "$INSTDIR\uninstall.exe"
  WriteRegStr SHCTX "${PROGRAM_KEY}" "Folder" "$INSTDIR"
  WriteRegStr SHCTX "${UNINSTALL_KEY}" "DisplayName" "Velmora"
  WriteRegStr SHCTX "${UNINSTALL_KEY}" "DisplayIcon" "$INSTDIR\app\${EXECUTABLE}"
  WriteRegStr SHCTX "${UNINSTALL_KEY}" "Publisher" "Velmora"
  WriteRegStr SHCTX "${UNINSTALL_KEY}" "InstallLocation" "$INSTDIR"
  WriteRegStr SHCTX "${UNINSTALL_KEY}" "UninstallString" '"$INSTDIR\uninstall.exe"'
  WriteRegDWORD SHCTX "${UNINSTALL_KEY}" "NoModify" 1
  WriteRegDWORD SHCTX "${UNINSTALL_KEY}" "NoRepair" 1
  Call writeVersion

  ${If} $IsUpdating == 0
    CreateShortcut "$SMPROGRAMS\Velmora.lnk" "$INSTDIR\app\${EXECUTABLE}"
    CreateShortcut "$DESKTOP\Velmora.lnk" "$INSTDIR\app\${EXECUTABLE}"
    Call writeProgramId
  ${EndIf}
  !insertmacro hasOption "--force-run" $0
  ${If} $0 == 1
    Call openProgram
  ${EndIf}
SectionEnd

Function un.onInit
  SetRegView 64
  ReadRegStr $0 HKCU "${PROGRAM_KEY}" "Folder"
  ${If} $0 == $INSTDIR
    SetShellVarContext current
    Return
  ${EndIf}
  SetShellVarContext all
  UserInfo::GetAccountType
  Pop $0
  ${If} $0 != "Admin"
    ExecShell "runas" "$INSTDIR\uninstall.exe"
    Quit
  ${EndIf}
FunctionEnd

; What the person made with the program lies elsewhere and stays.
Section Uninstall
  SetOutPath "$TEMP"
  ${Do}
    ClearErrors
    Rename "$INSTDIR\app" "$INSTDIR\app.old"
    ${IfNot} ${Errors}
      ${Break}
    ${EndIf}
    ${IfNot} ${FileExists} "$INSTDIR\app\*.*"
      ${Break}
    ${EndIf}
    MessageBox MB_RETRYCANCEL|MB_ICONEXCLAMATION "Velmora 還在執行。請關閉它，再試一次。" /SD IDCANCEL IDRETRY +2
    Abort "Velmora 還在執行，所以沒有移除。"
  ${Loop}
  RMDir /r "$INSTDIR\app.old"
  RMDir /r "$INSTDIR\app.next"
  Delete "$INSTDIR\uninstall.exe"
  RMDir "$INSTDIR"
  Delete "$SMPROGRAMS\Velmora.lnk"
  Delete "$DESKTOP\Velmora.lnk"
  DeleteRegKey SHCTX "${UNINSTALL_KEY}"
  DeleteRegKey SHCTX "${PROGRAM_KEY}"
SectionEnd
