/*
 * Provides the texts for failed starts, damaged or busy libraries, broken windows and refused
 * requests, in five languages side by side. The English object is the pattern: its inferred type
 * is what the other four must fulfil. A caller gets a whole catalogue, either for a given language
 * or for the one that resolveMainLanguage finds at that moment, and then reads a string or calls a
 * function with the values. Because that lookup falls back to the system's locale, a text is
 * available even if the library that stores the language choice cannot be read.
 */
import type { Language } from '../../common/settings/language.ts';
import { resolveMainLanguage } from './mainLanguage.ts';

/**
 * Declared without "as const" on purpose of its type: the strings widen to string. With literal
 * types, TroubleMessages would demand the English wording from each translation.
 */
const en = {
  libraryDamagedTitle: 'Library Cannot Be Opened',
  // Parameter types are spelled out only in this object, and the translations take them over
  // through TroubleMessages. The reason is inserted as it comes, so it stays in the language in
  // which the caller received it.
  libraryDamagedMessage: ({ reason }: { reason: string }) =>
    `The library is damaged and cannot be opened: ${reason}`,
  // Left beside a restored copy, the "-wal" file would be written into it and damage it in turn.
  libraryDamagedDetail: ({ databasePath }: { databasePath: string }) =>
    `${databasePath}\n\nThis file has not been changed. Move it to another folder, together with the files beside it that end in "-wal" and "-shm". Then put a backup copy in its place, or open the app again to start with an empty library.`,
  // The locale is named explicitly, so that the date matches the language of the sentence and not
  // the default locale of the process. The time zone is still that of the process. The text
  // promises a copy and a kept file, so it fits only when both exist.
  libraryCopyDetail: ({ databasePath, made }: { databasePath: string; made: Date }) =>
    `${databasePath}\n\nOpen the app again to go on with its copy of your stars, labels, tags and edits from ${made.toLocaleString('en')}. The damaged file is kept in the same folder.`,
  damageFoundMessage: 'Part of your library is damaged.',
  damageFoundDetail:
    'Finish your work, then quit. The next time you open the app, it goes on with a copy of your stars, labels, tags and edits, and reads your photos anew.',
  // Speaks of a copy that is already in use, whereas libraryCopyDetail announces one for the next
  // start. No path is given here, since the user has nothing to move.
  copyTakenUpMessage: ({ made }: { made: Date }) =>
    `Your library was missing or damaged. The app goes on with its copy of your stars, labels, tags and edits from ${made.toLocaleString('en')}.`,
  lastChangesMissing: 'Some of your last changes could not be read, and may be missing.',
  copyTakenUpDetail: 'Your photos appear again as their folders are read.',
  later: 'Later',
  libraryInUseTitle: 'Library Cannot Be Opened',
  libraryInUseMessage: 'Another program is using the library, a backup or sync program for instance.',
  // States that nothing was changed, so it may be shown only where the program has left the
  // library untouched. The path comes first on a line of its own, which lets a long one wrap
  // without breaking up the sentence.
  libraryInUseDetail: ({ databasePath }: { databasePath: string }) =>
    `${databasePath}\n\nNothing has been changed. Close that program or wait until it has finished, then open the app again.`,
  folderNotWritableTitle: 'Cannot Save Data',
  folderNotWritableMessage: ({ reason }: { reason: string }) =>
    `The folder for your library and settings cannot be written to: ${reason}`,
  // Names the folder, while the message before it gives the reason. Both are needed to tell a
  // missing permission from a full disk.
  folderNotWritableDetail: ({ folderPath }: { folderPath: string }) =>
    `${folderPath}\n\nCheck that you are allowed to change this folder and that the disk is not full, then open the app again.`,
  startFailedTitle: 'The App Could Not Start',
  // The step is quoted because it is inserted unchanged: "settings" and "disk full" give: Startup
  // stopped at "settings": disk full.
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

/**
 * Derived from the English texts, so a text added there makes the type check fail in the other
 * four objects until they have it too. A string cannot stand where English has a function.
 */
type TroubleMessages = typeof en;

/**
 * The parameters get their types from the annotation. A function that ignores one of its values
 * would still compile; messages.test.ts finds that by looking for the same names in each language.
 */
const ja: TroubleMessages = {
  libraryDamagedTitle: 'ライブラリを開けません',
  libraryDamagedMessage: ({ reason }) => `ライブラリが破損しているため、開けません: ${reason}`,
  // The order of the steps is part of the message: first the file and its companions are moved
  // away, then (そのあと) the backup is put in place. "-wal" and "-shm" are endings of real file names
  // and must not be translated.
  libraryDamagedDetail: ({ databasePath }) =>
    `${databasePath}\n\nこのファイルは変更されていません。同じフォルダにある、名前が「-wal」と「-shm」で終わるファイルと一緒に、別のフォルダへ移動してください。そのあと、バックアップを元の場所に戻すか、アプリをもう一度開いて空のライブラリから始めてください。`,
  // The date needs the tag "ja" here: each language repeats its own tag in two texts, and one
  // copied from another catalogue would show a foreign date format without any type error.
  libraryCopyDetail: ({ databasePath, made }) =>
    `${databasePath}\n\nアプリをもう一度開くと、${made.toLocaleString('ja')}時点のレーティング、ラベル、タグ、編集内容のコピーを使って続けられます。破損したファイルは同じフォルダに残ります。`,
  damageFoundMessage: 'ライブラリの一部が破損しています。',
  damageFoundDetail:
    '作業が済んだら、アプリを終了してください。次に開いたときに、レーティング、ラベル、タグ、編集内容のコピーを使って続け、写真を読み込み直します。',
  copyTakenUpMessage: ({ made }) =>
    `ライブラリが見つからないか、破損していました。${made.toLocaleString('ja')}時点のレーティング、ラベル、タグ、編集内容のコピーを使って続けます。`,
  lastChangesMissing: '最後に加えた変更の一部を読み取れなかったため、失われている可能性があります。',
  copyTakenUpDetail: '写真は、フォルダの読み込みが進むにつれて再び表示されます。',
  later: 'あとで',
  libraryInUseTitle: 'ライブラリを開けません',
  libraryInUseMessage: 'ほかのアプリ（バックアップや同期のアプリなど）がライブラリを使用中です。',
  libraryInUseDetail: ({ databasePath }) =>
    `${databasePath}\n\n何も変更されていません。そのアプリを閉じるか、処理が終わるのを待ってから、アプリをもう一度開いてください。`,
  folderNotWritableTitle: 'データを保存できません',
  folderNotWritableMessage: ({ reason }) => `ライブラリと設定の保存先フォルダに書き込めません: ${reason}`,
  folderNotWritableDetail: ({ folderPath }) =>
    `${folderPath}\n\nこのフォルダへの書き込み権限とディスクの空き容量を確認してから、アプリをもう一度開いてください。`,
  startFailedTitle: '起動できませんでした',
  // The step stands in Japanese quotation marks, so it remains recognizable as an inserted name
  // even when it is not Japanese.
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
  // Chinese punctuation is full-width, so the reason follows ： directly, without a space.
  libraryDamagedMessage: ({ reason }) => `图库已损坏，无法打开：${reason}`,
  libraryDamagedDetail: ({ databasePath }) =>
    `${databasePath}\n\n此文件未被更改。请将它连同旁边以“-wal”和“-shm”结尾的文件一起移到其他文件夹，然后将备份放回原处，或重新打开应用以使用空图库。`,
  // Spaces set the inserted date off from the characters around it. 标签 covers both the labels and
  // the tags that English lists separately.
  libraryCopyDetail: ({ databasePath, made }) =>
    `${databasePath}\n\n重新打开应用后，将使用 ${made.toLocaleString('zh-Hans')} 的星级、标签和编辑副本继续。损坏的文件会保留在同一文件夹中。`,
  damageFoundMessage: '图库的一部分已损坏。',
  damageFoundDetail:
    '请完成手头的工作，然后退出应用。下次打开时，应用将使用星级、标签和编辑的副本继续，并重新读取照片。',
  copyTakenUpMessage: ({ made }) =>
    `图库丢失或已损坏。应用将使用 ${made.toLocaleString('zh-Hans')} 的星级、标签和编辑副本继续。`,
  lastChangesMissing: '最近的部分更改无法读取，可能已丢失。',
  copyTakenUpDetail: '读取文件夹后，照片会重新显示。',
  later: '稍后',
  libraryInUseTitle: '无法打开图库',
  libraryInUseMessage: '其他应用（例如备份或同步应用）正在使用图库。',
  libraryInUseDetail: ({ databasePath }) =>
    `${databasePath}\n\n未更改任何内容。请关闭该应用或等待其完成，然后重新打开应用。`,
  folderNotWritableTitle: '无法保存数据',
  // Gives only the reason; the path of the folder appears in the detail below, so the two texts
  // belong together.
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

/**
 * Written out separately instead of being converted from the Simplified texts, because the words
 * differ as well as the characters: 應用程式 for 应用, 資料夾 for 文件夹. A change of meaning therefore has to
 * be made in both objects.
 */
const zhHant: TroubleMessages = {
  libraryDamagedTitle: '無法開啟圖庫',
  libraryDamagedMessage: ({ reason }) => `圖庫已損毀，無法開啟：${reason}`,
  // Traditional Chinese quotes with 「」 where the Simplified text uses “”. The file name endings
  // inside stay the same.
  libraryDamagedDetail: ({ databasePath }) =>
    `${databasePath}\n\n此檔案未經更動。請將它連同旁邊以「-wal」和「-shm」結尾的檔案一起移到其他資料夾，然後將備份放回原處，或重新開啟應用程式以使用空白圖庫。`,
  // The tag "zh-Hant" asks for the Traditional form of the date, which can contain words such as
  // 下午 and not only digits.
  libraryCopyDetail: ({ databasePath, made }) =>
    `${databasePath}\n\n重新開啟應用程式後，將使用 ${made.toLocaleString('zh-Hant')} 的星級、標籤和編輯副本繼續。損毀的檔案會保留在同一個資料夾中。`,
  damageFoundMessage: '圖庫的一部分已損毀。',
  damageFoundDetail:
    '請完成手邊的工作，然後結束應用程式。下次開啟時，應用程式將使用星級、標籤和編輯的副本繼續，並重新讀取照片。',
  copyTakenUpMessage: ({ made }) =>
    `圖庫遺失或已損毀。應用程式將使用 ${made.toLocaleString('zh-Hant')} 的星級、標籤和編輯副本繼續。`,
  lastChangesMissing: '最近的部分變更無法讀取，可能已遺失。',
  copyTakenUpDetail: '讀取資料夾後，照片會重新顯示。',
  later: '稍後',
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

/**
 * As in ko.ts, the particles must not depend on inserted values, so these stand before a fixed
 * noun, after a colon or on a line of their own.
 */
const ko: TroubleMessages = {
  libraryDamagedTitle: '라이브러리를 열 수 없음',
  libraryDamagedMessage: ({ reason }) => `라이브러리가 손상되어 열 수 없습니다: ${reason}`,
  libraryDamagedDetail: ({ databasePath }) =>
    `${databasePath}\n\n이 파일은 변경되지 않았습니다. 같은 위치에 있는 “-wal” 및 “-shm”으로 끝나는 파일과 함께 다른 폴더로 옮겨 주세요. 그런 다음 백업을 원래 위치에 넣거나, 앱을 다시 열어 빈 라이브러리로 시작해 주세요.`,
  // 시점의 follows the date as a separate word, so the sentence is right however the formatted date
  // ends. Korean dates can contain 오전 or 오후 before the hour.
  libraryCopyDetail: ({ databasePath, made }) =>
    `${databasePath}\n\n앱을 다시 열면 ${made.toLocaleString('ko')} 시점의 별점, 레이블, 태그, 편집 내용 복사본으로 계속합니다. 손상된 파일은 같은 폴더에 보관됩니다.`,
  damageFoundMessage: '라이브러리의 일부가 손상되었습니다.',
  damageFoundDetail:
    '하던 작업을 마친 후 앱을 종료해 주세요. 다음에 앱을 열면 별점, 레이블, 태그, 편집 내용의 복사본으로 계속하고 사진을 다시 읽습니다.',
  // Uses the same wording for the copy as libraryCopyDetail, so that the user recognizes at the
  // next start what was announced before.
  copyTakenUpMessage: ({ made }) =>
    `라이브러리가 없거나 손상되었습니다. ${made.toLocaleString('ko')} 시점의 별점, 레이블, 태그, 편집 내용 복사본으로 계속합니다.`,
  lastChangesMissing: '최근 변경 내용 중 일부를 읽을 수 없어 누락되었을 수 있습니다.',
  copyTakenUpDetail: '폴더를 읽는 대로 사진이 다시 나타납니다.',
  later: '나중에',
  libraryInUseTitle: '라이브러리를 열 수 없음',
  libraryInUseMessage: '다른 앱(예: 백업 또는 동기화 앱)에서 라이브러리를 사용하고 있습니다.',
  libraryInUseDetail: ({ databasePath }) =>
    `${databasePath}\n\n변경된 내용은 없습니다. 해당 앱을 닫거나 작업이 끝날 때까지 기다린 후 앱을 다시 열어 주세요.`,
  folderNotWritableTitle: '데이터를 저장할 수 없음',
  folderNotWritableMessage: ({ reason }) => `라이브러리와 설정을 저장하는 폴더에 쓸 수 없습니다: ${reason}`,
  folderNotWritableDetail: ({ folderPath }) =>
    `${folderPath}\n\n이 폴더의 쓰기 권한과 디스크의 남은 공간을 확인한 후 앱을 다시 열어 주세요.`,
  startFailedTitle: '앱을 시작할 수 없음',
  // 단계 carries the particle 에서 in place of the step's name, which can end in any sound or be in
  // another language.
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

/**
 * The record has an entry for each Language, so the result needs no check for undefined.
 * messages.test.ts uses this function to read a catalogue regardless of the user's choice.
 */
export function getTroubleMessages(language: Language): TroubleMessages {
  return TROUBLE_MESSAGES[language];
}

/**
 * Resolves the language again at each call. Take the title, message and detail of one dialog from
 * a single result, since a change of language between two calls would mix them.
 */
export function getCurrentTroubleMessages(): TroubleMessages {
  return getTroubleMessages(resolveMainLanguage());
}
