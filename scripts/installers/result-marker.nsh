; Leaves word of how the installation went. The application reads and deletes it at its next start.
; "started" that is still there tells of an earlier attempt that never reached its end.

!macro writeResult TEXT
  CreateDirectory "$R7\Quorvel"
  FileOpen $R9 "$R7\Quorvel\install-result" w
  FileWrite $R9 "${TEXT}"
  FileClose $R9
!macroend

!macro customInit
  Var /GLOBAL earlierResult
  ; To install for all users it starts a second time, and would take its own "started" for a failure.
  ${IfNot} ${UAC_IsInnerInstance}
    ReadEnvStr $R7 LOCALAPPDATA
    FileOpen $R9 "$R7\Quorvel\install-result" r
    FileRead $R9 $earlierResult
    FileClose $R9
    ClearErrors
    !insertmacro writeResult "started"
  ${EndIf}
!macroend

!macro customInstall
  ReadEnvStr $R7 LOCALAPPDATA
  ${If} $earlierResult == "started"
    !insertmacro writeResult "success_after_failed"
  ${Else}
    !insertmacro writeResult "success"
  ${EndIf}
!macroend
