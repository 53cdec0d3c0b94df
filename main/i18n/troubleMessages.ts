import type { Language } from '../../common/settings/language.ts';
import { resolveMainLanguage } from './mainLanguage.ts';

const en = {
  libraryDamagedTitle: 'Library Cannot Be Opened',
  libraryDamagedMessage: ({ reason }: { reason: string }) =>
    `The library is damaged and cannot be opened: ${reason}`,
  // Left beside a restored copy, the "-wal" file would be written into it and damage it in turn.
  libraryDamagedDetail: ({ databasePath }: { databasePath: string }) =>
    `${databasePath}\n\nThis file has not been changed. Move it to another folder, together with the files beside it that end in "-wal" and "-shm". Then put a backup copy in its place, or open the app again to start with an empty library.`,
  libraryCopyDetail: ({ copyPath, made }: { copyPath: string; made: Date }) =>
    `The app has kept a copy of your stars, labels, tags and edits from ${made.toLocaleString('en')}. To go on with it, rename it to "cache.db" once the damaged file is moved:\n\n${copyPath}`,
  libraryInUseTitle: 'Library Cannot Be Opened',
  libraryInUseMessage: 'Another program is using the library, a backup or sync program for instance.',
  libraryInUseDetail: ({ databasePath }: { databasePath: string }) =>
    `${databasePath}\n\nNothing has been changed. Close that program or wait until it has finished, then open the app again.`,
  folderNotWritableTitle: 'Cannot Save Data',
  folderNotWritableMessage: ({ reason }: { reason: string }) =>
    `The folder for your library and settings cannot be written to: ${reason}`,
  folderNotWritableDetail: ({ folderPath }: { folderPath: string }) =>
    `${folderPath}\n\nCheck that you are allowed to change this folder and that the disk is not full, then open the app again.`,
  startFailedTitle: 'The App Could Not Start',
  startFailedMessage: ({ step, reason }: { step: string; reason: string }) =>
    `Startup stopped at "${step}": ${reason}`,
  pageCrashed: 'This window has stopped working.',
  pageNotLoaded: 'This window could not be loaded.',
  remotePasswordUnreadable:
    'The stored password setting cannot be read. Set or clear the password, then start again.',
  photosRefused:
    'macOS does not let the app add pictures to Photos. Allow it in System Settings → Privacy & Security → Automation, then export again.',
  lightroomUnreachable: 'Lightroom cannot be reached. Check your internet connection and try again.',
  critiqueNotFinished: 'The AI helper could not finish the critique. Please try again.',
  signInCannotReturn: 'This computer does not let the app receive the sign-in from the browser.',
  reload: 'Reload',
  close: 'Close',
};

type TroubleMessages = typeof en;

const ja: TroubleMessages = {
  libraryDamagedTitle: 'ライブラリを開けません',
  libraryDamagedMessage: ({ reason }) => `ライブラリが破損しているため、開けません: ${reason}`,
  libraryDamagedDetail: ({ databasePath }) =>
    `${databasePath}\n\nこのファイルは変更されていません。同じフォルダにある、名前が「-wal」と「-shm」で終わるファイルと一緒に、別のフォルダへ移動してください。そのあと、バックアップを元の場所に戻すか、アプリをもう一度開いて空のライブラリから始めてください。`,
  libraryCopyDetail: ({ copyPath, made }) =>
    `${made.toLocaleString('ja')}時点の評価、ラベル、タグ、編集内容のコピーが残っています。これを使うには、破損したファイルを移動したあと、名前を「cache.db」に変更してください:\n\n${copyPath}`,
  libraryInUseTitle: 'ライブラリを開けません',
  libraryInUseMessage: 'ほかのアプリ（バックアップや同期のアプリなど）がライブラリを使用中です。',
  libraryInUseDetail: ({ databasePath }) =>
    `${databasePath}\n\n何も変更されていません。そのアプリを閉じるか、処理が終わるのを待ってから、アプリをもう一度開いてください。`,
  folderNotWritableTitle: 'データを保存できません',
  folderNotWritableMessage: ({ reason }) => `ライブラリと設定の保存先フォルダに書き込めません: ${reason}`,
  folderNotWritableDetail: ({ folderPath }) =>
    `${folderPath}\n\nこのフォルダへの書き込み権限とディスクの空き容量を確認してから、アプリをもう一度開いてください。`,
  startFailedTitle: '起動できませんでした',
  startFailedMessage: ({ step, reason }) => `起動処理が「${step}」で停止しました: ${reason}`,
  pageCrashed: 'このウィンドウは動作を停止しました。',
  pageNotLoaded: 'このウィンドウを読み込めませんでした。',
  remotePasswordUnreadable:
    '保存されたパスワード設定を読み取れません。パスワードを設定または消去してから、もう一度開始してください。',
  photosRefused:
    'macOSがこのアプリに「写真」への追加を許可していません。「システム設定」→「プライバシーとセキュリティ」→「オートメーション」で許可してから、もう一度書き出してください。',
  lightroomUnreachable:
    'Lightroomに接続できません。インターネット接続を確認してから、もう一度お試しください。',
  critiqueNotFinished: 'AIヘルパーが講評を完了できませんでした。もう一度お試しください。',
  signInCannotReturn: 'ブラウザでのサインインを、このコンピュータではアプリが受け取れません。',
  reload: '再読み込み',
  close: '閉じる',
};

const zhHans: TroubleMessages = {
  libraryDamagedTitle: '无法打开图库',
  libraryDamagedMessage: ({ reason }) => `图库已损坏，无法打开：${reason}`,
  libraryDamagedDetail: ({ databasePath }) =>
    `${databasePath}\n\n此文件未被更改。请将它连同旁边以“-wal”和“-shm”结尾的文件一起移到其他文件夹，然后将备份放回原处，或重新打开应用以使用空图库。`,
  libraryCopyDetail: ({ copyPath, made }) =>
    `应用保留了 ${made.toLocaleString('zh-Hans')} 的星级、标签和编辑副本。要使用它，请在移走损坏的文件后将其重命名为“cache.db”：\n\n${copyPath}`,
  libraryInUseTitle: '无法打开图库',
  libraryInUseMessage: '其他应用（例如备份或同步应用）正在使用图库。',
  libraryInUseDetail: ({ databasePath }) =>
    `${databasePath}\n\n未更改任何内容。请关闭该应用或等待其完成，然后重新打开应用。`,
  folderNotWritableTitle: '无法保存数据',
  folderNotWritableMessage: ({ reason }) => `无法写入存放图库和设置的文件夹：${reason}`,
  folderNotWritableDetail: ({ folderPath }) =>
    `${folderPath}\n\n请确认你有权更改此文件夹，并且磁盘空间充足，然后重新打开应用。`,
  startFailedTitle: '应用无法启动',
  startFailedMessage: ({ step, reason }) => `启动过程在“${step}”处停止：${reason}`,
  pageCrashed: '此窗口已停止工作。',
  pageNotLoaded: '无法载入此窗口。',
  remotePasswordUnreadable: '无法读取已保存的密码设置。请设置或清除密码，然后重新启动。',
  photosRefused:
    'macOS 不允许此应用将图片添加到“照片”。请在“系统设置”→“隐私与安全性”→“自动化”中允许，然后重新导出。',
  lightroomUnreachable: '无法连接到 Lightroom。请检查互联网连接，然后重试。',
  critiqueNotFinished: 'AI 辅助程序未能完成点评。请重试。',
  signInCannotReturn: '此电脑不允许应用接收浏览器中的登录信息。',
  reload: '重新载入',
  close: '关闭',
};

const zhHant: TroubleMessages = {
  libraryDamagedTitle: '無法開啟圖庫',
  libraryDamagedMessage: ({ reason }) => `圖庫已損毀，無法開啟：${reason}`,
  libraryDamagedDetail: ({ databasePath }) =>
    `${databasePath}\n\n此檔案未經更動。請將它連同旁邊以「-wal」和「-shm」結尾的檔案一起移到其他資料夾，然後將備份放回原處，或重新開啟應用程式以使用空白圖庫。`,
  libraryCopyDetail: ({ copyPath, made }) =>
    `應用程式保留了 ${made.toLocaleString('zh-Hant')} 的星級、標籤和編輯副本。若要使用，請在移走損毀的檔案後將其重新命名為「cache.db」：\n\n${copyPath}`,
  libraryInUseTitle: '無法開啟圖庫',
  libraryInUseMessage: '其他應用程式（例如備份或同步應用程式）正在使用圖庫。',
  libraryInUseDetail: ({ databasePath }) =>
    `${databasePath}\n\n未變更任何內容。請關閉該應用程式或等待其完成，然後重新開啟應用程式。`,
  folderNotWritableTitle: '無法儲存資料',
  folderNotWritableMessage: ({ reason }) => `無法寫入存放圖庫和設定的資料夾：${reason}`,
  folderNotWritableDetail: ({ folderPath }) =>
    `${folderPath}\n\n請確認你有權限更改此資料夾，且磁碟空間充足，然後重新開啟應用程式。`,
  startFailedTitle: '應用程式無法啟動',
  startFailedMessage: ({ step, reason }) => `啟動程序在「${step}」停止：${reason}`,
  pageCrashed: '此視窗已停止運作。',
  pageNotLoaded: '無法載入此視窗。',
  remotePasswordUnreadable: '無法讀取已儲存的密碼設定。請設定或清除密碼，然後重新啟動。',
  photosRefused:
    'macOS 不允許此應用程式將圖片加入「照片」。請在「系統設定」→「隱私權與安全性」→「自動化」中允許，然後重新輸出。',
  lightroomUnreachable: '無法連線至 Lightroom。請檢查網際網路連線，然後再試一次。',
  critiqueNotFinished: 'AI 輔助程式未能完成講評。請再試一次。',
  signInCannotReturn: '此電腦不允許應用程式接收瀏覽器中的登入資訊。',
  reload: '重新載入',
  close: '關閉',
};

const ko: TroubleMessages = {
  libraryDamagedTitle: '라이브러리를 열 수 없음',
  libraryDamagedMessage: ({ reason }) => `라이브러리가 손상되어 열 수 없습니다: ${reason}`,
  libraryDamagedDetail: ({ databasePath }) =>
    `${databasePath}\n\n이 파일은 변경되지 않았습니다. 같은 위치에 있는 “-wal” 및 “-shm”으로 끝나는 파일과 함께 다른 폴더로 옮겨 주세요. 그런 다음 백업을 원래 위치에 넣거나, 앱을 다시 열어 빈 라이브러리로 시작해 주세요.`,
  libraryCopyDetail: ({ copyPath, made }) =>
    `앱이 ${made.toLocaleString('ko')} 시점의 별점, 레이블, 태그, 편집 내용 복사본을 보관하고 있습니다. 사용하려면 손상된 파일을 옮긴 다음 이름을 “cache.db”로 바꾸세요:\n\n${copyPath}`,
  libraryInUseTitle: '라이브러리를 열 수 없음',
  libraryInUseMessage: '다른 앱(예: 백업 또는 동기화 앱)에서 라이브러리를 사용하고 있습니다.',
  libraryInUseDetail: ({ databasePath }) =>
    `${databasePath}\n\n변경된 내용은 없습니다. 해당 앱을 닫거나 작업이 끝날 때까지 기다린 후 앱을 다시 열어 주세요.`,
  folderNotWritableTitle: '데이터를 저장할 수 없음',
  folderNotWritableMessage: ({ reason }) => `라이브러리와 설정을 저장하는 폴더에 쓸 수 없습니다: ${reason}`,
  folderNotWritableDetail: ({ folderPath }) =>
    `${folderPath}\n\n이 폴더의 쓰기 권한과 디스크의 남은 공간을 확인한 후 앱을 다시 열어 주세요.`,
  startFailedTitle: '앱을 시작할 수 없음',
  startFailedMessage: ({ step, reason }) => `“${step}” 단계에서 시작이 중단되었습니다: ${reason}`,
  pageCrashed: '이 창이 작동을 멈췄습니다.',
  pageNotLoaded: '이 창을 불러오지 못했습니다.',
  remotePasswordUnreadable:
    '저장된 비밀번호 설정을 읽을 수 없습니다. 비밀번호를 설정하거나 지운 후 다시 시작해 주세요.',
  photosRefused:
    'macOS에서 이 앱이 사진 앱에 이미지를 추가하는 것을 허용하지 않습니다. 시스템 설정 → 개인정보 보호 및 보안 → 자동화에서 허용한 후 다시 내보내 주세요.',
  lightroomUnreachable: 'Lightroom에 연결할 수 없습니다. 인터넷 연결을 확인한 후 다시 시도해 주세요.',
  critiqueNotFinished: 'AI 보조 프로그램이 비평을 완료하지 못했습니다. 다시 시도해 주세요.',
  signInCannotReturn: '이 컴퓨터에서는 앱이 브라우저의 로그인 정보를 받을 수 없습니다.',
  reload: '다시 불러오기',
  close: '닫기',
};

/** What is said when the start fails, the page of a window is gone, or the system refuses something. */
const TROUBLE_MESSAGES: Record<Language, TroubleMessages> = {
  ja,
  en,
  'zh-Hans': zhHans,
  'zh-Hant': zhHant,
  ko,
};

export function getTroubleMessages(language: Language): TroubleMessages {
  return TROUBLE_MESSAGES[language];
}

export function getCurrentTroubleMessages(): TroubleMessages {
  return getTroubleMessages(resolveMainLanguage());
}
