; electron-builder includes this into the installer and the uninstaller.

; Its own check ends the running application at once, and with it an export or the import of a card. This one asks the
; user to close it. The installer runs the old version's uninstaller without a user: then it fails, and the installer asks.
!macro customCheckAppRunning
  ${do}
    ; Opens the program's file for writing (0x40000000), which Windows refuses while the program runs.
    System::Call 'kernel32::CreateFile(t "$INSTDIR\${APP_EXECUTABLE_FILENAME}", i 0x40000000, i 7, p 0, i 3, i 0, p 0) p .r0 ?e'
    Pop $1
    System::Call 'kernel32::CloseHandle(p r0)'
    ; A call that succeeds may leave the last error as it was.
    ${if} $0 <> -1 ; INVALID_HANDLE_VALUE
    ${orIf} $1 <> 32 ; ERROR_SHARING_VIOLATION
      ${break}
    ${endif}
    ${if} ${Cmd} `MessageBox MB_RETRYCANCEL|MB_ICONEXCLAMATION "$(appCannotBeClosed)" /SD IDCANCEL IDCANCEL`
      SetErrorLevel 2
      Quit
    ${endif}
  ${loop}
!macroend
